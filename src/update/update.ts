export { prepareUpdates, type PreparedUpdates } from "./prepare-updates.ts";
export { Receipts } from "./receipts.ts";
