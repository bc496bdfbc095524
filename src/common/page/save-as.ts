import { api } from "./host.ts";

/** Characters that no file name may hold. */
// oxlint-disable-next-line no-control-regex -- control characters are among them
const UNNAMEABLE = /[\\/:*?"<>|\u0000-\u001f]+/g;

/** Saves what the host has at an address under the name that the user expects. The host's own name for the file would
 * win over that of a plain link. */
export async function saveAs(url: string, name: string): Promise<void> {
  saveBlob(await (await api<Response>(url)).blob(), name);
}

export function saveBlob(blob: Blob, name: string): void {
  const address = URL.createObjectURL(blob);
  const link = document.createElement("a");
  link.href = address;
  link.download = name.replace(UNNAMEABLE, "_");
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), 60_000); // the download may still be read
}
