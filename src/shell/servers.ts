import { isPackaged } from "../common/build.ts";

/** The maker's servers. A development run talks to those that its environment names. */
const origin = (variable: string, installed: string): string =>
  (isPackaged ? undefined : process.env[variable]) ?? installed;

export const accountOrigin: string = origin("TOVIK_ACCOUNT_SERVER", "https://account.tovik-workshop.invalid");
