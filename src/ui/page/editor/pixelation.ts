import type { Page } from "../page.ts";

export function openUiPerfectPixelDialog({ store }: Page, _scope: string): void {
  store.showDialog("perfect-pixel-dialog");
}

export function toggleSelectedWidgetPixelate(_page: Page): void {}
