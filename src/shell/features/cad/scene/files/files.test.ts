// @vitest-environment happy-dom
import { BoxGeometry, Group, Mesh, MeshStandardMaterial, Triangle, Vector3, type Object3D } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';

import type { CadModelDescriptor } from '../../../../../protocol/cadModels.ts';
import { RequestError } from '../../../../../shared/requests/RequestError.ts';
import { createCall } from '../../../../../shared/requests/rest.ts';
import type { HttpOptions } from '../../../../core/server/http.ts';
import { archiveOf, labelOf } from '../testing.ts';
import { gltfParts } from './gltfParts.ts';
import { loadModel, type ModelRequest } from './loadModel.ts';

function load(
  answer: Blob | Error,
  model: Partial<CadModelDescriptor> = {},
  more: Partial<ModelRequest> = {},
) {
  const paths: string[] = [];
  const call = createCall<HttpOptions>(async ({ path }) => {
    paths.push(path);
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const request = { onLoading() {}, signal: new AbortController().signal, ...more };
  const parts = loadModel(
    { call },
    { ...request, model: { id: 'm', quality: '0', filename: 'gear', ...model } },
  );
  return { paths, parts };
}

const gltfFile = (content: object) => new Blob([JSON.stringify({ asset: { version: '2.0' }, ...content })]);
const GLTF = { filename: 'pump_glb_hq' };

afterEach(() => vi.unstubAllGlobals());

describe('fetching', () => {
  test.each([
    [{ quality: '1' }, undefined, 'getCadModel/m/mix'],
    [{ quality: '2', ...GLTF }, undefined, 'getCadModel/m/hq'],
    [{ id: 'm/users?x' }, undefined, 'getCadModel/m%2Fusers%3Fx/hq'],
    [{ quality: '2' }, { callID: 'c', member: 'a@b.c' }, 'sharedModelInCall/c/a%40b.c/m/lq'],
  ] as const)('%o with the share %o comes from %s', async (model, share, path) => {
    const { paths, parts } = load(new Blob(), model, { share });
    await parts.catch(() => {});
    expect(paths).toEqual([`/api/cadModels/${path}`]);
  });

  test.each([
    ['a refusal', new RequestError(404, ''), {}, 'FILE NOT FOUND'],
    [
      'an error page',
      new Blob(['<html>Bad gateway, and nothing like a zip file</html>']),
      {},
      'FILE NOT FOUND',
    ],
    ['the archive of another quality', archiveOf('gear_lq', [{}]), {}, 'FILE NOT FOUND'],
    ['no answer', new RequestError(0), {}, 'DOWNLOAD FAILED'],
    ['a proxy that has lost the server', new RequestError(502, ''), {}, 'DOWNLOAD FAILED'],
    ['a broken glTF file', new Blob(['glTF, but no more']), GLTF, 'FILE NOT READABLE'],
    ['an empty glTF file', gltfFile({ scenes: [{}] }), GLTF, 'AN ERROR HAPPENED (NO MESHES FOUND)'],
  ])('%s ends with a line that says so', async (_, answer, model, line) => {
    await expect(load(answer, model).parts).rejects.toThrow(line);
  });

  test('a model makes the viewer ask no other host', async () => {
    const asked: string[] = [];
    vi.stubGlobal('fetch', ({ url }: Request) => Promise.reject(asked.push(url)));
    const prying = gltfFile({
      scenes: [{ nodes: [0] }],
      nodes: [{ mesh: 0 }],
      meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
      accessors: [{ bufferView: 0, componentType: 5126, count: 3, type: 'VEC3' }],
      bufferViews: [{ buffer: 0, byteLength: 36 }],
      buffers: [{ uri: 'https://elsewhere.example/who', byteLength: 36 }],
    });
    await expect(load(prying, GLTF).parts).rejects.toThrow('NOT READABLE');
    expect(asked).toEqual(['data:,']);
  });
});

describe('a mesh archive', () => {
  const archive = archiveOf('gear_hq', [
    { name: 'Welle ä', groups: ['A', 'B'] },
    { isDropped: true },
    { opacity: 0.3 },
  ]);

  test('keeps the numbers of its parts when one lacks its geometry', async () => {
    expect(await load(archive).parts).toMatchObject([
      {
        meshNumber: 0,
        name: 'Welle ä',
        label: labelOf('A', 'B'),
        material: { transparent: false, opacity: 1 },
      },
      { meshNumber: 2, name: 'No Name', label: '#', material: { transparent: true, opacity: 0.3 } },
    ]);
  });

  test('is read no further once the viewer has closed', async () => {
    const life = new AbortController();
    const { parts } = load(archive, {}, { signal: life.signal, onLoading: () => life.abort() });
    await expect(parts).rejects.toMatchObject({ cause: { name: 'AbortError' } });
  });
});

describe('a glTF scene', () => {
  const named = <Node extends Object3D>(node: Node, name: string) =>
    Object.assign(node, { userData: { name } });
  const mesh = (name: string) => named(new Mesh(new BoxGeometry(), new MeshStandardMaterial()), name);
  const group = (name: string, ...children: Object3D[]) => named(new Group(), name).add(...children);
  const bolts = (count: number) =>
    Array.from({ length: count }, (_, index) => mesh(`${200 - index}_#+#_Bolt`));

  test('numbers, names and labels its parts by their nodes', () => {
    const housing = group(
      'Housing',
      group('Alone', mesh('12_#+#_Hex bolt M8.x')),
      mesh('Lid'),
      mesh('x_#+#_'),
    );
    expect(gltfParts(group('scene', housing, mesh('0_#+#_Foot')))).toMatchObject([
      { meshNumber: 12, name: 'Hex bolt M8.x', label: labelOf('Housing') },
      { meshNumber: 1, name: 'Lid' },
      { meshNumber: 2, name: 'No Name' },
      { meshNumber: 0, name: 'Foot', label: '#' },
    ]);
  });

  test('merges more than a hundred siblings, each where it stood', () => {
    const many = bolts(101);
    many[50]!.position.x = 7;
    many[60]!.geometry.deleteAttribute('uv');
    const [merged, ...others] = gltfParts(group('scene', ...many));
    merged!.geometry.computeBoundingBox();

    expect([merged!.meshNumber, merged!.name, others]).toEqual([100, 'Bolt', []]);
    expect(merged!.geometry.boundingBox!.max.x).toBe(7.5);
    expect(gltfParts(group('scene', ...bolts(100)))).toHaveLength(100);
  });

  test('leaves siblings apart that cannot be merged', () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    const many = bolts(101);
    many[3]!.geometry.deleteAttribute('normal');
    expect(gltfParts(group('scene', ...many))).toHaveLength(101);
  });

  test('keeps the faces of a mirrored part outside', () => {
    const mirrored = mesh('Wing');
    mirrored.scale.x = -1;
    const geometry = gltfParts(group('scene', mirrored))[0]!.geometry.toNonIndexed();
    const face = new Triangle().setFromAttributeAndIndices(geometry.getAttribute('position'), 0, 1, 2);
    expect(face.getNormal(new Vector3()).dot(face.a)).toBeGreaterThan(0);
  });
});
