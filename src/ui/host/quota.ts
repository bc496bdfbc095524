const SIGNS =
  /RESOURCE_EXHAUSTED|exhausted your capacity|quota will reset|rate[^]?limit|HTTP\s*429|配额已耗尽|配额耗尽|容量耗尽/i;

/** The failure of a turn that ended without a picture because the user's model has nothing left; else none. */
export function extractAiQuotaError(text: string): (Error & { readonly code: string }) | undefined {
  if (!SIGNS.test(text)) return undefined;
  const wait =
    /reset after\s+(\d[\dhms\s]*?)(?:[.,;\n]|$)/i.exec(text) ?? /约\s*(\d+\s*(?:分钟|小时|秒))/.exec(text);
  const hint = wait?.[1] ? `（预计 ${wait[1].trim()} 后重置）` : "";
  const message = `生图模型配额已耗尽${hint}，请等待配额恢复或切换有额度的模型/账号后再点「重绘此页」`;
  return Object.assign(new Error(message), { code: "QUOTA_EXHAUSTED" });
}
