import { CONVERTING_STATES } from '../../../src/protocol/cadModels.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import { createFileStore } from '../files/fileStore.ts';
import { categoryOf } from '../files/transfer.ts';
import { createUploads } from '../files/uploads.ts';
import { createConversions } from './conversions.ts';
import { isDemoModel } from './demo/demo.ts';
import { createModels } from './models.ts';
import { MODEL_TYPE, openModels } from './table.ts';

/** Clients tell a model's kind by its ending, and know none but these. */
function listedAs({ filename, contentType }: FileRecord) {
  if (/step/i.test(contentType)) {
    return { source: 'step', filename: /\.ste?p$/i.test(filename) ? filename : `${filename}.stp` } as const;
  }
  return { source: 'gltf', filename: `${filename.replace(/\.glb$/i, '')}.glb` } as const;
}

/** Every model that is uploaded, by whichever route, joins the library and is converted, also across a restart. */
export function takeInModels({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const fileStore = service(createFileStore);
  const models = service(createModels);
  const conversions = service(createConversions);
  const table = openModels(records);

  service(createUploads).takeOver((upload) => {
    if (categoryOf(upload.contentType) !== 'models') return undefined;
    const { source, filename } = listedAs(upload);
    const file = fileStore.update({ ...upload, filename, contentType: MODEL_TYPE });
    const status = { state: CONVERTING_STATES.IN_QUEUE, totalMeshes: 0 };
    table.save({ _id: file._id, source, status, variants: {}, productReferences: [] });
    models.tellOfList(file);
    void conversions.convert(file._id);
    return file;
  });

  void conversions.resume((model) => !isDemoModel(model));
}
