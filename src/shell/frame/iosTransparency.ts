const SEE_THROUGH = 'iOSTransparency';

/** The iOS app draws the pictures of a call behind the page, which must let them through. Returns the way back. */
export function showNativeVideo(page: HTMLElement): () => void {
  const moving = () => document.querySelectorAll('video, pointer');
  page.classList.remove('conference-background-black');
  const above = [page, document.documentElement, document.body, ...moving()];
  for (const element of above) element.classList.add(SEE_THROUGH);
  return () => {
    page.classList.add('conference-background-black');
    for (const element of [...above, ...moving()]) element.classList.remove(SEE_THROUGH);
  };
}
