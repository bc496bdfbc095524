export { createBloomPass, createPartBloomPass } from "./bloom.ts";
