import { isPackaged } from "./build.ts";

/** The addresses that the environment gave while an installed client was built. */
declare const SERVERS: Readonly<Record<string, string>> | undefined;

/** The maker's servers. A development run talks to those that its environment names; an installed client to none but
 * those that it was built for. */
const origin = (variable: string, makers: string): string =>
  (isPackaged && typeof SERVERS === "object" ? SERVERS : process.env)[variable] || makers;

export const accountOrigin: string = origin("TOVIK_ACCOUNT_SERVER", "https://account.tovik-workshop.invalid");

/** Has the client's releases and newer pages. */
export const updateOrigin: string = origin("TOVIK_UPDATE_SERVER", "https://updates.tovik-workshop.invalid");
