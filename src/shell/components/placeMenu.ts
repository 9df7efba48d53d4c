interface Size {
  width: number;
  height: number;
}

const GAP = 8;

/** Places a menu beside the pointer, and inside the window. */
export function placeMenu({ x, y }: { x: number; y: number }, menu: Size, page: Size) {
  const place = (at: number, size: number, room: number, beside: number) => {
    if (at + size <= 0) return GAP;
    return Math.round(at + size >= room ? room - size - GAP : at + beside);
  };
  return {
    left: place(x, menu.width, page.width, GAP),
    top: place(y, menu.height, page.height, -GAP),
  };
}
