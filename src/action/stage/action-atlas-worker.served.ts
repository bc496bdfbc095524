// Decodes atlas pages away from the page's thread; large ones straight at the reduced size that they are drawn in.
import { decodeAtlas, type DecodeRequest } from "./atlas-decoding.ts";

const scope = globalThis as unknown as {
  onmessage: (event: MessageEvent<DecodeRequest>) => Promise<void>;
  postMessage(message: unknown, transfer?: Transferable[]): void;
};

scope.onmessage = async ({ data: { id, blob, scale } }) => {
  try {
    const decoded = await decodeAtlas(blob, scale);
    scope.postMessage({ id, ...decoded }, [decoded.image]);
  } catch (error) {
    scope.postMessage({ id, error: (error instanceof Error && error.message) || "图集解码失败" });
  }
};
