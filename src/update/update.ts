import type { UpdateModule } from "./contract.ts";
import { OnlineUpdate } from "./online-update.ts";
import { openPages } from "./page-updates.ts";
import { acknowledge, take } from "./startup-receipt.ts";

export { isInstalling, isReplaced, prepareUpdates, type PreparedUpdates } from "./prepare-updates.ts";
export { Receipts } from "./receipts.ts";

export const updates: UpdateModule = { take, acknowledge, OnlineUpdate, openPages };
