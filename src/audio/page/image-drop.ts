import { extractImageFilesFromClipboardEvent, fileDrop } from "../../common/page/pictures.ts";

/** The listeners of an area that takes dropped files, and pictures that are pasted into it. */
export const imageDrop = (
  onFiles: (files: readonly File[]) => unknown,
  onPaste: (files: readonly File[]) => unknown = () => {},
) => ({
  ...fileDrop({ onFiles }),
  paste: (event: ClipboardEvent) => {
    const files = extractImageFilesFromClipboardEvent(event);
    if (files.length === 0) return;
    event.preventDefault();
    onPaste(files);
  },
});
