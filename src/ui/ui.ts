export { UiHost } from "./host/ui-host.ts";
