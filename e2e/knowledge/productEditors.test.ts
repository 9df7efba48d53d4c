import type { Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { request, restOf, signIn } from '../../platform/testing.ts';
import { editableOf } from '../../src/widgets/features/instructions/record.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { person, Person } from '../roads/person.ts';
import { hangUpButton, ringAndAccept } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function openCatalogue(name: string, equipment?: Parameters<typeof person>[1]) {
  const someone = await arrive(platform, { ...equipment, as: name });
  await someone.page.goto('/products');
  await someone.widgets.getByRole('list', { name: 'Products' }).waitFor();
  return someone;
}

const button = ({ widgets }: Person, name: string) => widgets.getByRole('button', { name, exact: true });
const field = ({ widgets }: Person, name: string) => widgets.getByRole('textbox', { name, exact: true });
const look = ({ page }: Person, what: string) => inspect(page.frame('rc-frame')!, what);
const ICON = {
  name: 'fan.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><circle cx="4.5" cy="4.5" r="4" fill="teal"/></svg>',
  ),
};
const PICTURE = 'public/assets/icons/icon-192.png';

async function create(expert: Person, what: 'Product' | 'Category') {
  await button(expert, 'Add content').click();
  await button(expert, what).click();
  await expert.widgets.locator('input[type=file]').first().setInputFiles(ICON);
  await expert.widgets.getByRole('img', { name: ICON.name }).waitFor();
}

test('what the expert puts into the catalogue, the technician finds and follows', async () => {
  const expert = await openCatalogue('expert');
  const { widgets, page } = expert;
  await create(expert, 'Category');
  await button(expert, 'Create').click();
  await widgets.getByText('A title in at least one language').waitFor();
  await button(expert, 'OK').click();
  await field(expert, 'Title').fill('Fans <b>');
  await button(expert, 'Drives').click();
  await widgets.getByText('Parent category: Drives').waitFor();
  await look(expert, 'the category editor');
  await button(expert, 'Create').dblclick();
  await button(expert, 'To the product catalog').click();

  await create(expert, 'Product');
  await field(expert, 'Title').fill('Roof fan');
  await button(expert, 'Drives').click();
  await widgets.getByRole('checkbox', { name: 'Fans <b>' }).check();
  await look(expert, 'the product and its categories');
  await button(expert, 'Add section').click();
  await button(expert, '1. Section').click();
  const section = widgets.getByRole('region', { name: /^1\. / });
  await section.getByRole('textbox', { name: 'Title' }).fill('Care');
  await section.getByRole('textbox', { name: 'Description' }).fill('Clean the blades.');

  await button(expert, 'Edit instruction assignment').click();
  await widgets
    .getByRole('dialog')
    .getByRole('checkbox', { name: /gearbox/i })
    .check();
  await look(expert, 'the choice of instructions');
  await button(expert, 'Assign').click();
  await button(expert, 'Edit 3D model assignment').click();
  await widgets.getByRole('dialog').getByRole('checkbox').first().check();
  await button(expert, 'Assign').click();
  await button(expert, 'Edit related links').click();
  await button(expert, 'Add link').click();
  await field(expert, 'Label').fill('Shop');
  await field(expert, 'URL').fill('192.168.0.1');
  await widgets.getByText('The URL is invalid.').waitFor();
  expect(await button(expert, 'Apply').isDisabled()).toBe(true);
  await look(expert, 'the links');
  // A pasted address often brings a blank along.
  await field(expert, 'URL').fill('example.com/fans ');
  await button(expert, 'Apply').click();
  await look(expert, 'the product editor');

  // The picture is still on its way when its card is closed and "Create" is pressed.
  const held = new Promise<() => Promise<void>>((hold) => {
    void page.route('**/api/files/', (route) => hold(() => route.continue()), { times: 1 });
  });
  await section.locator('input[type=file]').last().setInputFiles(PICTURE);
  const letThrough = await held;
  await button(expert, '1. Care').click();
  await button(expert, 'Create').dblclick();
  await letThrough();
  await button(expert, 'To the product catalog').click();

  const technician = await openCatalogue('technician');
  expect(await technician.widgets.getByRole('button', { name: /^(Add content|Options for)/ }).count()).toBe(
    0,
  );
  await button(technician, 'Drives').click();
  await button(technician, 'Fans <b>').click();
  await technician.widgets.getByRole('button', { name: /^Roof fan/ }).click();
  await button(technician, '1. Care').click();
  await technician.widgets.getByText('Clean the blades.').waitFor();
  await technician.widgets
    .getByRole('button', { name: /icon-192/ })
    .first()
    .waitFor();
  await button(technician, 'Shop').waitFor();
  await technician.widgets
    .getByRole('button', { name: /^Start/ })
    .first()
    .click();
  await button(technician, 'Cancel').click();
  await technician.widgets.getByRole('dialog').getByRole('button', { name: '1. Care' }).waitFor();
});

test("on a phone a colleague's files outlive a discard and a refused save, and go with a stored one", async () => {
  const token = await signIn(platform, 'lead');
  const stored = () => restOf(platform, token)('GET /api/product/:id', { id: 'power-unit' });
  const exists = async (id: string) =>
    (await request(platform, `/api/files/get/${id}`, { token })).status === 200;
  const before = await stored();
  const lead = await openCatalogue('lead', { width: 360, height: 740 });
  const { widgets, page } = lead;

  async function changeIcon() {
    await button(lead, 'Options for Power unit HP 180').click();
    await button(lead, 'Edit').click();
    await button(lead, `Delete ${before.avatar!.name}`).click();
    const upload = page.waitForResponse('**/api/files/');
    await widgets.locator('input[type=file]').first().setInputFiles(ICON);
    await widgets.getByRole('img', { name: ICON.name }).waitFor();
    return String((await (await upload).json())._id);
  }

  const discarded = await changeIcon();
  await button(lead, 'Cancel').click();
  await widgets.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  await expect.poll(() => exists(discarded)).toBe(false);

  const kept = await changeIcon();
  const grip = widgets.getByRole('button', { name: /^Sort: 1\./ });
  await grip.press('Space');
  await widgets.getByText('Picked up at').waitFor({ state: 'attached' });
  await page.keyboard.press('ArrowDown');
  await widgets.getByText('Moved to position').waitFor({ state: 'attached' });
  await page.keyboard.press('Space');
  await button(lead, `2. ${before.sections[0]!.name.en}`).click();
  await button(lead, `1. ${before.sections[1]!.name.en}`).click();
  await look(lead, 'a stored product');

  await page.route('**/api/product/power-unit', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await button(lead, 'Update').click();
  await widgets.getByText('An error occurred during processing.').waitFor();
  await button(lead, 'OK').click();
  expect([await stored(), await exists(before.avatar!.id)]).toEqual([before, true]);

  await button(lead, 'Update').click();
  await expect.poll(() => exists(before.avatar!.id)).toBe(false);
  const after = await stored();
  expect([after.avatar?.id, after.categories]).toEqual([kept, before.categories]);
  expect(after.sections.slice(0, 2).toReversed()).toMatchObject(before.sections.slice(0, 2));
});

const restored = ({ widgets }: Person) =>
  widgets.getByRole('dialog').filter({ hasText: 'Your unsaved changes were restored.' });

test('a product and a category that somebody writes outlive a call, Back and a reload; only who begins anew is asked', async () => {
  const [expert, technician] = await Promise.all([
    openCatalogue('expert'),
    arrive(platform, { as: 'technician' }),
  ]);
  const { page, widgets } = expert;
  const goOn = () => restored(expert).getByRole('button', { name: 'Continue editing' }).click();

  await create(expert, 'Category');
  await field(expert, 'Title').fill('Coolers');
  await button(expert, 'Drives').click();
  await widgets.getByText('Parent category: Drives').waitFor();
  await page.goBack();

  await create(expert, 'Product');
  await field(expert, 'Title').fill('Roof fan');
  await widgets.getByRole('checkbox', { name: 'Drives' }).check();
  await field(expert, 'Description').fill('Blows.');
  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await hangUpButton(expert).click();
  await field(expert, 'Description').getByText('Blows.').waitFor();

  await page.reload();
  await widgets.getByRole('img', { name: ICON.name }).waitFor();
  expect(await field(expert, 'Title').inputValue()).toBe('Roof fan');
  expect(await restored(expert).count()).toBe(0);
  await expect.poll(() => widgets.getByRole('checkbox', { name: 'Drives' }).isChecked()).toBe(true);
  await button(expert, 'Create').click();
  await button(expert, 'To the product catalog').click();

  await button(expert, 'Add content').click();
  await button(expert, 'Category').click();
  await restored(expert).waitFor();
  await look(expert, 'what was restored');
  await goOn();
  await widgets.getByText('Parent category: Drives').waitFor();
  expect(await field(expert, 'Title').inputValue()).toBe('Coolers');
  await button(expert, 'Create').click();
  await button(expert, 'Create another category').click();
  expect(await field(expert, 'Title').inputValue()).toBe('');
});

test('a save whose answer is lost, pressed again and discarded leaves one product with its files', async () => {
  const token = await signIn(platform, 'lead');
  const lead = await openCatalogue('lead');
  const { page, widgets } = lead;
  await create(lead, 'Product');
  await field(lead, 'Title').fill('Bad line pump');
  // The server gets each request, but its answer is lost.
  await page.route(
    (url) => url.pathname === '/api/product',
    async (route) => {
      if (route.request().method() === 'POST') await route.fetch();
      await route.abort();
    },
  );
  for (let press = 0; press < 2; press++) {
    await button(lead, 'Create').click();
    await widgets.getByText('The server does not answer.').waitFor();
    await button(lead, 'OK').click();
  }
  await page.unrouteAll();
  await button(lead, 'Cancel').click();
  await widgets.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  await widgets.getByRole('button', { name: /^Bad line pump/ }).waitFor();

  const pumps = (await restOf(platform, token)('GET /api/product/')).filter(
    ({ name }) => name.en === 'Bad line pump',
  );
  expect(pumps).toHaveLength(1);
  expect((await request(platform, `/api/files/get/${pumps[0]?.avatar?.id}`, { token })).status).toBe(200);
});

test('who writes in a section or a product that a colleague deletes is asked, and may keep it without its files', async () => {
  const token = await signIn(platform, 'lead');
  const rest = restOf(platform, token);
  const stored = () => rest('GET /api/product/:id', { id: 'power-unit' });
  const expert = await openCatalogue('expert');
  const edit = async () => {
    await button(expert, 'Options for Power unit HP 180').click();
    await button(expert, 'Edit').click();
    await field(expert, 'Title').waitFor();
  };
  const { sections, categories, ...product } = await stored();
  const written = sections.map((one) => ({ ...one, instructions: one.instructions.map(({ _id }) => _id) }));
  const place = sections.findIndex(({ files }) => files.length > 0);
  const { id, name, files } = sections[place]!;
  await edit();
  await button(expert, `${place + 1}. ${name.en}`).click();
  const section = expert.widgets.getByRole('region', { name: `${place + 1}. ${name.en}` });
  await section.getByRole('textbox', { name: 'Title' }).fill('Written on');
  const body = {
    product: {
      ...product,
      categories: categories.map(({ _id }) => _id),
      sections: written.toSpliced(place, 1),
    },
  };
  await rest('PUT /api/product/:id', { id: 'power-unit', body });
  for (const file of files) await request(platform, `/api/files/${file.id}`, { token, method: 'DELETE' });
  await button(expert, 'Update').click();
  const question = expert.widgets.getByRole('dialog', { name: 'Which version should stay?' });
  await question.getByText('Its files have been deleted.').waitFor();
  await look(expert, 'a deleted section');
  await question.getByRole('button', { name: 'Save' }).click();
  await expert.widgets.getByRole('list', { name: 'Products' }).waitFor();
  expect((await stored()).sections.find((one) => one.id === id)).toMatchObject({
    name: { en: 'Written on' },
    files: [],
  });

  await edit();
  await field(expert, 'Title').fill('Power unit 2');
  await expert.page.goBack();
  await expert.widgets.getByRole('list', { name: 'Products' }).waitFor();
  await request(platform, '/api/product/power-unit', { token, method: 'DELETE' });

  // Its own address leads there, too.
  await expert.page.goForward();
  await restored(expert).getByText('This was deleted, or is no longer shared with you.').waitFor();
  await restored(expert).getByRole('button', { name: 'Continue editing' }).click();
  await expert.widgets.getByRole('heading', { name: 'Create product' }).waitFor();
  await button(expert, 'Create').click();
  await button(expert, 'To the product catalog').click();
  await expert.widgets.getByRole('button', { name: /^Power unit 2/ }).waitFor();
});

test('two who write the same product and category keep the work of both, or are asked', async () => {
  const rest = restOf(platform, await signIn(platform, 'lead'));
  const [expert, lead] = await Promise.all([
    openCatalogue('expert'),
    openCatalogue('lead', { width: 360, height: 740 }),
  ]);
  const edit = async (someone: Person, name: string) => {
    await button(someone, `Options for ${name}`).click();
    await button(someone, 'Edit').click();
    await field(someone, 'Title').waitFor();
  };
  const update = async (someone: Person) => {
    await button(someone, 'Update').click();
    await someone.widgets.getByRole('list', { name: 'Products' }).waitFor();
  };

  await Promise.all([edit(expert, 'Drives'), edit(lead, 'Drives')]);
  await lead.widgets.getByRole('button', { name: /^Delete .*svg/ }).click();
  await lead.widgets.locator('input[type=file]').first().setInputFiles(ICON);
  await lead.widgets.getByRole('img', { name: ICON.name }).waitFor();
  await update(lead);
  await field(expert, 'Title').fill('Drives and gears');
  await update(expert);
  const categories = await rest('GET /api/productCategory');
  expect(categories.find(({ name }) => name.en === 'Drives and gears')?.avatar?.name).toBe(ICON.name);

  const LATHE = 'Lathe T 250';
  await Promise.all([edit(expert, LATHE), edit(lead, LATHE)]);
  await field(expert, 'Title').fill('Lathe 2');
  await field(expert, 'Short description').fill('Turns steel.');
  await field(lead, 'Short description').fill('Turns brass.');
  // Both have compared before either is stored.
  const held: Route[] = [];
  await lead.page.route('**/api/product/lathe', (route) =>
    route.request().method() === 'PUT' && held.length === 0 ? held.push(route) : route.continue(),
  );
  await button(lead, 'Update').click();
  await expect.poll(() => held.length).toBe(1);
  await update(expert);
  await held[0]!.continue();
  const question = lead.widgets.getByRole('dialog', { name: 'Which version should stay?' });
  await question.getByText('Turns steel.').waitFor();
  await look(lead, 'the two versions');
  await question.getByRole('radio', { name: 'Saved version' }).check();
  await question.getByRole('button', { name: 'Save' }).click();
  await lead.widgets.getByRole('list', { name: 'Products' }).waitFor();
  const lathe = await rest('GET /api/product/:id', { id: 'lathe' });
  expect([lathe.name.en, lathe.description.en]).toEqual(['Lathe 2', 'Turns steel.']);
});

test('what was taken out of a product stays out while its instruction gets another title', async () => {
  const rest = restOf(platform, await signIn(platform, 'lead'));
  const id = 'filter-change';
  const section = (name: string) => ({
    id: name,
    name: { en: name },
    description: {},
    files: [],
    instructions: [id],
    models: [],
    linkButtons: [],
  });
  const texts = { name: { en: 'Pump station' }, description: {}, detailedDescription: {} };
  const { _id } = await rest('POST /api/product', {
    body: { product: { avatar: null, ...texts, sections: ['Care', 'Repair'].map(section), categories: [] } },
  });
  const rename = async (title: string) => {
    const stored = await rest('POST /api/instructions/:id/edit/', { id });
    const instruction = { ...editableOf(stored), title: { en: title } };
    await rest('POST /api/instructions/:id', { id, body: { instruction } });
  };
  const expert = await openCatalogue('expert');
  const edit = async () => {
    await button(expert, 'Options for Pump station').click();
    await button(expert, 'Edit').click();
  };

  await edit();
  await button(expert, '1. Care').click();
  await button(expert, 'Delete Change the hydraulic filter').click();
  await expert.page.goBack();
  await rename('Filter of the pump');
  await edit();
  await restored(expert).waitFor();
  expect(await restored(expert).getByText('Somebody else').count()).toBe(0);
  await restored(expert).getByRole('button', { name: 'Continue editing' }).click();
  await button(expert, '2. Repair').click();
  await expert.widgets.getByText('Filter of the pump').waitFor();
  await button(expert, 'Delete 2. Repair').click();
  await expert.widgets.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await rename('Filter');

  await button(expert, 'Update').click();
  await expert.widgets.getByRole('list', { name: 'Products' }).waitFor();
  const { sections } = await rest('GET /api/product/:id', { id: _id });
  expect(sections).toMatchObject([{ id: 'Care', instructions: [] }]);
});
