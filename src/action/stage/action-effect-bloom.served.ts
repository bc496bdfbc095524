export { createBloomPass, createPartBloomPass } from "../../common/stage/bloom.ts";
