export { isPackagedRuntime, WorkshopCoreSession } from "./core-session.ts";
