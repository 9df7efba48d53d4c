import type { Platform } from '../../core/platform.ts';

const onGlasses = ['GET_SERVICE', 'QR_CODE_SCANNER'];

const elsewhere = [
  'PROVIDE_SERVICE',
  ...onGlasses,
  'LOBBY',
  'CHAT',
  'CAD_MANAGER',
  'INSTRUCTIONS',
  'TRAINING',
  'SCHEDULING',
  'PRODUCTS',
  'LOGIN',
];

/** What the start page offers, in its order; who may open it is asked when it's drawn. */
export function dashboardFeatures(
  { vuzix, hmt1 }: Pick<Platform, 'vuzix' | 'hmt1'>,
  disabled: string[],
): string[] {
  return (vuzix || hmt1 ? onGlasses : elsewhere).filter((id) => !disabled.includes(id));
}
