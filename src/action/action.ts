export { ActionHost } from "./host.ts";
