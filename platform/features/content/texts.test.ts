import { afterAll, beforeAll, expect, test } from 'vitest';

import { request, startPlatform, type TestPlatform } from '../../testing.ts';

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('anybody reads the texts, and their pages run no scripts', async () => {
  const { data } = await request(platform, '/api/contentmanagement/title/legal_notice');
  expect(data).toMatchObject({ data: { data: [{ language: 'en' }, { language: 'de' }] } });
  const unknown = await request(platform, '/api/contentmanagement/title/nothing');
  expect(unknown.data).toEqual({ success: false, error: 'NotFound' });

  const help = await (await fetch(`${platform.address}/api/helpsystem`)).text();
  const page = await fetch(help);
  expect(page.headers.get('Content-Security-Policy')).toContain("default-src 'none'");
  expect(page.headers.get('Content-Security-Policy')).toMatch(
    /; sandbox allow-same-origin(?!.*allow-scripts)/,
  );
  expect(await page.text()).toContain('<h1>Help</h1>');
});

test('a problem can be reported without a sign-in', async () => {
  const { status } = await request(platform, '/api/problemreports', { body: { comments: 'It froze.' } });
  expect(status).toBe(200);
});
