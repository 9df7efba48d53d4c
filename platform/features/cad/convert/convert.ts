import { ConversionError, type Converted, type Job, type Report, type Source } from './job.ts';

type Converter = (content: Buffer, name: string, report: Report) => Converted | Promise<Converted>;

/** Each converter is loaded when it is needed, for it brings heavy libraries. */
const CONVERTERS: Record<Source, () => Promise<Converter>> = {
  gltf: async () => (await import('./gltf/convertGltf.ts')).convertGltf,
  step: async () => (await import('./step.ts')).convertStep,
  gearbox: async () => (await import('../demo/gearbox.ts')).convertGearbox,
  pump: async () => (await import('../demo/pump.ts')).convertPump,
};

/** Makes a model's variants, or fails with a `ConversionError`. */
export async function convert({ source, name }: Job, content: Buffer, report: Report): Promise<Converted> {
  const converter = await CONVERTERS[source]();
  try {
    return await converter(content, name, report);
  } catch (error) {
    // The readers stumble over a broken file in a hundred ways.
    throw error instanceof ConversionError ? error : new ConversionError('unreadable');
  }
}
