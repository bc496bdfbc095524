import type { Page } from "../../page.ts";

export function openExportDialog({ store }: Page): void {
  store.showDialog("export-dialog");
}
