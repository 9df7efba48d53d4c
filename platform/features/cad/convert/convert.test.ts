import { readFile } from 'node:fs/promises';
import { Readable } from 'node:stream';

import { getBounds, NodeIO, Primitive, type Document, type Node } from '@gltf-transform/core';
import {
  EXTMeshGPUInstancing,
  EXTTextureWebP,
  KHRLightsPunctual,
  KHRMaterialsTransmission,
  KHRTextureBasisu,
  KHRTextureTransform,
} from '@gltf-transform/extensions';
import { draco, meshopt, quantize } from '@gltf-transform/functions';
import { MeshoptEncoder } from 'meshoptimizer';
import sharp from 'sharp';
import { Box3, BufferGeometryLoader, PlaneGeometry, Triangle, Vector3 } from 'three';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

import { CAD_QUALITIES, LABEL_SEPARATOR } from '../../../../src/protocol/cadModels.ts';
import { gltfOf, partsInArchive, STEP_FILES, type Workshop } from '../testing.ts';
import { convert } from './convert.ts';
import { createGltfIo } from './gltf/read.ts';
import { convertInWorker } from './inWorker.ts';
import { REASONS, type Source } from './job.ts';

const memory = vi.hoisted(() => ({ isFull: false }));
vi.mock(import('occt-import-js'), async (load) => {
  const { default: loadReader } = await load();
  return {
    default: async () => {
      const reader = await loadReader();
      return memory.isFull ? { ...reader, HEAPU8: { length: 2 ** 31 } as Uint8Array } : reader;
    },
  };
});

const converted = (source: Source, content: Buffer) => convert({ source, name: 'model' }, content, () => {});

const rounded = (values: number[]) => values.map((value) => Math.round(value) + 0);

const accessor = (
  document: Document,
  type: 'SCALAR' | 'VEC3' | 'VEC4',
  array: Float32Array<ArrayBuffer> | Uint8Array<ArrayBuffer>,
) => document.createAccessor('', document.getRoot().listBuffers()[0]).setType(type).setArray(array);

const primitiveIn = (node: Node) => node.getMesh()!.listPrimitives()[0]!;

async function throughConverter(draw: (workshop: Workshop) => unknown) {
  const { variants, ...status } = await converted('gltf', await gltfOf(draw));
  const io = await createGltfIo();
  const root = (await io.readBinary(variants.hq!)).getRoot();
  const { min, max } = getBounds(root.getDefaultScene()!);
  const parts = root.listNodes().filter((node) => node.getMesh());
  const { json } = await io.binaryToJSON(variants.hq!);
  return { status, root, parts, json, min: rounded(min), max: rounded(max) };
}

/** Whether every face and every normal of a convex part points away from its middle. */
function facesOutward(node: Node) {
  const primitive = primitiveIn(node);
  const { min, max } = getBounds(node);
  const middle = new Box3(new Vector3(...min), new Vector3(...max)).getCenter(new Vector3());
  const at = (name: string, corner: number) =>
    new Vector3().fromArray(
      primitive.getAttribute(name)!.getElement<number[]>(primitive.getIndices()!.getScalar(corner), []),
    );
  return Array.from({ length: primitive.getIndices()!.getCount() / 3 }, (_, face) => face * 3).every(
    (first) => {
      const triangle = new Triangle(
        at('POSITION', first),
        at('POSITION', first + 1),
        at('POSITION', first + 2),
      );
      const outward = triangle.getMidpoint(new Vector3()).sub(middle);
      return triangle.getNormal(new Vector3()).dot(outward) > 0 && at('NORMAL', first).dot(outward) > 0;
    },
  );
}

describe('a glTF model', () => {
  /** Two cubes with a gap of two between them. */
  function pair({ add }: Workshop, size = 1, from = 0) {
    return [0, 3].map((x) =>
      add('Cube')
        .setScale([size, size, size])
        .setTranslation([from + x * size, from, 0]),
    );
  }

  test.each<[string, (workshop: Workshop) => unknown]>([
    ['plain', pair],
    ['tiny', (workshop) => pair(workshop, 1e-4)],
    ['huge', (workshop) => pair(workshop, 1e9)],
    ['far from the origin', (workshop) => pair(workshop, 0.01, 6e6)],
    ['mirrored', (workshop) => pair(workshop)[1]!.setScale([-1, 1, 1])],
    ['in Draco', (workshop) => pair(workshop) && workshop.document.transform(draco())],
    [
      'in meshopt',
      (workshop) => pair(workshop) && workshop.document.transform(meshopt({ encoder: MeshoptEncoder })),
    ],
    ['quantised', (workshop) => pair(workshop) && workshop.document.transform(quantize())],
    [
      'instanced',
      ({ add, document }) => {
        const node = add('Cube').setScale([2, 2, 2]);
        const places = accessor(document, 'VEC3', new Float32Array([0, 0, 0, 3, 0, 0]));
        const instances = document.createExtension(EXTMeshGPUInstancing).createInstancedMesh();
        node.setExtension('EXT_mesh_gpu_instancing', instances.setAttribute('TRANSLATION', places));
      },
    ],
    [
      'held together by its joints',
      ({ add, document }) => {
        add('Cube');
        const joint = document.createNode('Joint').setTranslation([3, 0, 0]);
        document.getRoot().listScenes()[0]!.addChild(joint);
        primitiveIn(add('Cube').setSkin(document.createSkin().addJoint(joint)))
          .setAttribute('JOINTS_0', accessor(document, 'VEC4', new Uint8Array(96)))
          .setAttribute('WEIGHTS_0', accessor(document, 'VEC4', new Float32Array(96).fill(0.25)));
      },
    ],
  ])('%s stands centred, 2000 long, with its faces outward', async (_, draw) => {
    const { status, parts, json, min, max } = await throughConverter(draw);
    expect(status).toEqual({ filename: 'model_glb_hq', totalMeshes: 2 });
    expect([min, max]).toEqual([
      [-1000, -250, -250],
      [1000, 250, 250],
    ]);
    expect(parts.map((part) => part.getName())).toEqual(['0_#+#_Cube', '1_#+#_Cube']);
    expect(parts.map(facesOutward)).toEqual([true, true]);
    expect(json.extensionsRequired).toEqual(['KHR_draco_mesh_compression']);
  });

  test('keeps nothing but surfaces', async () => {
    const { json, min, max } = await throughConverter(({ add, document }) => {
      const node = add('Door');
      const light = document.createExtension(KHRLightsPunctual).createLight();
      node.setCamera(document.createCamera()).setExtension('KHR_lights_punctual', light);
      const bulge = accessor(document, 'VEC3', new Float32Array(72).fill(1));
      primitiveIn(node).addTarget(document.createPrimitiveTarget().setAttribute('POSITION', bulge));
      const sampler = document
        .createAnimationSampler()
        .setInput(accessor(document, 'SCALAR', new Float32Array([0])))
        .setOutput(accessor(document, 'VEC3', new Float32Array([9, 9, 9])));
      const channel = document
        .createAnimationChannel()
        .setTargetNode(node)
        .setTargetPath('translation')
        .setSampler(sampler);
      document.createAnimation().addSampler(sampler).addChannel(channel);
      primitiveIn(add('Wire').setScale([50, 1, 1])).setMode(Primitive.Mode.LINES!);
      primitiveIn(add('Dots').setScale([1, 50, 1])).setMode(Primitive.Mode.POINTS!);
      add('Hidden').setScale([0, 0, 0]).setTranslation([0, 0, 50]);
    });
    expect(json.nodes).toEqual([{ name: '0_#+#_Door', mesh: 0 }]);
    expect(JSON.stringify(json)).not.toMatch(/animations|cameras|lights|targets/);
    expect([...min, ...max].map(Math.abs)).toEqual(Array.from({ length: 6 }, () => 1000));
  });

  test('a strip becomes triangles that all face one way', async () => {
    const { parts } = await throughConverter(({ add }) => {
      primitiveIn(add('Sheet', { shape: new PlaneGeometry().setIndex([0, 2, 1, 3]) })).setMode(
        Primitive.Mode.TRIANGLE_STRIP!,
      );
    });
    const primitive = primitiveIn(parts[0]!);
    const corners = [...primitive.getIndices()!.getArray()!].map((vertex) =>
      new Vector3().fromArray(primitive.getAttribute('POSITION')!.getElement<number[]>(vertex, [])),
    );
    const sides = [0, 3].map(
      (first) => new Triangle(...corners.slice(first, first + 3)).getNormal(new Vector3()).z,
    );
    expect(sides).toEqual([1, 1]);
  });

  test('has a node for each primitive, and groups that the tree can tell apart', async () => {
    const { root } = await throughConverter(({ add, document }) => {
      const scene = document.getRoot().listScenes()[0]!;
      for (const name of ['Axle', 'Axle', 'scene']) {
        const wheel = add('Wheel');
        wheel
          .getMesh()!
          .addPrimitive(primitiveIn(wheel).clone().setMaterial(document.createMaterial('Tyre')));
        scene.addChild(document.createNode(name).addChild(wheel));
      }
      scene.addChild(document.createNode('Empty'));
    });
    const groups = root.getDefaultScene()!.listChildren();
    expect(groups.map((group) => group.getName())).toEqual(['Axle', 'Axle (2)', 'Scene']);
    const [wheel] = groups[1]!.listChildren();
    expect(wheel!.listChildren().map((part) => part.getName())).toEqual([
      '2_#+#_Wheel-1',
      '3_#+#_Wheel-Tyre',
    ]);
  });

  test('gives nameless parts no name, by which the viewer would select them together', async () => {
    const { parts } = await throughConverter(({ add }) => [add(''), add('')]);
    expect(parts.map((part) => part.getName())).toEqual(['0_#+#_', '1_#+#_']);
  });

  test.each([
    [250, 2, [100, 100, 50]],
    [100, 2, []],
    [250, 1, []],
  ])('%i siblings in %i materials go into groups of %j', async (count, kinds, sizes) => {
    const { root, status } = await throughConverter(({ add, document }) => {
      const materials = Array.from({ length: kinds }, () => document.createMaterial());
      for (let x = 0; x < count; x++)
        add('Tile', { material: materials[x % kinds] }).setTranslation([x, 0, 0]);
    });
    expect(root.listNodes().flatMap((node) => node.listChildren().length || [])).toEqual(sizes);
    expect(status.totalMeshes).toBe(count);
  });

  test('makes metal matt and glass half transparent', async () => {
    const { parts } = await throughConverter(({ add, document }) => {
      const clear = document
        .createExtension(KHRMaterialsTransmission)
        .createTransmission()
        .setTransmissionFactor(1);
      add('Chrome', {
        material: document.createMaterial().setRoughnessFactor(0).setBaseColorFactor([1, 0, 0, 0]),
      });
      add('Glass', { material: document.createMaterial().setExtension('KHR_materials_transmission', clear) });
      add('Unpainted');
    });
    const materials = parts.map((part) => primitiveIn(part).getMaterial()!);
    expect(
      materials.map((own) => [
        own.getMetallicFactor(),
        own.getRoughnessFactor(),
        own.getAlphaMode(),
        own.getAlpha(),
      ]),
    ).toEqual([
      [0, 0.6, 'OPAQUE', 1],
      [0, 1, 'BLEND', 0.5],
      [0, 1, 'OPAQUE', 1],
    ]);
  });

  test('keeps the textures that a browser decodes, where they lie', async () => {
    const picture = (width = 8) => sharp({ create: { width, height: 8, channels: 3, background: 'teal' } });
    const png = await picture().png().toBuffer();
    const pictures = [
      ['image/png', png],
      ['image/webp', await picture().webp().toBuffer()],
      ['image/jpeg', await picture(8192).jpeg().toBuffer()],
      ['image/png', png.subarray(0, 50)],
      ['image/ktx2', Buffer.from('for graphics cards only')],
    ] as const;
    const { parts } = await throughConverter(({ add, document }) => {
      document.createExtension(EXTTextureWebP).setRequired(true);
      document.createExtension(KHRTextureBasisu).setRequired(true);
      for (const [type, content] of pictures) {
        const material = document
          .createMaterial()
          .setBaseColorTexture(document.createTexture().setMimeType(type).setImage(content));
        const tiled = document.createExtension(KHRTextureTransform).createTransform().setScale([4, 4]);
        material.getBaseColorTextureInfo()!.setExtension('KHR_texture_transform', tiled);
        add('Label', { material });
      }
    });
    const materials = parts.map((part) => primitiveIn(part).getMaterial()!);
    const textures = materials.map((material) => material.getBaseColorTexture());
    expect(textures.map((texture) => texture && [texture.getMimeType(), texture.getSize()?.[0]])).toEqual([
      ['image/png', 8],
      ['image/jpeg', 8],
      ['image/jpeg', 4096],
      null,
      null,
    ]);
    expect(materials[0]!.getBaseColorTextureInfo()!.listExtensions()).toHaveLength(1);
    expect(primitiveIn(parts[0]!).listSemantics()).toContain('TEXCOORD_0');
  });
});

/** A cube as a text file, with the address of its numbers. */
async function cubeAsText(addressOf: (numbers: Buffer) => string, more = {}) {
  const { json, resources } = await new NodeIO().binaryToJSON(await gltfOf(({ add }) => add('Cube')));
  json.buffers![0]!.uri = addressOf(Buffer.from(Object.values(resources)[0]!));
  return Buffer.from(JSON.stringify({ ...json, ...more }));
}

const inline = (numbers: Buffer) => `data:application/octet-stream;base64,${numbers.toString('base64')}`;

test('a glTF text that holds all its data converts, whatever else it asks for', async () => {
  const extensions = ['EXT_of_tomorrow'];
  const text = await cubeAsText(inline, { extensionsUsed: extensions, extensionsRequired: extensions });
  expect(await converted('gltf', text)).toMatchObject({ totalMeshes: 1 });
});

test('meshopt is read by its newer name too', async () => {
  const file = await gltfOf(
    ({ add, document }) => add('Cube') && document.transform(meshopt({ encoder: MeshoptEncoder })),
  );
  const renamed = Buffer.from(file.toString('latin1').replaceAll('EXT_meshopt', 'KHR_meshopt'), 'latin1');
  expect((await converted('gltf', renamed)).variants).toEqual((await converted('gltf', file)).variants);
});

test('a STEP assembly becomes three archives, ever coarser, with the same parts in the same place', async () => {
  const { filename, totalMeshes, variants } = await converted(
    'step',
    await readFile(`${STEP_FILES}/cax-if/as1-oc-214.stp`),
  );
  const archives = Object.values(CAD_QUALITIES).map(({ variant, suffix }) =>
    partsInArchive(variants[variant]!, filename + suffix),
  );
  const [fine, ...coarser] = archives.map((parts) =>
    parts.map(({ name, label, color }) => ({ name, label, color })),
  );
  expect(coarser).toEqual([fine, fine]);
  expect([fine!.length, totalMeshes]).toEqual([18, 18]);
  expect(new Set(fine!.map(({ color }) => String(color))).size).toBeGreaterThan(3);
  const paths = fine!.map(({ label, name }) => `${label!.replaceAll(LABEL_SEPARATOR, '/')}/${name}`);
  expect(paths).toContain('#/as1/l-bracket-assembly (2)/nut-bolt-assembly (3)/bolt');

  const counts = archives.map((parts) => {
    const geometries = parts.map(({ geometry }) => new BufferGeometryLoader().parse(geometry));
    const box = new Box3();
    for (const geometry of geometries) {
      geometry.computeBoundingBox();
      box.union(geometry.boundingBox!);
    }
    expect(box.getCenter(new Vector3()).length()).toBeLessThan(1);
    expect(Math.max(...box.getSize(new Vector3()).toArray())).toBeCloseTo(2000, 0);
    return geometries.reduce((sum, { index }) => sum + index!.count, 0);
  });
  expect(counts[1]).toBeLessThan(counts[0]! * 0.7);
  expect(counts[2]).toBeLessThan(counts[1]! * 0.7);
});

test("the parts deep in a STEP assembly have their products' names, also where the solids have none", async () => {
  const file = (await readFile(`${STEP_FILES}/cax-if/as1_pe_203.stp`, 'latin1'))
    .replaceAll("'NUT'", String.raw`'Gr\X2\00F600DF\X0\e 8; ''A'' (#3)'`)
    .replaceAll("'L_BRACKET_ASSEMBLY_ASM'", String.raw`'Tr\X\E4ger'`);
  const { variants } = await converted('step', Buffer.from(file));
  const parts = partsInArchive(variants.lq!, 'model_stp_lq').slice(0, 4);
  expect(parts.map(({ label, name }) => [...label!.split(LABEL_SEPARATOR).slice(2), name])).toEqual([
    ['PLATE'],
    ['Träger', 'L-BRACKET'],
    ['Träger', 'NUT_BOLT_ASSEMBLY_ASM', 'BOLT'],
    ['Träger', 'NUT_BOLT_ASSEMBLY_ASM', "Größe 8; 'A' (#3)"],
  ]);
  // The bolts are blue and the nuts red.
  expect(parts.slice(2).map(({ color }) => rounded(color))).toEqual([
    [0, 0, 1],
    [1, 0, 0],
  ]);
});

test.each<[string, Source, () => Buffer | Promise<Buffer>, keyof typeof REASONS]>([
  ['a renamed text', 'gltf', () => Buffer.from('Shopping list'), 'unreadable'],
  ['a renamed text', 'step', () => Buffer.from('Shopping list'), 'unreadable'],
  [
    'half a file',
    'gltf',
    async () => (await gltfOf(({ add }) => add('Cube'))).subarray(0, -400),
    'unreadable',
  ],
  [
    'a corner that is no number',
    'gltf',
    () => gltfOf(({ add }) => primitiveIn(add('Cube')).getAttribute('POSITION')!.setElement(0, [NaN, 0, 0])),
    'unreadable',
  ],
  ['an empty scene', 'gltf', () => gltfOf(() => {}), 'noSurface'],
  [
    'one whose surfaces did not fit into memory',
    'step',
    async () => {
      const cube = await readFile(`${STEP_FILES}/cube-fcstd/cube.step`, 'latin1');
      return Buffer.from(cube.replaceAll(/(ADVANCED_FACE\('',)\([^)]*\)/g, '$1()'));
    },
    'tooLarge',
  ],
  ["numbers in the server's files", 'gltf', () => cubeAsText(() => '/etc/passwd'), 'otherFiles'],
  [
    'a picture on another host',
    'gltf',
    () => cubeAsText(inline, { images: [{ uri: 'http://example.com/a.png' }] }),
    'otherFiles',
  ],
  [
    'an assembly without its parts',
    'step',
    () => readFile(`${STEP_FILES}/cax-if/s1-c5-214/s1-c5-214.stp`),
    'otherFiles',
  ],
])('%s fails as %s with its reason', async (_, source, content, reason) => {
  await expect(converted(source, await content())).rejects.toThrow(REASONS[reason]);
});

test.each([
  ['an empty surface', 'is converted', false, undefined],
  ['an empty surface, and a full memory', 'is too large', true, REASONS.tooLarge],
])('a STEP file with %s %s', async (_, _outcome, isFull, reason) => {
  memory.isFull = isFull;
  onTestFinished(() => void (memory.isFull = false));
  const cube = await readFile(`${STEP_FILES}/cube-fcstd/cube.step`, 'latin1');
  const content = Buffer.from(cube.replace(/(ADVANCED_FACE\('',)\([^)]*\)/, '$1()'));
  const failure = await converted('step', content).then(() => undefined, String);
  expect(failure?.replace('Error: ', '')).toBe(reason);
});

test.each([
  ['takes too long', { time: 1, megabytes: 1024 }, REASONS.tooSlow],
  ['runs out of memory', { time: 60_000, megabytes: 8 }, REASONS.crashed],
])('a worker that %s fails that model alone', async (_, limits, reason) => {
  const watch = { report() {}, signal: new AbortController().signal };
  const converting = convertInWorker({ source: 'gearbox', name: 'model' }, Readable.from([]), watch, limits);
  await expect(converting).rejects.toThrow(reason);
});
