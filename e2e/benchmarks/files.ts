import sharp from 'sharp';

import { signIn, uploadFile } from '../../platform/testing.ts';
import { benchmark, print } from '../roads/figures.ts';
import { filesEntry } from '../roads/fileRoads.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const PHOTOS = 1000;

benchmark(import.meta.url, async (platform) => {
  const token = await signIn(platform, 'expert');
  const photo = new Uint8Array(await sharp('public/assets/icons/icon-512.png').jpeg().toBuffer());
  for (let number = 1; number <= PHOTOS; number++) {
    await uploadFile(platform, token, new File([photo], `photo-${number}.jpg`, { type: 'image/jpeg' }));
  }

  const erik = await person(platform.address);
  await arriveAs(erik, 'expert');
  await (await filesEntry(erik)).focus();
  const shown = erik.page.waitForFunction(() => {
    const picture = document.querySelector<HTMLImageElement>('.media-tile img[src*="/api/files/"]');
    return picture?.naturalWidth && Date.now();
  });
  const pressed = Date.now();
  await erik.page.keyboard.press('Enter');
  print(
    'The file manager with 1,000 photos to its first tiles',
    Number(await (await shown).jsonValue()) - pressed,
    'ms',
  );
  await erik.leave();
});
