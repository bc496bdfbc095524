/** Cut by UTF-16 units, but never through the middle of a character: no file name or header could hold the half. */
export function cut(text: string, length: number): string {
  if (text.length <= length) return text.toWellFormed();
  const last = text.charCodeAt(length - 1);
  return text.slice(0, last >= 0xd800 && last < 0xdc00 ? length - 1 : length).toWellFormed();
}
