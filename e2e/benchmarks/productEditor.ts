import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const sections = Array.from({ length: 20 }, (_, place) => ({
  id: `${place}`,
  name: { en: 'Care' },
  description: { en: '<p>Check the oil, and <strong>change the filter</strong>.</p>'.repeat(10) },
}));

benchmark(import.meta.url, async (platform) => {
  const expert = await person(platform.address);
  const { page, widgets } = expert;
  const pump = { _id: 'p', name: { en: 'Pump' }, sections };
  await page.route(/api\/product\??$/, (route) => route.fulfill({ json: [pump] }));
  await page.route('**/api/product/p', (route) => route.fulfill({ json: pump }));
  await arriveAs(expert, 'expert');
  await page.goto('/products');
  await widgets.getByRole('button', { name: 'Options for Pump' }).click();
  await widgets.getByRole('button', { name: 'Edit', exact: true }).click();
  for (const place of sections.keys()) await widgets.locator('.product-section-opener').nth(place).click();

  const text = widgets.locator('.product-section .ql-editor').nth(10);
  print('A key in a rich text, with 20 sections open', await slowestKey(text), 'ms');
  await expert.leave();
});
