import { spawnSync } from "node:child_process";
import { systemProgram } from "./process-tree.ts";

/** Shows a message where there is no client to show it, with what Windows itself has, and waits until it is closed. As for
 * every program that is started without a window, the system hides the first one. The message lies above whatever its user
 * has turned to meanwhile. Elsewhere only the log tells. */
export function tell(text: string): void {
  if (process.platform !== "win32") return;
  const script = [
    "Add-Type -AssemblyName System.Windows.Forms",
    "$first = New-Object Windows.Forms.Form -Property @{ ShowInTaskbar = $false; Opacity = 0 }",
    "$first.Show()",
    "$first.Close()",
    "$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false }",
    "[void] [Windows.Forms.MessageBox]::Show($owner, $env:TOVIK_MESSAGE, 'Tovik工坊')",
  ].join("; ");
  const env = { ...process.env, TOVIK_MESSAGE: text };
  const shell = systemProgram("WindowsPowerShell", "v1.0", "powershell.exe");
  spawnSync(shell, ["-NoProfile", "-Command", script], { env, stdio: "ignore", windowsHide: true });
}
