/**
 * The key belongs to a word that is put together from several: Enter confirms it, and Escape drops it. Safari ends the
 * word before it tells of that key, which it marks with this code.
 * Other browsers mark the first key of a word so, which is an ordinary one.
 */
export const isComposing = (press: Pick<KeyboardEvent, 'isComposing' | 'key' | 'keyCode'>): boolean =>
  press.isComposing || (press.keyCode === 229 && ['Enter', 'Escape'].includes(press.key));
