/** Contracts also describe what only Node sees; in a page its buffers are plain bytes. */
interface Buffer extends Uint8Array {}
