import {
  CAD_QUALITIES,
  type CadModelDescriptor,
  type CadPlacement,
  type CadQuality,
} from '../../../../protocol/cadModels.ts';
import type { CadInvitation } from '../../../../protocol/cadViewer.ts';
import * as is from './fields.ts';
import { hasVariant } from './settings.ts';

const NONE = { name: [], aMsgs: [] };

const isQuality = (text: string): text is CadQuality => Object.hasOwn(CAD_QUALITIES, text);

function quality(sent: unknown) {
  const text = String(sent);
  if (!isQuality(text)) throw new TypeError('A quality expected');
  return text;
}

/** Null and absent mean different things for a thumbnail and a variant. */
const kept =
  <Value>(read: is.Reader<Value>): is.Reader<Value | null | undefined> =>
  (sent) =>
    sent === null || sent === undefined ? sent : read(sent);

const optional = <Value>(read: is.Reader<Value>) => is.or(read, undefined);
const exists = kept((sent) => sent !== false);

export const readInvitation = is.record<CadInvitation>({
  model: is.record<CadModelDescriptor>({
    id: is.text,
    quality,
    filename: optional(is.text),
    thumbnail: kept(is.text),
    time: optional(is.text),
    totalMeshes: optional(is.number),
    lq: exists,
    mix: exists,
    hq: exists,
    fixedScale: optional(is.between(Number.MIN_VALUE)),
    fixedBox: optional(is.record<NonNullable<CadPlacement['fixedBox']>>({ min: is.point, max: is.point })),
  }),
  startParams: (sent) =>
    is.record({ name: is.list(is.text), aMsgs: is.list((record) => record) })(sent ?? NONE),
});

/** Reads like " - 12 s". Anything else is neither below nor above any threshold. */
function conversionTime({ time = '' }: CadModelDescriptor) {
  const seconds = time.slice(3, -2).trim();
  return seconds ? Number(seconds) : Number.NaN;
}

/** Whether a model is heavy for a phone or smart glasses: too much even for anti-aliasing and outlines. */
export const isHeavy = (model: CadModelDescriptor) =>
  Boolean(model.time) && ((model.totalMeshes ?? 0) >= 1000 || conversionTime(model) > 300);

/** The variant that a phone or smart glasses load of another member's model. */
export function lightQuality(model: CadModelDescriptor): CadQuality {
  const { totalMeshes = Number.NaN, quality: announced } = model;
  const time = conversionTime(model);
  if (!model.time || (totalMeshes < 200 && time < 30 && announced === '0')) return announced;
  if ((totalMeshes >= 500 || time > 60 || announced === '2') && hasVariant(model.lq)) return '2';
  return hasVariant(model.mix) ? '1' : '0';
}
