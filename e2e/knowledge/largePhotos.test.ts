import { afterAll, beforeAll, expect, test } from 'vitest';

import { restOf, signIn, uploadFile } from '../../platform/testing.ts';
import { uuid } from '../../src/shared/uuid.ts';
import { editableOf } from '../../src/widgets/features/instructions/record.ts';
import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { narrowLine } from '../roads/narrowLine.ts';
import { cardOf, sees } from '../roads/runRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** Draws a picture of noise: it has some 3 MB, more than a photo of this size would. */
const drawNoise = async () => {
  const canvas = new OffscreenCanvas(2000, 1500);
  const context = canvas.getContext('2d')!;
  const noise = context.createImageData(canvas.width, canvas.height);
  for (let place = 0; place < noise.data.length; place++)
    noise.data[place] = place % 4 === 3 ? 255 : Math.random() * 256;
  context.putImageData(noise, 0, 0);
  const bytes = new Uint8Array(
    await (await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 })).arrayBuffer(),
  );
  return [...bytes];
};

test('an instruction starts at once while the large title photos of its list are on their way', async () => {
  const line = await narrowLine(platform);
  const technician = await arrive(line.end, { as: 'technician', width: 360, height: 740 });
  const { page } = technician;
  const photo = new File([new Uint8Array(await page.evaluate(drawNoise))], 'photo.jpg', {
    type: 'image/jpeg',
  });
  const token = await signIn(platform, 'expert');
  const rest = restOf(platform, token);
  const instruction = editableOf(await rest('GET /api/instructions/:id', { id: 'filter-change' }));
  const titles = Array.from({ length: 12 }, (_, place) => `Machine ${place + 1}`);
  for (const title of titles) {
    const id = await uploadFile(platform, token, photo, 'instructionId');
    const avatar = [{ id, name: photo.name, fileType: 'image' }];
    const steps = instruction.steps.map((step) => ({ ...step, id: uuid(), files: [], inlineFile: '' }));
    await rest('POST /api/instructions/', {
      body: { instruction: { ...instruction, title: { en: title }, avatar, steps } },
    });
  }

  line.narrow(8000, 20);
  let [asked, arriving] = [0, 0];
  const isPhoto = (request: { url(): string }) => request.url().includes('/files/get/');
  page.on('request', (request) => void (asked += Number(isPhoto(request))));
  page.on('response', (answer) => void (arriving += Number(isPhoto(answer) && answer.ok())));
  await technician.visit('/instructions');
  // No connection is left that a page could use.
  await expect.poll(() => asked, { timeout: 30_000 }).toBeGreaterThan(6);
  await expect.poll(() => arriving).toBeGreaterThan(0);
  const pressedAt = performance.now();
  await cardOf(technician, 'Machine 12')
    .getByRole('button', { name: /^Start/ })
    .click();
  await sees(technician, 'Machine 12');
  expect(performance.now() - pressedAt).toBeLessThan(6000);
});
