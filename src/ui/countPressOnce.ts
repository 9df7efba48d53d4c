/** In ms and px. A mouse counts its clicks itself; two taps that lie closer are a double tap. */
const DOUBLE_TAP = { time: 400, distance: 24 };

const CONTROLS = 'label, button, a, input, select, textarea, [role]';

/**
 * A double press counts once: its second half is lost where something else has come under the pointer meanwhile, such as
 * the next entry of a list that has become shorter, or a window that has opened.
 */
export function countPressOnce(page: Document): void {
  let last: { control: unknown; press: PointerEvent } | undefined;
  let isOther = false;

  const note = (press: PointerEvent) => {
    const control = (press.target as Element).closest?.(CONTROLS) ?? press.target;
    const isMouse = press.pointerType === 'mouse';
    const before = last;
    last = { control, press };
    isOther =
      before?.control !== control && (isMouse || (before !== undefined && isNear(before.press, press)));
  };
  const judge = (click: MouseEvent) => {
    const isSecond = click.detail > (last?.press.pointerType === 'mouse' ? 1 : 0);
    if (!isOther || !isSecond) return;
    click.preventDefault();
    click.stopImmediatePropagation();
  };
  page.addEventListener('pointerdown', note, true);
  page.addEventListener('click', judge, true);
}

const isNear = (one: PointerEvent, other: PointerEvent) =>
  other.timeStamp - one.timeStamp < DOUBLE_TAP.time &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) < DOUBLE_TAP.distance;
