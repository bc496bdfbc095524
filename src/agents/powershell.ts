import { systemProgram } from "../common/process-tree.ts";

/** How to run a command in the PowerShell that Windows brings. What it works on comes from the environment, so that
 * nothing in that can become part of the command. It speaks UTF-8, not the system's code page. */
export const powershell = (command: string) => ({
  command: systemProgram("WindowsPowerShell", "v1.0", "powershell.exe"),
  args: [
    "-NoProfile",
    "-ExecutionPolicy",
    "Bypass",
    "-Command",
    `$ErrorActionPreference = 'Stop'; [Console]::OutputEncoding = New-Object Text.UTF8Encoding $false; ${command}`,
  ],
});
