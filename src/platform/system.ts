import { spawn } from "node:child_process";

/** Opens a web address in the user's own browser. */
export async function openInBrowser(address: string): Promise<void> {
  const { protocol, href } = new URL(address);
  if (protocol !== "https:" && protocol !== "http:") throw new Error("Only web addresses are opened");
  const [program, ...args] =
    process.platform === "win32" ? ["rundll32", "url.dll,FileProtocolHandler", href] : ["xdg-open", href];
  const started = spawn(program ?? "", args, { detached: true, stdio: "ignore" });
  started.unref();
  await new Promise((resolve, reject) => started.once("spawn", resolve).once("error", reject));
}
