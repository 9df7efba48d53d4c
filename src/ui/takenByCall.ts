/** How much of the window the strip of a call takes, at the right or at the bottom: there nothing may cover it. */
export function takenByCall() {
  const strip = [...document.querySelectorAll('.call-strip')].at(-1);
  if (!strip) return { right: 0, bottom: 0 };
  const { left, top } = strip.getBoundingClientRect();
  return top > 0 ? { right: 0, bottom: innerHeight - top } : { right: innerWidth - left, bottom: 0 };
}
