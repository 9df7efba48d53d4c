/*
 * Tests the catalogue over HTTP against one running platform with the demo content, which is
 * started once and shared. What a test writes or deletes stays for the tests after it, so they
 * create products of their own or rely on demo records that earlier tests leave alone. Three
 * people are signed in: mostly the expert writes, the technician stands for readers without the
 * right to care for products, and the lead for a colleague who can't see some of the expert's
 * items. The last test restarts the platform with a shifted clock.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import type { MediaFile } from '../../../src/protocol/files.ts';
import type { WrittenProduct, WrittenSection } from '../../../src/protocol/products.ts';
import { fieldsOf } from '../../core/fieldsOf.ts';
import { openRecords } from '../../core/records.ts';
import { laterBy, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';
import { DEMO_GEARBOX, DEMO_PUMP } from '../cad/demo/demo.ts';
import { openCategories } from './table.ts';

// One test alone waits up to 90 seconds for models to be converted, far beyond the usual limit of
// Vitest.
vi.setConfig({ testTimeout: 120_000 });

type Person = 'expert' | 'lead' | 'technician';

let platform: TestPlatform;
/**
 * Empty until `beforeAll` has run. `as` and `statusOf` look the token up when they are called, so
 * they work inside tests and hooks, not while the file is loading.
 */
const tokens = { expert: '', lead: '', technician: '' };
const as = (person: Person) => restOf(platform, tokens[person]);
/**
 * Gives the bare status, for requests that are meant to be refused as well as for those that
 * succeed.
 */
const statusOf = async (person: Person, method: string, path: string, body?: unknown) =>
  (await request(platform, `/api/${path}`, { token: tokens[person], method, body })).status;

beforeAll(async () => {
  platform = await startPlatform();
  for (const person of ['expert', 'lead', 'technician'] as const)
    tokens[person] = await signIn(platform, person);
});
afterAll(() => platform.close());

const section = (id: string, content?: Partial<WrittenSection>): WrittenSection => ({
  id,
  name: { en: id },
  description: {},
  files: [],
  instructions: [],
  models: [],
  linkButtons: [],
  ...content,
});

/**
 * Valid as it stands: a title is the one thing that `checkedProduct` demands of a product without
 * sections.
 */
const written = (fields?: Partial<WrittenProduct>): WrittenProduct => ({
  avatar: null,
  name: { en: 'Saw' },
  description: {},
  detailedDescription: {},
  sections: [],
  categories: [],
  ...fields,
});

/**
 * Goes through the API and not through the table, so links and references are kept as for a real
 * request.
 */
const addProduct = async (fields?: Partial<WrittenProduct>) =>
  (await as('expert')('POST /api/product', { body: { product: written(fields) } }))._id;

/**
 * The body that the category routes take. Null puts the category at the top.
 */
const below = (parentCategory: string | null) => ({
  category: { avatar: null, name: { en: 'Saws' }, parentCategory },
});

const addCategory = async (parent: string | null) =>
  (await as('expert')('POST /api/productCategory', { body: below(parent) }))._id;

const idsOf = (records: { _id: string }[]) => records.map(({ _id }) => _id);

/**
 * The metadata decides whose file it is: with the key `productId` it belongs to the catalogue,
 * without it to the person who uploads it.
 */
async function upload(person: Person, metadata: object): Promise<MediaFile> {
  const body = new FormData();
  body.append('file', new File(['%PDF'], 'sheet.pdf', { type: 'application/pdf' }));
  body.append('sendFile', 'true');
  body.append('additionalMetadata', JSON.stringify(metadata));
  // No content type is set, because `fetch` has to add the one for the form together with its
  // boundary.
  const headers = { Authorization: `Bearer ${tokens[person]}` };
  const answer = await fetch(`${platform.address}/api/files/`, { method: 'POST', headers, body });
  return { id: String(fieldsOf(await answer.json())._id), fileType: 'application', name: 'sheet.pdf' };
}

test('a path lists the products that carry all of its categories, and its children', async () => {
  const rest = as('technician');
  const productsOf = async (...path: string[]) =>
    idsOf(await rest('GET /api/product', { query: { categories: new Set(path) } }));
  // The demo stores the ancestors with each machine, so both presses carry all three ids.
  expect(await productsOf('machine-tools', 'forming', 'presses')).toEqual(['press-400', 'press-60']);
  // Each id has products of its own, but none carries both, and a product has to match the whole
  // path.
  expect(await productsOf('drives', 'presses')).toEqual([]);
  const children = await rest('GET /api/productCategory/:id/subtree', {
    id: 'machine-tools',
    query: { depth: 0 },
  });
  // Depth 0 stops at the direct children: presses and bending lie one level lower, under forming.
  expect(idsOf(children)).toEqual(['forming', 'cutting']);
});

test('a missing right or a malformed record changes nothing', async () => {
  // Products and categories are read before and after the refused requests, so even a partial
  // write would show as a difference.
  const everything = async () => [
    await as('expert')('GET /api/product/'),
    await as('expert')('GET /api/productCategory', { query: { all: true } }),
  ];
  const before = await everything();
  // The fields replace those of a valid product, so a row fails for the one fault it brings.
  const product = (fields: object) => ({ product: { ...written(), ...fields } });
  // The lead can't see this instruction. Linking it would open it to all who see products, so the
  // answer is 403 despite a well-formed body.
  const secret = product({ sections: [section('a', { instructions: ['belt-tension'] })] });
  // A row is the expected status followed by the arguments of `statusOf`. Two category rows would
  // close a circle: forming below itself, and machine-tools below presses, which already lies
  // under it by way of forming.
  const refused: [number, Person, string, string, unknown?][] = [
    [403, 'technician', 'POST', 'product', product({})],
    [403, 'technician', 'PUT', 'product/lathe', product({})],
    [403, 'technician', 'DELETE', 'product/lathe'],
    [403, 'technician', 'POST', 'product/references', { id: DEMO_PUMP, type: 'model', references: [] }],
    [403, 'technician', 'POST', 'productCategory', below(null)],
    [403, 'technician', 'PUT', 'productCategory/forming', below(null)],
    [403, 'technician', 'DELETE', 'productCategory/forming'],
    [403, 'lead', 'PUT', 'product/lathe', secret],
    [403, 'lead', 'POST', 'product/references', { id: 'belt-tension', type: 'instruction', references: [] }],
    [400, 'expert', 'PUT', 'product/lathe', {}],
    [400, 'expert', 'PUT', 'product/lathe', product({ name: { en: '' } })],
    [400, 'expert', 'PUT', 'product/lathe', product({ description: { en: 7 } })],
    [400, 'expert', 'PUT', 'product/lathe', product({ sections: [section('a'), section('a')] })],
    [400, 'expert', 'POST', 'product/references', { id: DEMO_PUMP, type: 'model' }],
    [400, 'expert', 'POST', 'productCategory', below('unknown')],
    [400, 'expert', 'PUT', 'productCategory/forming', below('forming')],
    [400, 'expert', 'PUT', 'productCategory/machine-tools', below('presses')],
    [404, 'expert', 'PUT', 'product/unknown', product({})],
  ];
  // A soft expectation lets the loop go on after a mismatch, and the message shows which request
  // it was.
  for (const [status, ...asked] of refused)
    expect.soft(await statusOf(...asked), JSON.stringify(asked)).toBe(status);
  // Without a token the answer is 401, not the 403 of somebody who is signed in but lacks the
  // right.
  expect((await request(platform, '/api/product')).status).toBe(401);
  expect(await everything()).toEqual(before);
});

test('a product may outgrow the usual size of a body', async () => {
  // Three million single-byte characters stay well below the 10 MiB that the writing routes allow.
  const id = await addProduct({ detailedDescription: { en: 'x'.repeat(3_000_000) } });
  expect(await statusOf('expert', 'DELETE', `product/${id}`)).toBe(200);
});

test('products follow a category that moves, and outlast one that is deleted with all below it', async () => {
  const rest = as('expert');
  const top = await addCategory(null);
  const inner = await addCategory(top);
  // Both ids are named, because the API stores the categories it is given and doesn't add
  // ancestors for a new product.
  const id = await addProduct({ categories: [inner, top] });
  const categoriesOf = async (product: string) =>
    idsOf((await rest('GET /api/product/:id', { id: product })).categories);

  await rest('PUT /api/productCategory/:id', { id: top, body: below('cutting') });
  // Cutting lies below machine-tools, so the move brings in two ancestors, placed after the
  // category that moved.
  expect(await categoriesOf(id)).toEqual([inner, top, 'cutting', 'machine-tools']);

  // A former ancestor stays only for the sake of another category.
  const twice = await addProduct({ categories: [top, 'cutting', 'forming', 'machine-tools'] });
  await rest('PUT /api/productCategory/:id', { id: top, body: below('drives') });
  expect(await categoriesOf(id)).toEqual([inner, top, 'drives']);
  // The move to drives takes cutting away, though the product had named it itself. Machine-tools
  // stays because forming lies below it.
  expect(await categoriesOf(twice)).toEqual([top, 'drives', 'forming', 'machine-tools']);

  // Deletes the inner category along with the top one. Drives was stored on the product as an
  // ancestor and remains there.
  await rest('DELETE /api/productCategory/:id', { id: top });
  expect(await statusOf('expert', 'GET', `productCategory/${inner}`)).toBe(404);
  expect(await categoriesOf(id)).toEqual(['drives']);
});

// The records are added by functions, because this table is built before `beforeAll` has started
// the platform.
test.each([
  ['product', () => addProduct(), { product: written({ name: { en: 'Band saw' } }) }],
  [
    'productCategory',
    () => addCategory(null),
    { category: { ...below(null).category, name: { en: 'Files' } } },
  ],
])(
  'an update of a %s that somebody else has changed since it was read is refused',
  async (kind, add, body) => {
    const path = `/api/${kind}/${await add()}`;
    const token = tokens.expert;
    const { headers } = await request(platform, path, { token });
    const update = async (version: string) =>
      (await request(platform, path, { token, method: 'PUT', body, headers: { 'If-Match': version } }))
        .status;
    const version = headers.get('ETag')!;
    // The two updates run one after the other with the same version. The first succeeds and
    // thereby outdates it, so the second gets 412.
    expect([await update(version), await update(version)]).toEqual([200, 412]);
  },
);

test('stored categories that form a circle take a child, and can be deleted', async () => {
  // The API refuses to form a circle, so the two categories are written directly into the folder
  // of the running platform.
  const records = openRecords(platform.folder);
  openCategories(records).save({ _id: 'hen', ...below('egg').category });
  openCategories(records).save({ _id: 'egg', ...below('hen').category });
  records.close();
  // Going up from the child leads to hen, egg and hen again, so a walk that didn't notice the
  // repetition would never end.
  const child = await addCategory('hen');
  // The child lies below hen and hen below egg, so it has to go with egg.
  await as('expert')('DELETE /api/productCategory/:id', { id: 'egg' });
  expect(await statusOf('expert', 'GET', `productCategory/${child}`)).toBe(404);
});

test('a link is the same from both sides, opens the instruction to readers, and goes with either end', async () => {
  const rest = as('expert');
  const draft = 'belt-tension';
  const references = async () => (await rest('GET /api/instructions/:id', { id: draft })).productReferences;
  const linked = async (id: string) =>
    (await rest('GET /api/product/:id', { id })).sections.map(({ instructions }) => idsOf(instructions));
  const technicianRuns = async () => (await statusOf('technician', 'GET', `instructions/${draft}`)) === 200;
  expect(await technicianRuns()).toBe(false);

  // No instruction has the id 'deleted'. The product is accepted all the same, and that link is
  // left out.
  const id = await addProduct({
    sections: [section('a', { instructions: [draft, 'deleted'] }), section('b')],
  });
  expect([await references(), await technicianRuns()]).toEqual([[{ id, sections: ['a'] }], true]);

  // The lathe is named with no sections, which must not give it a link.
  const moved = [
    { id, sections: ['b'] },
    { id: 'lathe', sections: [] },
  ];
  await rest('POST /api/product/references', { body: { id: draft, type: 'instruction', references: moved } });
  // The new references replace the old ones, so the link leaves section a as well as entering
  // section b.
  expect([await references(), await linked(id)]).toEqual([[{ id, sections: ['b'] }], [[], [draft]]]);

  await rest('PUT /api/product/:id', { id, body: { product: written({ sections: [section('a')] }) } });
  // With its last link the technician's access goes, too.
  expect([await references(), await technicianRuns()]).toEqual([[], false]);

  // The product is created while the argument is evaluated and deleted right after, which must
  // leave no reference behind.
  await rest('DELETE /api/product/:id', {
    id: await addProduct({ sections: [section('c', { instructions: [draft] })] }),
  });
  expect(await references()).toEqual([]);
});

test("readers get a colleague's linked model and no other, and a deleted one leaves its section", async () => {
  const listedFor = (person: Person) => as(person)('GET /api/cadModels/productModels/');
  // The catalogue doesn't wait for a conversion.
  expect(await listedFor('expert')).toEqual([]);
  // Asks again every 200 ms until both demo models are listed.
  await expect.poll(() => listedFor('expert'), { timeout: 90_000, interval: 200 }).toHaveLength(2);
  // The gearbox is linked from the power unit and so open to the lead. The expert's other model
  // has no link and stays hidden.
  expect(await listedFor('lead')).toMatchObject([
    { _id: DEMO_GEARBOX, metadata: { productReferences: [{ id: 'power-unit', sections: ['maintenance'] }] } },
  ]);
  // The power unit isn't edited here: deleting the model has to take its id out of the section.
  await as('expert')('DELETE /api/cadModels/:id', { id: DEMO_GEARBOX });
  const { sections } = await as('lead')('GET /api/product/:id', { id: 'power-unit' });
  expect(sections.flatMap((one) => one.models)).toEqual([]);
});

test("carers delete each other's product files, and only such files go with a product", async () => {
  const forProduct = () => upload('lead', { productId: null });
  // The last two carry no `productId`, so they are personal files of the lead and of the expert.
  const [dropped, own, twice, foreign, unmarked] = [
    await forProduct(),
    await forProduct(),
    await forProduct(),
    await upload('lead', {}),
    await upload('expert', {}),
  ];
  const remove = (person: Person, { id }: MediaFile) => statusOf(person, 'DELETE', `files/${id}`);
  // The technician lacks the right, and the second file is the lead's own. The third was uploaded
  // by the lead for the catalogue, so the expert may delete it.
  expect([
    await remove('technician', dropped),
    await remove('expert', foreign),
    await remove('expert', dropped),
  ]).toEqual([403, 403, 200]);

  // This second product names the file as its avatar, which has to save it when the other product
  // goes.
  await addProduct({ avatar: twice });
  const id = await addProduct({ sections: [section('a', { files: [own, twice, unmarked] })] });
  // While a record names the file, even the person who uploaded it can't delete it.
  expect([await remove('expert', twice), await remove('lead', twice)]).toEqual([403, 403]);
  const withForeign = { product: written({ avatar: foreign }) };
  const category = { ...below(null).category, avatar: foreign };
  // Naming a colleague's personal file is refused, whereas the expert's own unmarked file was
  // accepted above.
  expect([
    await statusOf('expert', 'PUT', `product/${id}`, withForeign),
    await statusOf('expert', 'POST', 'productCategory', { category }),
  ]).toEqual([400, 400]);
  await as('expert')('DELETE /api/product/:id', { id });
  const left = () =>
    Promise.all([own, twice, unmarked].map((file) => statusOf('technician', 'GET', `files/get/${file.id}`)));
  // Right after the product is deleted its files can still be read.
  expect(await left()).toEqual([200, 200, 200]);
  vi.spyOn(performance, 'now').mockImplementation(laterBy(25 * 3600 * 1000));
  // Restores the clock even if an expectation below fails.
  onTestFinished(() => void vi.restoreAllMocks());
  await platform.restart();
  // The file that belonged to the deleted product alone is now gone. One of the others is still an
  // avatar, and the last was never a catalogue file. The check is repeated because the removal may
  // finish after the restart.
  await vi.waitFor(async () => expect(await left()).toEqual([404, 200, 200]));
});
