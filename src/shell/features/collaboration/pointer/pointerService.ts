import type { PointerColor, PointerData } from '../../../../protocol/pointer.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { isNumber } from '../../../../shared/checks/isNumber.ts';
import type { Shell } from '../../../core/shell.ts';

declare module '../../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** Another member pointed at the picture. */
    'pointer:point': PointerData;
    'sessionControl:videoConnected': void;
  }
}

const RED: PointerColor = { r: 255, g: 0, b: 0, a: 1 };

function readColor(color: unknown): PointerColor | undefined {
  const { r, g, b, a } = fieldsOf(color);
  return isNumber(r) && isNumber(g) && isNumber(b) ? { r, g, b, a: isNumber(a) ? a : 1 } : undefined;
}

/** Carries the spots that members point at between them. */
export function createPointer({
  broadcasts,
  callControl,
  logger,
}: Pick<Shell, 'broadcasts' | 'callControl' | 'logger'>) {
  callControl.registerForMessage('pointer');

  broadcasts.on('callControl:MESSAGE:pointer', ({ body }) => {
    const { message, pointerData } = fieldsOf(body);
    if (message !== 'POINT') return;
    const { percentX, percentY, color } = fieldsOf(pointerData);
    if (!isNumber(percentX) || !isNumber(percentY))
      return logger.error('A point without a place was dropped.');
    broadcasts.send('pointer:point', { percentX, percentY, color: readColor(color) });
  });

  return {
    sendPoint(pointerData: PointerData) {
      const body = { message: 'POINT', pointerData, coordinates: pointerData };
      callControl.sendBroadcastCallMessage('pointer', 'MESSAGE', body);
    },
    getPointerColor(): PointerColor {
      const place = callControl.getCallMembers().findIndex(callControl.isOwn);
      return readColor(callControl.getColors('object')[place]) ?? RED;
    },
  };
}
