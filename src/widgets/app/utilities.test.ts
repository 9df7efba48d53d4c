// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { linkTo } from '../../shared/links/links.ts';
import { dateToTimestamp, formatDuration, getInitials, openLink, openLinksInBrowser } from './utilities.ts';

afterEach(() => vi.restoreAllMocks());

it('writes durations with their two largest units', () => {
  const written = [undefined, '', 0, 0.5, 59.9, 60, 119.5, 3600, 3725, 86_400, 90_061].map(formatDuration);
  expect(written).toEqual([0, 0, 0, '0s', '59s', '1m 0s', '1m 59s', '1h 0m', '1h 2m', '1d 0h', '1d 1h']);
});

it('writes names and dates short', () => {
  expect(getInitials('Ada  maria Lovelace')).toBe('AmL');
  expect(getInitials('𠮷田 Ken')).toBe('𠮷K');
  expect(dateToTimestamp(new Date(2024, 2, 5, 9, 7, 3), '')).toBe('20240305090703');
});

it('opens links of known kinds only, without an opener', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  document.body.innerHTML =
    '<a href="https://a.example/" rel="noreferrer"></a><a href="javascript:alert(1)"></a>';
  const platform = { getInAppBrowser: () => undefined, isAndroidApp: () => false };
  openLinksInBrowser(platform);
  openLinksInBrowser(platform);
  for (const link of document.querySelectorAll('a')) link.click();
  expect(open.mock.calls).toEqual([['https://a.example/', '_blank', 'noopener,noreferrer']]);
});

it.each([
  [false, 'noopener,noreferrer'],
  [true, ''],
])("gives a stored text's link to the phone's own programs (Android: %s)", (isAndroid, options) => {
  const open = vi.fn<(address: string, name: string, options: string) => void>();
  openLink({ getInAppBrowser: () => ({ open }), isAndroidApp: () => isAndroid }, linkTo('tel:+49123'));
  expect(open.mock.calls).toEqual([['tel:+49123', '_system', options]]);
});
