import { PNG } from "pngjs";
import { probeImageDimensions } from "../../host/image-headers.ts";
import type { Place } from "./layer-place.ts";

/** Larger pictures would hold up the process; those of small layers are small. */
const MOST_PIXELS = 500_000;

/** Adds transparent margins to a picture that shows `held`, so that it shows the same when it is drawn in the larger
 * `place`. A picture of another format stays as it is. */
export function withClearRoom(picture: Buffer, held: Place, place: Place): Buffer {
  if (Math.round(held.w) >= place.w && Math.round(held.h) >= place.h) return picture;
  const { width, height } = probeImageDimensions(picture);
  const [across, down] = [width / held.w, height / held.h];
  const left = Math.max(0, Math.round((held.x - place.x) * across));
  const top = Math.max(0, Math.round((held.y - place.y) * down));
  const size = {
    width: Math.max(left + width, Math.round(place.w * across)),
    height: Math.max(top + height, Math.round(place.h * down)),
  };
  if (width * height === 0 || size.width * size.height > MOST_PIXELS) return picture;
  try {
    const roomy = new PNG(size);
    PNG.bitblt(PNG.sync.read(picture), roomy, 0, 0, width, height, left, top);
    return PNG.sync.write(roomy);
  } catch {
    return picture; // no PNG
  }
}
