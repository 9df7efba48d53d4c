import { TorusKnotGeometry } from 'three';

import { gltfOf } from '../../platform/features/cad/testing.ts';
import { connectClient, signIn, uploadFile } from '../../platform/testing.ts';
import { CONVERTING_STATES } from '../../src/protocol/cadModels.ts';
import { benchmark, print } from '../roads/figures.ts';

benchmark(import.meta.url, async (platform) => {
  const content = await gltfOf(({ add }) => {
    for (let x = 0; x < 100; x++)
      add('Knot', { shape: new TorusKnotGeometry(1, 0.3, 116, 16) }).setTranslation([x * 4, 0, 0]);
  });
  const token = await signIn(platform, 'expert');
  const owner = await connectClient(platform, { token });
  const sent = performance.now();
  await uploadFile(platform, token, new File([content], 'knots.glb'));
  let state: unknown;
  while (state !== CONVERTING_STATES.FINISHED) {
    state = (await owner.next('cadModels:cadModelStateUpdated')).metadata.status?.state;
    if (state === CONVERTING_STATES.ERROR) throw new Error('The conversion failed.');
  }
  print(
    `From uploading a model of ${Math.floor(content.length / 2 ** 20)} MB to its conversion's end`,
    performance.now() - sent,
    'ms',
  );
  owner.socket.disconnect();
});
