const PATIENCE = 3000;

/** The size in px of a picture on this device; nothing for other files. */
export async function measurePicture(file: File): Promise<{ width?: number; height?: number }> {
  if (!file.type.startsWith('image/')) return {};
  const address = URL.createObjectURL(file);
  const picture = new Image();
  await new Promise((resolve) => {
    picture.addEventListener('load', resolve);
    picture.addEventListener('error', resolve);
    setTimeout(resolve, PATIENCE);
    picture.src = address;
  });
  URL.revokeObjectURL(address);
  const { naturalWidth: width, naturalHeight: height } = picture;
  return width ? { width, height } : {};
}
