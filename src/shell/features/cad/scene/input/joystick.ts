import { create } from 'nipplejs';

interface JoystickUse {
  /** Called for every frame while the stick is pushed. */
  onPush(push: { distance: number; angle: number }): void;
  onRelease(): void;
  signal: AbortSignal;
}

export function showJoystick(zone: HTMLElement, { onPush, onRelease, signal }: JoystickUse) {
  const joystick = create({
    zone,
    mode: 'static',
    color: 'blue',
    position: { right: '0', bottom: '0' },
    // The zone is hidden and shown, and moves when the phone is turned.
    dynamicPage: true,
  });
  let frame = 0;

  joystick.on('move', ({ data: { distance, angle } }) => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(function push() {
      onPush({ distance, angle: angle.radian });
      frame = requestAnimationFrame(push);
    });
  });
  joystick.on('end', () => {
    cancelAnimationFrame(frame);
    onRelease();
  });
  signal.addEventListener('abort', () => {
    cancelAnimationFrame(frame);
    joystick.destroy();
  });
}
