import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, test } from 'vitest';

import type { ContentTemplate } from '../../../src/protocol/contentManagement.ts';
import { pickText } from '../../../src/shared/texts/templates.ts';
import { request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';
import { languageFor } from './api.ts';
import plugin from './plugin.ts';

let platform: TestPlatform;
let token: string;

beforeAll(async () => {
  platform = await startPlatform();
  token = await signIn(platform, 'admin');
});
afterAll(() => platform.close());

async function templateOf(title: string, on = platform): Promise<ContentTemplate> {
  const answer = await restOf(on)('GET /api/contentmanagement/title/:title', { title });
  if (!answer.success) throw new Error(`No template ${title}`);
  return answer.data;
}

const store = (body: object, as = token) => request(platform, '/api/contentmanagement', { token: as, body });

test('anybody reads the texts, and their pages run no scripts', async () => {
  const { data } = await request(platform, '/api/contentmanagement/title/legal_notice');
  expect(data).toMatchObject({ success: true, data: { title: 'legal_notice', mimeType: 'html' } });
  const unknown = await request(platform, '/api/contentmanagement/title/nothing');
  expect(unknown.data).toEqual({ success: false, error: 'NotFound' });

  const help = await (await fetch(`${platform.address}/api/helpsystem`)).text();
  const page = await fetch(help);
  expect(page.headers.get('Content-Security-Policy')).toContain("default-src 'none'");
  expect(page.headers.get('Content-Security-Policy')).toMatch(
    /; sandbox allow-same-origin(?!.*allow-scripts)/,
  );
  expect(await page.text()).toContain('<h1>Help</h1>');

  const headers = { 'X-Forwarded-Proto': 'https' };
  expect((await request(platform, '/api/helpsystem', { headers })).data).toMatch(/^https:/);
});

test('only administrators list, store and preview, and only what is theirs to write', async () => {
  const cookie = await templateOf('cookie');
  const data = [{ language: 'fr', title: 'Témoins', content: '<p>Bonjour</p>', defaultContent: 'forged' }];
  const changed = { ...cookie, title: 'privacy', mimeType: 'ejs', tags: [], data };

  for (const [stranger, status] of [
    ['', 401],
    [await signIn(platform, 'expert'), 403],
  ] as const) {
    const answers = await Promise.all([
      store(changed, stranger),
      ...['', `/${cookie._id}`].map((path) =>
        request(platform, `/api/contentmanagement${path}`, { token: stranger }),
      ),
      request(platform, '/api/contentmanagement/preview', { token: stranger, body: { content: '' } }),
    ]);
    expect(answers.map((answer) => answer.status)).toEqual([status, status, status, status]);
  }
  for (const fault of [
    { tags: null },
    { data: [{ language: 'xx' }] },
    { data: [{ language: 'en', content: 1 }] },
  ])
    expect((await store({ ...changed, ...fault })).status).toBe(400);
  expect(await templateOf('cookie')).toEqual(cookie);

  await store(changed);
  const french = { ...data[0], defaultContent: null };
  const { data: stored } = await request(platform, `/api/contentmanagement/${cookie._id}`, { token });
  expect(stored).toHaveProperty('data', {
    ...cookie,
    tags: [],
    data: cookie.data.map((entry) => (entry.language === 'fr' ? french : entry)),
  });
});

test('a page is in the first language of the reader that has a text', async () => {
  const page = async (language: string) => {
    const headers = { 'Accept-Language': language };
    return (await request(platform, '/api/contentmanagement/title/privacy/html', { headers })).data;
  };
  expect(await page('it-IT,de;q=0.8')).toContain('Was wir speichern');
  expect(await page('it')).toContain('What we keep');

  const body = { ...(await templateOf('privacy')), data: [{ language: 'tw', title: '', content: '隱私' }] };
  await request(platform, '/api/contentmanagement', { token, body });
  expect(await page('zh-TW,en;q=0.8')).toContain('隱私');
});

test('once a company has a legal text of its own, nobody reads a sample in its place', async () => {
  const legal = await templateOf('legal_notice');
  const write = (texts: Record<string, string>) => {
    const entries = legal.data.map(({ language, ...entry }) => {
      const content = texts[language] ?? null;
      return { ...entry, language, content };
    });
    return store({ ...legal, data: entries });
  };
  const sample = (code: string) => legal.data.find(({ language }) => language === code)!.defaultContent!;
  const readBy = async (language: string) => {
    const headers = { 'Accept-Language': language };
    const { data: page } = await request(platform, '/api/contentmanagement/title/legal_notice/html', {
      headers,
    });
    const text = pickText((await templateOf('legal_notice')).data, language);
    expect(page).toContain(text);
    return text;
  };
  const readers = () => Promise.all(['en', 'de', 'fr'].map(readBy));

  // An administrator who looks through the languages in the editor saves their samples, too.
  await write({ en: sample('en') });
  expect(await readers()).toEqual([sample('en'), sample('de'), sample('en')]);
  await write({ en: 'Gear Ltd', de: sample('de') });
  expect(await readers()).toEqual(['Gear Ltd', 'Gear Ltd', 'Gear Ltd']);
  await write({ de: 'Getriebe GmbH' });
  expect(await readers()).toEqual(['Getriebe GmbH', 'Getriebe GmbH', 'Getriebe GmbH']);
  await write({ en: 'Gear Ltd', fr: 'Engrenages SA' });
  expect(await readers()).toEqual(['Gear Ltd', 'Gear Ltd', 'Engrenages SA']);
});

test("a stranger's list of languages takes no time, however long its blanks", () => {
  const written = [{ language: 'de', title: '', content: 'Hilfe', defaultContent: null }];
  expect(languageFor(written, `xx${' '.repeat(500_000)}yy , de ; q=0.5`)).toBe('de');
});

test.each([
  ['<%= name %> ###name### ###other###', { success: true, data: 'Jane Doe Jane Doe [other]' }],
  ['<% process.exit() %>', { success: false, error: { fileToComplex: true } }],
  ['<%= name.constructor() %>', { success: false, error: { fileToComplex: true } }],
])('the preview of %s', async (content, expected) => {
  const { data } = await request(platform, '/api/contentmanagement/preview', { token, body: { content } });
  expect(data).toEqual(expected);
});

test.each([
  ['Dear <%= name %>: <%= link %>', /Dear Erik Expert: http\S+\/reset\/\S+\n/],
  ['<% for (;;) {} %>', /Open this link/],
])('the mail for a forgotten password goes out as edited: %s', async (content, expected) => {
  await store({ ...(await templateOf('password_reset')), data: [{ language: 'en', content }] });
  await request(platform, '/auth/local/reset', { body: { email: 'expert@example.com' } });
  const folder = join(platform.folder, 'mails');
  expect(await readFile(join(folder, (await readdir(folder)).toSorted().at(-1)!), 'utf8')).toMatch(expected);
});

test('a text of an older data folder becomes a template', async ({ onTestFinished }) => {
  const entries = [{ language: 'de', content: 'Eigener Text', defaultContent: 'Alt' }];
  const older = await startPlatform({}, [
    {
      demo: {
        texts: (records) => records.table('contents').save(Object.assign({ _id: 'privacy' }, { entries })),
      },
    },
    plugin,
  ]);
  onTestFinished(older.close);
  const { data, tags } = await templateOf('privacy', older);
  expect(data.filter(({ content }) => content !== null)).toMatchObject([
    { language: 'de', content: 'Eigener Text' },
  ]);
  expect(tags).toContain('privacy-information');
});

test('a problem can be reported without a sign-in', async () => {
  const body = { comments: 'It froze.' };
  await request(platform, '/api/problemreports', { body });
  const { data } = await request(platform, '/api/problemreports', { token });
  expect(data).toContainEqual(expect.objectContaining(body));
});
