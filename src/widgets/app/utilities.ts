import { isOpenable, type Link } from '../../shared/links/links.ts';
import type { PlatformService } from './platform.ts';

/** The first character of each word, as it is written. */
export const getInitials = (name: string): string =>
  name
    .split(' ')
    .map(([first]) => first)
    .join('');

const UNITS: [string, number][] = [
  ['d', 86_400],
  ['h', 3600],
  ['m', 60],
  ['s', 1],
];

/** The two largest units of a duration in seconds: "1m 59s". Nothing reads as the number 0. */
export function formatDuration(seconds?: number | string | null): string | 0 {
  const whole = Math.floor(Number(seconds));
  if (!Number(seconds)) return 0;
  const first = UNITS.findIndex(([, length]) => whole >= length);
  if (first < 0) return '0s';
  let rest = whole;
  return UNITS.slice(first, first + 2)
    .map(([unit, length]) => {
      const count = Math.floor(rest / length);
      rest %= length;
      return `${count}${unit}`;
    })
    .join(' ');
}

/** A time stamp for file names: year, month, day, hours, minutes and seconds. */
export function dateToTimestamp(date: Date | number | string = new Date(), separator = '-'): string {
  const time = new Date(date);
  if (Number.isNaN(time.getTime())) {
    console.error('Could not parse date.', date);
    return '';
  }
  const parts = [
    time.getFullYear(),
    time.getMonth() + 1,
    time.getDate(),
    time.getHours(),
    time.getMinutes(),
    time.getSeconds(),
  ];
  return parts.map((part) => String(part).padStart(2, '0')).join(separator);
}

type LinkHost = Pick<PlatformService, 'getInAppBrowser' | 'isAndroidApp'>;

/** Opens a link in the phone host's browser, else in a window of its own. */
export function openLink(platform: LinkHost, link: Link): void {
  if (isOpenable(link.href)) openCheckedLink(platform, link);
}

/** Opens a link whose address the caller has checked. */
export function openCheckedLink(platform: LinkHost, { href, rel, target }: Link): void {
  const options = rel.replace(/\s/g, ',');
  const browser = platform.getInAppBrowser();
  if (browser) browser.open(href, target || '_system', platform.isAndroidApp() ? '' : options);
  else window.open(href, target || '_blank', ['noopener', options].filter(Boolean).join(','));
}

/** Sends the links that are inside the selected elements now to `openLink`. Stored texts see to their own. */
export function openLinksInBrowser(platform: LinkHost, selector = 'body'): void {
  const areas = [...document.querySelectorAll(selector)];
  if (areas.length === 0) {
    console.error(`Utils-Service: Cannot find any element with provided selector ${selector}.`);
  }
  for (const link of areas.flatMap((area) => [...area.querySelectorAll<HTMLAnchorElement>('a[href]')])) {
    const { href, rel, target } = link;
    // oxlint-disable-next-line unicorn/prefer-add-event-listener -- takes the place of an earlier call's
    link.onclick = (event) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      openLink(platform, { href, rel, target });
    };
  }
}
