export interface PictureLimits {
  /** 0 to 1. */
  quality: number;
  maxWidth: number;
  maxHeight: number;
}

async function sizeOf(picture: Blob): Promise<{ width: number; height: number }> {
  const image = new Image();
  const address = URL.createObjectURL(picture);
  try {
    await new Promise((resolve, reject) => {
      image.addEventListener('load', resolve);
      image.addEventListener('error', reject);
      image.src = address;
    });
    return { width: image.naturalWidth, height: image.naturalHeight };
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** A picture small enough to live inside a text, as a data address. Fails for what the browser can't draw. */
export async function shrinkPicture(
  picture: Blob,
  { quality, maxWidth, maxHeight }: PictureLimits,
): Promise<string> {
  const { width, height } = await sizeOf(picture);
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  // The picture is made small while it is decoded, beside the page: drawing a large photo would hold up a person who
  // types.
  const small = await createImageBitmap(picture, {
    resizeWidth: Math.max(1, Math.round(width * scale)),
    resizeHeight: Math.max(1, Math.round(height * scale)),
    resizeQuality: 'medium',
  });
  const canvas = document.createElement('canvas');
  canvas.width = small.width;
  canvas.height = small.height;
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  // JPEG knows no transparency and would show black.
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.drawImage(small, 0, 0);
  return canvas.toDataURL('image/jpeg', quality);
}
