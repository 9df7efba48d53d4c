import { restOf, signIn as tokenOf, uploadFile } from '../../platform/testing.ts';
import { benchmark, print, slowestKey } from '../roads/figures.ts';
import type { LocalPlatform } from '../roads/localPlatform.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

async function addProducts(platform: LocalPlatform, count: number) {
  const token = await tokenOf(platform, 'expert');
  const rest = restOf(platform, token);
  for (let place = 0; place < count; place++) {
    const svg = `<svg viewBox="0 0 9 9"><circle cx="4.5" cy="4.5" r="4" fill="hsl(${place} 60% 50%)"/></svg>`;
    const id = await uploadFile(platform, token, new File([svg], 'icon.svg', { type: 'image/svg+xml' }));
    const text = { en: `Machine ${place}`, de: `Maschine ${place}` };
    const avatar = { id, fileType: 'image', name: 'icon.svg' };
    const product = {
      avatar,
      name: text,
      description: text,
      detailedDescription: text,
      sections: [],
      categories: [],
    };
    await rest('POST /api/product', { body: { product } });
  }
  // The demo's models should not be converted while the clock runs.
  await rest('GET /api/cadModels/models');
}

benchmark(import.meta.url, async (platform) => {
  await addProducts(platform, 500);
  const expert = await person(platform.address);
  const { page, widgets } = expert;
  await arriveAs(expert, 'expert');
  let icons = 0;
  page.on('request', (request) => (icons += Number(request.url().includes('/api/files/get/'))));

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Products' }).click();
  const opening = Date.now();
  await widgets.locator('.products-tile.is-product').first().waitFor();
  print('From the click to a catalogue of 500 products', Date.now() - opening, 'ms');
  await widgets.locator('.product-icon').first().waitFor();
  print('Icons fetched for its first view', icons, 'files');
  print('A key in its search', await slowestKey(widgets.locator('input[type=search]')), 'ms');
  await expert.leave();
});
