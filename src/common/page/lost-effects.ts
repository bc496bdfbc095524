/** What is said of effects that are used here and were deleted in their workshop; nothing where there are none. */
export function lostEffects(effects: readonly { readonly name: string }[]): string {
  const names = [...new Set(effects.map(({ name }) => `「${name}」`))].join("、");
  return names && `特效${names}已被删除，可到特效工坊的回收站恢复`;
}
