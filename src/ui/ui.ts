export { UiHost } from "./host/ui-host.ts";
export { parseOptimizedUiPromptOutput } from "./pipeline/optimized-prompt.ts";
