import { setTimeout as pause } from 'node:timers/promises';

import { CONVERTING_STATES } from '../../../../src/protocol/cadModels.ts';
import type { Platform } from '../../../core/platform.ts';
import type { Records } from '../../../core/records.ts';
import { DAY } from '../../../core/time.ts';
import { enableForDemoTeams } from '../../account/demo.ts';
import { addDemoFile } from '../../files/fileStore.ts';
import { createConversions } from '../conversions.ts';
import { MODEL_TYPE, openModels, type StoredModel } from '../table.ts';

export const DEMO_GEARBOX = 'demo-gearbox';
export const DEMO_PUMP = 'demo-pump';

const MODELS = [
  { _id: DEMO_GEARBOX, source: 'gearbox', filename: 'Gearbox.stp', age: 2 },
  { _id: DEMO_PUMP, source: 'pump', filename: 'Pump.glb', age: 5 },
] as const;

/** In ms. Others' models may be ahead in the queue. */
const PATIENCE = 10_000;

export const isDemoModel = ({ _id }: StoredModel) => MODELS.some((model) => model._id === _id);

export function addDemoModels(records: Records) {
  enableForDemoTeams(records, 'CAD_MANAGER');
  enableForDemoTeams(records, 'CAD_VIEWER');
  for (const { source, age, ...file } of MODELS) {
    const uploadDate = new Date(Date.now() - age * DAY).toISOString();
    const metadata = { owner: 'expert', sharedWith: ['technician'] };
    addDemoFile(
      records,
      { ...file, contentType: MODEL_TYPE, uploadDate, metadata },
      'The local platform draws this model itself.',
    );
    const status = { state: CONVERTING_STATES.IN_QUEUE, totalMeshes: 0 };
    openModels(records).save({ _id: file._id, source, status, variants: {}, productReferences: [] });
  }
}

/** The demo's models are converted beside the start, or else when somebody first asks for models. */
export function createDemoModels({ service }: Pick<Platform, 'service'>) {
  let making: Promise<unknown> | undefined;
  const made = () => (making ??= service(createConversions).resume(isDemoModel));
  return {
    made,
    /** For the library, which can show a model that is still under way. */
    madeOrLate: () => Promise.race([made(), pause(PATIENCE, undefined, { ref: false })]),
  };
}
