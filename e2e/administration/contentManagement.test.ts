import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { request, restOf, signIn } from '../../platform/testing.ts';
import { TO_WIDGETS } from '../../src/protocol/bridge.ts';
import { inAppBrowser } from '../hosts/inAppBrowser.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, open } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const button = ({ widgets }: Person, name: string) => widgets.getByRole('button', { name, exact: true });
const look = ({ page }: Person, what: string) => inspect(page.frame('rc-frame')!, what);

async function openFromMenu({ page }: Person, name: string) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name }).click();
}

async function templateOf(title: string) {
  const answer = await restOf(platform)('GET /api/contentmanagement/title/:title', { title });
  if (!answer.success) throw new Error(`No template ${title}`);
  return answer.data;
}

const englishOf = async (title: string) =>
  (await templateOf(title)).data.find(({ language }) => language === 'en')?.content;

const ODD = `<TABLE class=facts>\r\n<tr><td>###name###<td><x-note>Kept</x-note></TABLE><meta http-equiv="refresh" content="0;url=/">
<img src=x alt="" onerror="top.hasRun = true"><script>top.hasRun = true</script><p>Last</p>`;

test('an administrator changes the privacy policy for everybody, and takes it back', async () => {
  const data = [{ language: 'en', title: 'Privacy policy', content: ODD }];
  const token = await signIn(platform, 'admin');
  await request(platform, '/api/contentmanagement', {
    token,
    body: { ...(await templateOf('privacy')), data },
  });

  const lead = await person(platform.address);
  onTestFinished(lead.leave);
  const { page, widgets } = lead;
  await arriveAs(lead, 'lead');
  await openFromMenu(lead, 'Privacy information');
  await widgets.getByText('Kept').waitFor();

  await lead.visit('/admin');
  await page.getByRole('button', { name: 'Content', exact: true }).click();
  await button(lead, 'privacy').waitFor();
  // The editor without a template leads to the list.
  await page
    .frame('rc-frame')!
    .evaluate(([name, detail]) => dispatchEvent(new CustomEvent(name, { detail })), [
      TO_WIDGETS,
      { eventName: 'route', content: '/contentmanagement/detail' },
    ] as const);
  await button(lead, 'privacy').waitFor();
  await look(lead, 'the templates');
  await page.route(/contentmanagement\/[\w-]{36}$/, (route) => route.abort(), { times: 1 });
  await button(lead, 'privacy').click();
  await button(lead, 'Reload').click();

  const text = widgets.frameLocator('.html-editor iframe').getByRole('textbox');
  await text.getByText('Kept').waitFor();
  await button(lead, 'Display as code').click();
  await look(lead, 'the source');
  await button(lead, 'Display as preview').click();
  await button(lead, 'Save').click();
  await widgets.getByText('The template was saved.').waitFor();
  expect(await englishOf('privacy')).toBe(ODD);

  await text.getByText('Last').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' word');
  await look(lead, 'the template');
  await page.route('**/api/contentmanagement', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await button(lead, 'Save').click();
  await widgets.getByText('An error has occurred.').waitFor();
  await button(lead, 'Back').click();
  await button(lead, 'Continue editing').click();
  await button(lead, 'Save').click();
  await expect.poll(() => englishOf('privacy')).toContain('<p>Last word</p>');
  expect(await englishOf('privacy')).toMatch(/class="facts".*###name###.*<x-note>.*http-equiv="refresh"/s);
  expect((await request(platform, '/api/contentmanagement/title/privacy/html')).data).toContain('Last word');

  await text.getByText('Last word').click();
  for (const key of ['End', 'ControlOrMeta+Shift+ArrowLeft']) await page.keyboard.press(key);
  await button(lead, 'Link address').click();
  await page.keyboard.type('example.com\n, and more');
  await text.getByRole('link', { name: 'word' }).waitFor();
  await button(lead, 'Back').click();
  await look(lead, 'the question before a change goes');
  await button(lead, 'Discard changes').click();
  await button(lead, 'privacy').click();
  await text.getByText('Last word').waitFor();

  await button(lead, 'Preview').click();
  await widgets.getByRole('dialog').getByText('Jane Doe').waitFor();
  await widgets.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();
  await button(lead, 'Reset').click();
  await widgets.getByText('Your own text in this language will be deleted for good.').waitFor();
  expect(await englishOf('privacy')).toContain('Last word');
  await look(lead, 'the question before a reset');
  await widgets.getByRole('dialog').getByRole('button', { name: 'Reset' }).click();
  await text.getByText('What we keep').waitFor();
  expect([await englishOf('privacy'), await page.evaluate(() => 'hasRun' in window)]).toEqual([null, false]);

  // A text that was typed and deleted again is none: its readers keep the English one.
  await widgets.getByRole('combobox').selectOption('fr');
  await text.pressSequentially('x');
  await text.getByRole('paragraph').filter({ hasText: 'x' }).waitFor();
  await text.press('Backspace');
  await button(lead, 'Back').click();
  await button(lead, 'password_reset').click();
  await widgets.getByText('Variables').click();
  await button(lead, 'link').click();
  await page.keyboard.type('<% x');
  await button(lead, 'Preview').click();
  await widgets.getByText('complex structures').waitFor();
  await button(lead, 'Save').click();
  await expect.poll(() => englishOf('password_reset')).toMatch(/^<%= link %><% x<p>Hello/);
});

test('anybody reads the privacy information, in rows or tabs, and a link opens one window', async () => {
  const guest = await person(platform.address, { width: 360, height: 740 });
  onTestFinished(guest.leave);
  const { page, widgets } = guest;
  await open(guest);
  await page.route('**/contentmanagement/tag/*', (route) => route.abort(), { times: 1 });
  await openFromMenu(guest, 'Privacy information');
  await button(guest, 'Try again').click();
  await widgets.getByText('Service Road 1').waitFor();
  await button(guest, 'Terms of use').waitFor();
  await button(guest, 'Privacy policy').click();
  const table = widgets.getByRole('table');
  await expect.poll(async () => (await table.boundingBox())?.width).toBeLessThan(360);
  await look(guest, 'the rows');

  await page.setViewportSize({ width: 1400, height: 800 });
  await expect
    .poll(() => widgets.getByRole('tab').allTextContents())
    .toEqual(['Privacy policy', 'Cookies', 'Legal notice']);
  await look(guest, 'the tabs');
  await widgets.getByRole('tab', { name: 'Cookies' }).click();
  const opened = page.context().waitForEvent('page');
  await widgets.getByRole('link', { name: 'privacy policy' }).click();
  await (await opened).getByText('What we keep').waitFor();
  expect(page.context().pages()).toHaveLength(2);
});

test("in the phone app a text is shared by the share sheet, and its links open in the host's browser", async () => {
  const guest = await person(platform.address, {
    host: 'android',
    width: 360,
    height: 740,
    standIns: [shareSheet, inAppBrowser],
  });
  onTestFinished(guest.leave);
  const { page, widgets } = guest;
  await open(guest);
  await openFromMenu(guest, 'Privacy information');
  await widgets.locator('.privacy-row', { hasText: 'Legal notice' }).locator('.privacy-share').click();
  await widgets.getByRole('link', { name: 'service@example.com' }).click();
  expect(await page.evaluate(() => window.standIns)).toMatchObject({
    shared: [{ url: `${platform.address}/api/contentmanagement/title/legal_notice/html` }],
    browsed: [['mailto:service@example.com', '_system']],
  });
});

test('a text that was left half written returns, and saving it keeps what a colleague has written meanwhile', async () => {
  const lead = await person(platform.address);
  onTestFinished(lead.leave);
  const { page, widgets } = lead;
  await arriveAs(lead, 'lead');
  const text = widgets.frameLocator('.html-editor iframe').getByRole('textbox');
  await lead.visit('/admin');
  const openTerms = async () => {
    await page.getByRole('button', { name: 'Content', exact: true }).click();
    await button(lead, 'terms_of_use').click();
    await text.waitFor();
  };
  await openTerms();
  await widgets.getByRole('checkbox', { name: 'Show on HoloLens' }).check();
  await text.press('ControlOrMeta+End');
  await page.keyboard.type(' Half a sentence');
  // It is the first thing that this tab keeps, and the page goes at once.
  await page.reload();
  await text.getByText('Half a sentence').waitFor();
  expect(await widgets.getByRole('dialog').count()).toBe(0);
  await lead.visit('/admin');

  const terms = await templateOf('terms_of_use');
  const data = terms.data.map((entry) =>
    entry.language === 'de' ? { ...entry, content: 'Neue Bedingungen' } : entry,
  );
  const token = await signIn(platform, 'admin');
  await request(platform, '/api/contentmanagement', { token, body: { ...terms, data } });

  await openTerms();
  const notice = widgets.getByRole('dialog').filter({ hasText: 'Your unsaved changes were restored.' });
  await notice.getByText('Somebody else has saved changes').waitFor();
  await notice.getByRole('button', { name: 'Continue editing' }).click();
  await text.getByText('Half a sentence').waitFor();
  await button(lead, 'Save').click();
  await widgets.getByText('The template was saved.').waitFor();
  const saved = await templateOf('terms_of_use');
  expect(saved.tags).toEqual([...terms.tags, 'privacy-information-hololens']);
  expect(saved.data.find(({ language }) => language === 'de')?.content).toBe('Neue Bedingungen');
  expect(await englishOf('terms_of_use')).toContain('Half a sentence');
  await button(lead, 'Back').click();
  await button(lead, 'terms_of_use').waitFor();
});

/** Pale words on a dark ground or the other way round, in lines that end on the screen. */
function isReadable() {
  const { body, documentElement: root } = document;
  const canvas = root.appendChild(document.createElement('i'));
  canvas.style.background = 'Canvas';
  const line = document.querySelector('p')!;
  const grounds = [body, root, canvas].map((place) => getComputedStyle(place).backgroundColor);
  const ground = grounds.find((colour) => !colour.endsWith(', 0)'))!;
  const isPale = (colour: string) => Number(/\d+/.exec(colour)) > 127;
  canvas.remove();
  return isPale(getComputedStyle(line).color) !== isPale(ground) && line.offsetWidth <= innerWidth;
}

test('on a phone in the dark the public texts can be read, whatever was pasted into them', async () => {
  const guest = await person(platform.address, { width: 360, height: 740 });
  onTestFinished(guest.leave);
  const { page } = guest;
  await page.emulateMedia({ colorScheme: 'dark' });
  const token = await signIn(platform, 'admin');
  const template = await templateOf('privacy');
  const cells = '<td>Responsibilities</td>'.repeat(9);
  for (const content of [
    `<p>${'A plain text beside a wide table. '.repeat(9)}</p><table><tr>${cells}</tr></table>`,
    '<p style="color: black">From a word processor</p>',
    '<body text="black"><p>A whole page</p></body>',
  ]) {
    const data = [{ language: 'en', title: 'Privacy', content }];
    await restOf(platform, token)('POST /api/contentmanagement', { body: { ...template, data } });
    await page.goto('/api/contentmanagement/title/privacy/html');
    expect(await page.evaluate(isReadable), content).toBe(true);
    await page.goto('/components/privacy/en.html');
    await page.frameLocator('#iframe').locator('.stored-html p').waitFor();
    expect(await page.frames()[1]!.evaluate(isReadable), `framed: ${content}`).toBe(true);
  }
});
