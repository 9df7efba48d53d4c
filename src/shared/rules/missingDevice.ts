import type { DeviceState } from '../../protocol/conference.ts';

const MISSING: DeviceState[] = ['none', 'opening', 'refused', 'busy', 'lost'];

/** Whether a device should be on, but nothing of it can be heard or seen. */
export const isMissing = (device: DeviceState): boolean => MISSING.includes(device);
