/** The first that fits: most browsers also name those they descend from. */
const BROWSERS: [string, RegExp][] = [
  ['headless-chrome', /HeadlessChrome/],
  ['opera', /OPR\/|Opera/],
  ['samsung', /SamsungBrowser/],
  ['yandex', /YaBrowser/],
  ['vivaldi', /Vivaldi/],
  ['firefox', /Firefox|FxiOS/],
  ['ms-edge', /Edg(e|A|iOS)?\//],
  ['chrome', /Chrome|CriOS/],
  ['safari', /Safari/],
];

/** The browser as the list of supported ones names it: "chrome", on a phone or tablet "chrome-mobile". */
export function browserName(userAgent: string): string {
  const name = BROWSERS.find(([, pattern]) => pattern.test(userAgent))?.[0] ?? 'unknown';
  return /Mobi|Android|iPad|iPhone|iPod/.test(userAgent) ? `${name}-mobile` : name;
}
