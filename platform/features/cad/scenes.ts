import type { CadScene } from '../../../src/protocol/cadModels.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createModels } from './models.ts';
import { openScenes, type StoredScene } from './table.ts';

/** The saved views of models. Their pictures are shared and deleted like any file. */
export function createScenes({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const fileStore = service(createFileStore);
  const models = service(createModels);
  const table = openScenes(records);

  /** The picture, and its thumbnail as a record of its own. */
  function described(file: FileRecord): CadScene[] {
    const stored = table.get(file._id);
    const { owner, sharedWith = [], callID, thumbnail } = file.metadata ?? {};
    const small = fileStore.get(thumbnail ?? '');
    if (!stored || !small) return [];
    const { _id, ...scene } = stored;
    const common = { owner, sharedWith, callID, originalModel: scene.originalModel };
    return [
      { ...file, metadata: { ...scene, ...common, thumbnail: small._id, cadScene: true } },
      { ...small, filename: `thumb_${file.filename}`, metadata: { ...common, baseFile: _id } },
    ];
  }

  service(createFileAccess).keep({ holds: ({ metadata }) => metadata?.cadScene === true });

  fileStore.onRemoved((file) => {
    if (!file.metadata?.cadScene) return;
    table.remove(file._id);
    models.tellOfList(file);
  });

  models.onRemoved(async (id, owner) => {
    // Colleagues keep the pictures of their scenes, and the record of a call those of what was shown in it.
    const pictures = table.where('originalModel', id).flatMap(({ _id }) => fileStore.get(_id) ?? []);
    for (const { _id, metadata } of pictures) {
      if (!metadata?.callID && metadata?.owner === owner) await fileStore.remove(_id);
    }
  });

  return {
    get: (id: string) => table.get(id),
    save: (scene: StoredScene) => table.save(scene),
    list: (fits: (picture: FileRecord) => boolean) =>
      fileStore.all().flatMap((file) => (file.metadata?.cadScene && fits(file) ? described(file) : [])),
  };
}
