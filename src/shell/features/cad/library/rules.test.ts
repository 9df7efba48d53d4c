import { expect, test } from 'vitest';

import type { CadModelFile, CadModelMetadata, CadScene } from '../../../../protocol/cadModels.ts';
import {
  classify,
  filterModels,
  preselectedQuality,
  scenesOf,
  scenesWithoutModel,
  uploadTimeOf,
  type Filter,
} from './rules.ts';

const model = (filename: string, metadata: CadModelMetadata = {}): CadModelFile => ({
  _id: filename,
  filename,
  contentType: 'application/octet-stream',
  metadata: { owner: 'me', ...metadata },
});

const scene = (filename: string, metadata: CadScene['metadata'], uploadDate?: string): CadScene => ({
  _id: filename,
  filename,
  contentType: 'image/png',
  uploadDate,
  metadata: { originalModel: 'Pump.stp', ...metadata },
});

const listing = {
  models: [
    model('Pump.stp', { sharedWith: ['you'] }),
    model('Big valve.glb', { productReferences: [{ id: 'p', sections: ['s'] }] }),
    model('Motor.stp', { owner: 'you', sharedWith: ['me'] }),
  ],
  scenes: [
    scene('thumb screw.png', {}),
    scene('thumb_thumb screw.png', { baseFile: 'thumb screw.png' }, '2024-01-01'),
    scene('thumb_Inside.png', {}, '2024-01-02'),
  ],
};

test.each<[Filter, string, string[]]>([
  ['own', '', ['Pump.stp', 'Big valve.glb']],
  ['sharedForMe', '', ['Motor.stp']],
  ['sharedByMe', '', ['Pump.stp']],
  ['linked', '', ['Big valve.glb']],
  ['unlinked', '.STP', ['Pump.stp', 'Motor.stp']],
  ['all', 'valve big', ['Big valve.glb']],
  ['all', 'pump inside', ['Pump.stp']],
  ['all', 'pump valve', []],
  ['all', 'inside screw', []],
])('the filter %s and the search "%s" keep %j', (filter, search, names) => {
  expect(filterModels(listing, filter, search, 'me').map(({ filename }) => filename)).toEqual(names);
});

test.each<[Filter, string, string[]]>([
  ['all', '', ['thumb_Fan.png', 'thumb_Gear.png']],
  ['all', 'gear', ['thumb_Gear.png']],
  ['own', '', ['thumb_Gear.png']],
  ['unlinked', '', []],
])('the filter %s and the search "%s" keep %j of the scenes without a model', (filter, search, names) => {
  const gone = { originalModel: 'Gone.stp' };
  const scenes = [
    ...listing.scenes,
    scene('thumb_Gear.png', { ...gone, owner: 'me', baseFile: 'Gear.png' }, '2024-01-01'),
    scene('thumb_Fan.png', { ...gone, owner: 'you' }, '2024-01-02'),
    scene('Gear.png', gone),
  ];
  const left = scenesWithoutModel({ ...listing, scenes }, filter, search, 'me');
  expect(left.map(({ filename }) => filename)).toEqual(names);
});

test('a model shows each of its scenes once, the newest first', () => {
  const names = scenesOf(listing.models[0]!, listing.scenes, '').map(({ filename }) => filename);
  expect(names).toEqual(['thumb_Inside.png', 'thumb_thumb screw.png']);
});

test.each([
  [350, true, { hq: 'a', lq: 'c' }, '2'],
  [200, true, { hq: 'a', lq: 'c' }, '0'],
  [350, false, { hq: 'a', lq: 'c' }, '0'],
  [350, true, { hq: 'a', lq: null }, undefined],
  [10, false, { hq: null, mix: 'b', lq: null }, undefined],
  [10, false, undefined, undefined],
])('%i parts, on a phone: %s, with %j start on %s', (totalMeshes, isPhone, converted, quality) => {
  expect(preselectedQuality({ status: { state: 0, totalMeshes }, converted }, isPhone)).toBe(quality);
});

test.each([
  ['a.STEP', 'p/1', 'stp', '/api/cadModels/get/p%2F1'],
  ['a.glb', null, 'glb', 'assets/icons/fileManagement/icon_glb.png'],
  ['a.obj', 'p', 'unknown', 'assets/icons/fileManagement/icon_default.png'],
])('%s with the thumbnail %s is of the type %s', (filename, thumbnail, type, icon) => {
  expect(classify(model(filename, { thumbnail }), '')).toMatchObject({ type, icon });
});

test('the time of an upload is local, with the year first', () => {
  const times = [new Date(2024, 3, 5, 7, 3).toISOString(), 'soon'].map((uploadDate) =>
    uploadTimeOf({ uploadDate }),
  );
  expect(times).toEqual(['2024-04-05 07:03', '']);
});
