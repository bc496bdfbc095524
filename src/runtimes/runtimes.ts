export { runtimePython, TemplateHost, unpackTemplateRuntime } from "./template-host.ts";
export { createEffectsClient } from "./effects-client.ts";
