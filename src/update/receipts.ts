import { STARTUP_RECEIPT, STARTUP_TOKEN } from "../common/client-files.ts";
import { background } from "../common/background.ts";
import type { StartupReceipt, UpdateModule } from "./contract.ts";

/** The receipts of updates that wait until the client has come up, of this start and of later ones. */
export class Receipts {
  readonly #updates: Pick<UpdateModule, "take" | "acknowledge"> | undefined;
  readonly #waiting: StartupReceipt[] = [];
  readonly #version: string;
  revision = 0;
  #started = false;

  constructor(updates: Pick<UpdateModule, "take" | "acknowledge"> | undefined, version: string) {
    this.#updates = updates;
    this.#version = version;
  }

  takeOwn(): StartupReceipt | undefined {
    try {
      const receipt = this.#updates?.take(process.env);
      if (receipt) this.#waiting.push(receipt);
      return receipt;
    } catch (error) {
      console.error("Started without a receipt:", error);
      return undefined;
    }
  }

  add(receipt: StartupReceipt | undefined): void {
    if (!receipt) return;
    if (this.#started) background("Receipt", this.#acknowledge(receipt));
    else this.#waiting.push(receipt);
  }

  /** Whether an install waits for this client to come up. */
  get awaited(): boolean {
    return this.#waiting.length > 0;
  }

  /** Lets the program that goes on in this one's place acknowledge what this one was given. */
  passOn(): void {
    const [receipt] = this.#waiting;
    if (!receipt) return;
    process.env[STARTUP_RECEIPT] = receipt.file;
    process.env[STARTUP_TOKEN] = receipt.token;
  }

  async acknowledgeAll(): Promise<void> {
    this.#started = true;
    for (const receipt of this.#waiting.splice(0)) await this.#acknowledge(receipt);
  }

  /** Nobody may be waiting for the answer any more. */
  async #acknowledge(receipt: StartupReceipt): Promise<void> {
    const running = { version: this.#version, revision: this.revision };
    await this.#updates?.acknowledge(receipt, running).catch(() => undefined);
  }
}
