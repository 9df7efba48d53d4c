/**
 * The key belongs to a word that is put together from several: Enter confirms it, and Escape drops it. Safari ends the
 * word before it tells of that key, which it marks with this code.
 */
export const isComposing = (press: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean =>
  press.isComposing || press.keyCode === 229;
