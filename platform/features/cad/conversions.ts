import { CAD_QUALITIES, CONVERTING_STATES } from '../../../src/protocol/cadModels.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import { createQueue } from '../../core/limits/queue.ts';
import type { Platform } from '../../core/platform.ts';
import { createFileStore } from '../files/fileStore.ts';
import { ConversionError, REASONS, type Converted } from './convert/job.ts';
import { createModels, isConverting } from './models.ts';
import { openModels, type StoredModel } from './table.ts';

const { ERROR, FINISHED, IN_QUEUE, START_CONVERTING, SENDHQ } = CONVERTING_STATES;

/** The names in an archive have single-byte letters. */
const plainName = ({ filename }: FileRecord) =>
  filename
    .replace(/\.[^.]*$/, '')
    .replace(/\W/g, '_')
    .slice(0, 60);

/** Converts the models, one at a time. */
export function createConversions({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const fileStore = service(createFileStore);
  const models = service(createModels);
  const table = openModels(records);
  const inTurn = createQueue(Infinity);
  const queued = new Map<string, { done: Promise<void>; life: AbortController }>();
  let isStopped = false;

  /** The old variants stay until the new ones are whole. */
  async function keep(id: string, { variants: contents, ...status }: Converted, started: number) {
    models.advance(id, { status: { state: SENDHQ, currentMesh: status.totalMeshes } });
    const variants: StoredModel['variants'] = {};
    let unused = variants;
    try {
      for (const { variant } of Object.values(CAD_QUALITIES)) {
        const content = contents[variant];
        if (!content) continue;
        const details = { filename: `${id}_${variant}`, contentType: 'application/octet-stream' };
        variants[variant] = (await fileStore.save(Buffer.from(content), details))._id;
      }
      unused = table.get(id)?.variants ?? variants;
      const time = ` - ${Math.ceil((Date.now() - started) / 1000)} s`;
      models.advance(id, { variants, status: { ...status, state: FINISHED, time } });
    } finally {
      for (const file of Object.values(unused)) await fileStore.remove(file);
    }
  }

  function fail(id: string, error: unknown) {
    if (!(error instanceof ConversionError)) console.error(`Converting ${id}:`, error);
    const reason = error instanceof ConversionError ? error.message : REASONS.crashed;
    // In the state of an error, all that could be done with a model that still opens is to delete it.
    if (table.get(id)?.variants.hq)
      models.advance(id, { status: { state: FINISHED, time: ` - unchanged, ${reason}` } });
    else models.advance(id, { status: { state: ERROR, time: ` - ${reason}` } });
  }

  async function run(id: string, signal: AbortSignal) {
    const [model, file] = [table.get(id), fileStore.get(id)];
    if (!model || !file || signal.aborted) return;
    const started = Date.now();
    try {
      models.advance(id, { status: { state: START_CONVERTING } });
      const { convertInWorker } = await import('./convert/inWorker.ts');
      const job = { source: model.source, name: plainName(file) };
      const converted = await convertInWorker(job, fileStore.open(file), {
        signal,
        report: (status) => models.advance(id, { status }),
      });
      await keep(id, converted, started);
    } catch (error) {
      if (!signal.aborted) fail(id, error);
    }
  }

  /** Resolves when it is over, however it went. */
  function convert(id: string): Promise<void> {
    if (!queued.has(id) && !isStopped) {
      models.advance(id, { status: { state: IN_QUEUE, time: '', currentMesh: 0 } });
      const life = new AbortController();
      const done = inTurn(fileStore.get(id)?.metadata?.owner ?? '', () => run(id, life.signal));
      queued.set(id, { life, done: done.finally(() => queued.delete(id)) });
    }
    return queued.get(id)?.done ?? Promise.resolve();
  }

  models.onRemoved((id) => queued.get(id)?.life.abort());

  return {
    convert,
    /** Takes up the unfinished ones among the models that fit. */
    resume: (fits: (model: StoredModel) => boolean) =>
      Promise.all(
        table.all().flatMap((model) => (isConverting(model) && fits(model) ? convert(model._id) : [])),
      ),
    /** What is unfinished stays so, for the next start. */
    async stop() {
      isStopped = true;
      for (const { life } of queued.values()) life.abort();
      await Promise.all([...queued.values()].map(({ done }) => done));
    },
  };
}
