export { runtimePython, TemplateHost, unpackTemplateRuntime } from "./character-host.ts";
export { createEffectsClient } from "./effects-client.ts";
export { distrustRuntime } from "./unpack-runtime.ts";
