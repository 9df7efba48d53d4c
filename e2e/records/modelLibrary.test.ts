import { readFile } from 'node:fs/promises';

import sharp from 'sharp';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { DEMO_GEARBOX } from '../../platform/features/cad/demo/demo.ts';
import { gltfOf, STEP_FILES } from '../../platform/features/cad/testing.ts';
import { restOf, startSession } from '../../platform/testing.ts';
import { openHistory, recordOf, showTab } from '../roads/historyRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import {
  isViewerReady,
  library,
  modelCard,
  openModels,
  startButton,
  tool,
  uploadModels,
  viewerOf,
} from '../roads/sceneRoads.ts';

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const redPicture = () =>
  sharp({ create: { width: 8, height: 8, channels: 3, background: 'red' } })
    .png()
    .toBuffer();

/** A crate of metal with a red picture on it. */
const crate = () =>
  gltfOf(async ({ add, document }) => {
    const red = await redPicture();
    const picture = document.createTexture().setMimeType('image/png').setImage(red);
    add('Wooden crate', { material: document.createMaterial().setBaseColorTexture(picture) });
  });

async function arrive(name: string, equipment = {}) {
  const somebody = await person(platform.address, equipment);
  onTestFinished(() => somebody.leave());
  await arriveAs(somebody, name);
  return somebody;
}

async function closeViewer(somebody: Person) {
  await tool(somebody, 'Close').click();
  await viewerOf(somebody).waitFor({ state: 'detached' });
}

/** Opens the model until its tree names the part and the card below has got its picture. */
async function view(somebody: Person, name: string, part: string) {
  const { page } = somebody;
  await modelCard(somebody, name).getByText('Status: Ready').waitFor({ timeout: 90_000 });
  await startButton(somebody, name).click();
  const thumbnail = page
    .locator('.cad-model', { hasText: name })
    .locator('> img[src*="/api/cadModels/get/"]');
  const address = await thumbnail.getAttribute('src', { timeout: 90_000 });
  await isViewerReady(somebody);
  await tool(somebody, 'Assembly tree').click();
  await viewerOf(somebody).getByRole('treeitem', { name: part }).first().waitFor();
  return sharp(await (await page.request.get(address!)).body()).stats();
}

/** Presses Tab until the focus is on the control, and then Enter. */
async function reach({ page }: Person, control: ReturnType<typeof library>) {
  await control.waitFor();
  for (
    let presses = 0;
    !(await control.evaluate((element) => element === document.activeElement));
    presses++
  ) {
    expect(presses).toBeLessThan(40);
    await page.keyboard.press('Tab');
  }
  await page.keyboard.press('Enter');
}

test('an expert uploads models, looks at them and shares one, which a colleague opens on a phone', async () => {
  const erik = await arrive('expert');
  const { page } = erik;
  await openModels(erik);
  await uploadModels(erik, {
    'list.stp': Buffer.from('Milk, bread'),
    'crate.glb': await crate(),
    'bracket.stp': await readFile(`${STEP_FILES}/cax-if/as1-oc-214.stp`),
  });

  const { channels } = await view(erik, 'crate.glb', 'Wooden crate');
  const [red, green, , cover] = channels.map(({ mean }) => mean);
  expect(cover).toBeGreaterThan(50);
  expect(red).toBeGreaterThan(green! * 2);
  await closeViewer(erik);

  await view(erik, 'bracket.stp', 'l-bracket-assembly (2)');
  await tool(erik, 'Save scene').click();
  await page.getByRole('textbox', { name: 'Name of the scene' }).fill('From above');
  await page.getByRole('dialog', { name: 'Save scene' }).getByRole('button', { name: 'Save' }).click();
  await page.getByText('The scene was saved.').waitFor();
  await closeViewer(erik);

  // From here on by keyboard.
  const [broken, bracket] = [modelCard(erik, 'list.stp'), modelCard(erik, 'bracket.stp')];
  await broken.getByText('Status: Failed - not a readable 3D model').waitFor();
  await reach(erik, bracket.getByRole('button', { name: 'Scenes' }));
  await inspect(page, 'the library');
  await reach(erik, broken.getByRole('button', { name: 'Delete' }));
  await reach(
    erik,
    page.getByRole('dialog', { name: 'Are you sure' }).getByRole('button', { name: 'Delete' }),
  );
  await page.getByText('list.stp').first().waitFor({ state: 'detached' });

  await reach(erik, bracket.getByRole('button', { name: 'From above' }));
  const preview = page.getByRole('dialog', { name: 'Preview: From above.png' });
  await preview.getByRole('img', { name: 'From above.png' }).waitFor();
  await inspect(page, 'the preview of a scene');
  await reach(erik, preview.getByRole('button', { name: 'Open the scene' }));
  await isViewerReady(erik);
  await tool(erik, 'Assembly tree').click();
  await viewerOf(erik).getByRole('treeitem', { name: 'rod-assembly' }).waitFor();
  await closeViewer(erik);

  await reach(erik, bracket.getByRole('button', { name: 'Actions' }));
  await page.getByRole('menuitem', { name: 'Link to products' }).press('Enter');
  const links = page.getByRole('dialog', { name: 'Link to products' });
  await links.getByRole('checkbox').first().press('Space');
  await inspect(page, 'the links of a model');
  await reach(erik, links.getByRole('button', { name: 'Save' }));
  await reach(erik, library(erik).getByRole('button', { name: 'Filter' }));
  await page.getByRole('menuitemradio', { name: 'linked to products' }).press('Enter');
  await modelCard(erik, 'crate.glb').waitFor({ state: 'detached' });

  await reach(erik, bracket.getByRole('button', { name: 'Actions' }));
  await page.getByRole('menuitem', { name: 'Share with contacts' }).press('Enter');
  await page.getByRole('checkbox', { name: 'Tara Technician' }).press('Space');
  await reach(erik, page.getByRole('button', { name: 'Share', exact: true }));
  await bracket.waitFor();

  const tara = await arrive('technician', { width: 360, height: 740 });
  await tara.page.getByRole('button', { name: 'New notifications' }).click();
  await tara.page
    .getByRole('article')
    .filter({ hasText: 'Erik Expert' })
    .getByRole('button', { name: 'Open', exact: true })
    .first()
    .click();
  await modelCard(tara, 'bracket.stp').getByRole('button', { name: 'Actions' }).click();
  expect(await tara.page.getByRole('menuitem').allInnerTexts()).toEqual([
    expect.stringContaining('Remove from my files'),
  ]);
  await tara.page.keyboard.press('Escape');
  await tara.page.getByRole('menu').waitFor({ state: 'detached' });
  await inspect(tara.page, 'the library on a phone');
});

test("a scene that was saved in a call opens from the call's record, and leaves it when it is deleted", async () => {
  const { expert, customer, callID } = await startSession(platform);
  const data = `data:image/png;base64,${(await redPicture()).toString('base64')}`;
  const state = { quality: '2' as const, startParams: { name: [], aMsgs: [] }, deleteObjects: [] };
  await restOf(platform, expert.token)('POST /api/cadModels/saveScene', {
    body: { ...state, callID, user: 'expert', modelId: DEMO_GEARBOX, name: 'Loose bolt', data },
  });
  customer.act(callID, 'hang_up');

  const erik = await arrive('expert');
  const { page } = erik;
  await openHistory(erik);
  await showTab(erik, 'Media');
  const tile = recordOf(erik).getByRole('button', { name: 'Loose bolt.png, My scene' });
  const preview = page.getByRole('dialog', { name: 'Preview: Loose bolt.png' });
  await tile.click();
  await preview.getByRole('button', { name: 'Open the scene' }).click();
  await isViewerReady(erik);
  await closeViewer(erik);

  await tile.click();
  await preview.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog', { name: 'Are you sure' }).getByRole('button', { name: 'Delete' }).click();
  await recordOf(erik).getByText('No scenes').waitFor();
  expect(await tile.count()).toBe(0);
});
