import { describe, expect, it } from 'vitest';

import { createTranslationService } from './translations.ts';

const TABLES: Record<string, Record<string, string>> = {
  en: {
    'general.button.close': 'Close',
    'monitoring.filter.label.lastDays': '{number} of {number}',
    'general.date.month.april': 'April',
  },
  de: { 'general.button.close': 'Schließen', 'general.date.month.april': 'April' },
};

/** Tables arrive when the test says so. */
function start() {
  const arrive: Record<string, () => void> = {};
  const service = createTranslationService(
    (code) =>
      new Promise((resolve, reject) => {
        arrive[code] = () => (TABLES[code] ? resolve(TABLES[code]) : reject(new Error('no table')));
      }),
  );
  const load = (code: string) => {
    const loaded = service.dynamicallyImportTranslations(code);
    arrive[code]?.();
    return loaded;
  };
  return { service, arrive, load };
}

describe('the language', () => {
  it('changes when its texts are there, and stays when they fail', async () => {
    const { service, load, arrive } = start();
    await load('en');
    const change = service.dynamicallyImportTranslations('de');
    expect(service.get()('general.button.close')).toBe('Close');
    arrive.de?.();
    await change;
    expect(service.get()('general.button.close')).toBe('Schließen');
    await expect(load('fr')).rejects.toThrow('no table');
    await expect(load('pl')).rejects.toThrow('Locale not supported.');
    expect([service.getLanguage(), service.get()('general.button.close')]).toEqual(['de', 'Schließen']);
  });

  it('is the one asked for last, whatever arrives first', async () => {
    const { service, arrive } = start();
    const first = service.dynamicallyImportTranslations('en');
    const second = service.dynamicallyImportTranslations('de');
    arrive.de?.();
    await second;
    arrive.en?.();
    await first;
    expect(service.getLanguage()).toBe('de');
  });
});

describe('texts', () => {
  it('take their values as they are, and read empty without a key', async () => {
    const { service, load } = start();
    await load('en');
    expect(service.getWithPlaceholder('monitoring.filter.label.lastDays', { number: '$&' })).toBe('$& of $&');
    for (const outside of ['general', 'constructor']) expect(service.get()(outside)).toBe('');
    // @ts-expect-error A whole key that no text has is a mistake of ours.
    expect(service.get()('general.button.nowhere')).toBe('');
  });

  it('write dates in the way of the language', async () => {
    const { service, load } = start();
    const date = new Date(2024, 3, 5);
    await load('en');
    expect([service.dateToString(date), service.dateToStringShort(date)]).toEqual([
      '5 April 2024',
      '5 Apr 24',
    ]);
    await load('de');
    expect([service.dateToString(date), service.dateToStringShort(date)]).toEqual([
      '5. April 2024',
      '5. Apr 24',
    ]);
    expect([undefined, '', 'soon'].map((odd) => service.dateToString(odd))).toEqual(['', '', '']);
  });

  it('tell weekdays apart where two names begin alike', async () => {
    const alike = { sunday: 'Pazar', monday: 'Pazartesi', tuesday: 'Salı', wednesday: 'Çarşamba' };
    const names = { ...alike, thursday: 'Perşembe', friday: 'Cuma', saturday: 'Cumartesi' };
    const texts = Object.entries(names).map(([day, name]) => [`general.date.day.${day}`, name]);
    const service = createTranslationService(async () => Object.fromEntries(texts));
    await service.dynamicallyImportTranslations('tr');
    const week = Array.from({ length: 7 }, (_, day) => service.getShortDay(new Date(2024, 3, day)));
    expect(new Set(week).size).toBe(7);
  });

  it.each([
    ['ja', ['2024年4月5日', '2024年4月5日']],
    ['vi', ['5 tháng 4, 2024', '5 thg 4, 2024']],
  ])('write dates in %s with day, month and year where it has them', async (code, written) => {
    const service = createTranslationService(async () => ({}));
    await service.dynamicallyImportTranslations(code);
    const date = new Date(2024, 3, 5);
    expect([service.dateToString(date), service.dateToStringShort(date)]).toEqual(written);
  });

  it.each([
    ['en', 'March 2024'],
    ['ru', 'март 2024 г.'],
    ['ja', '2024年3月'],
  ])('head a month in %s with its name as it stands alone', async (code, heading) => {
    const service = createTranslationService(async () => ({}));
    await service.dynamicallyImportTranslations(code);
    expect(service.getMonthHeading(2024, 2).replace(/\s/g, ' ')).toBe(heading);
  });

  it('come from a record in the best language it has', async () => {
    const { service, load } = start();
    await load('de');
    expect(service.getTranslation({ de: '', en: 'English', fr: 'Français' })).toBe('English');
    expect(service.getTranslation({ en: '', fr: 'Français' })).toBe('Français');
    expect(service.getTranslation({})).toBe('');
    const written = { en: '<p>English</p>', fr: 'Français', hu: '<p><br></p>', it: '<p><img src="a"></p>' };
    expect(['it', 'fr', 'hu', 'de'].map((code) => service.getWritten(written, code).locale)).toEqual([
      'it',
      'fr',
      'en',
      'en',
    ]);
  });
});
