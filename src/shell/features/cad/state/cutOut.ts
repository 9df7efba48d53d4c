export const PLAIN_BACKGROUND = 0xfafafa;
export const USUAL_BACKGROUND = 0xc0d0e0;
const THUMBNAIL_SIZE = 200;
const THUMBNAIL_MARGIN = 11;

type Pixels = Pick<ImageData, 'data' | 'width' | 'height'>;

/** Counted from 1. */
interface CropBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const hasColor = ({ data }: Pixels, at: number, color: number) =>
  data[at] === color >> 16 && data[at + 1] === ((color >> 8) & 0xff) && data[at + 2] === (color & 0xff);

/**
 * Makes the background of `usual` transparent. `plain` is the same view on another background: only a pixel that has both
 * background colours is background, while a part keeps its own colour.
 */
export function clearBackground(usual: Pixels, plain: Pixels) {
  for (let at = 0; at < usual.data.length; at += 4) {
    if (hasColor(plain, at, PLAIN_BACKGROUND) && hasColor(usual, at, USUAL_BACKGROUND))
      usual.data[at + 3] = 0;
  }
}

/**
 * The box around all that isn't transparent. The last row and column may lie half outside the canvas: they don't count.
 */
export function cropBox({ data, width, height }: Pixels): CropBox {
  const box = { left: width, top: height, right: 0, bottom: 0 };
  for (let y = 1; y < height; y++) {
    for (let x = 1; x < width; x++) {
      if (data[((y - 1) * width + x) * 4 - 1] === 0) continue;
      box.left = Math.min(box.left, x);
      box.top = Math.min(box.top, y);
      box.right = Math.max(box.right, x);
      box.bottom = y;
    }
  }
  return box.bottom > 0 ? box : { left: 1, top: 1, right: width, bottom: height };
}

export type PictureKind = 'thumbnail' | 'picture';

/** How large the output is, which region of the source it shows, and where: as large as fits, and centred. */
export function framing({ left, top, right, bottom }: CropBox, kind: PictureKind) {
  const box = { width: Math.max(1, right - left), height: Math.max(1, bottom - top) };
  const isThumbnail = kind === 'thumbnail';
  const margin = isThumbnail ? THUMBNAIL_MARGIN : 1;
  const region = { width: box.width + 2 * margin, height: box.height + 2 * margin };
  const output = isThumbnail ? { width: THUMBNAIL_SIZE, height: THUMBNAIL_SIZE } : box;
  const shape = isThumbnail ? region : box;
  const scale = shape.height < shape.width ? output.width / shape.width : output.height / shape.height;
  const [width, height] = [shape.width * scale, shape.height * scale];
  return {
    output,
    from: [left - margin, top - margin, region.width, region.height] as const,
    to: [(output.width - width) / 2, (output.height - height) / 2, width, height] as const,
  };
}
