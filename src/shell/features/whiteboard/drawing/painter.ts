import type { WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { drawMinimap } from '../../collaboration/zoom/minimap.ts';
import { viewWindow, type Size, type ZoomViewState } from '../../collaboration/zoom/zoomEngine.ts';
import { drawBoard, drawShapes } from './shapes.ts';

interface Scene {
  shapes: readonly WhiteboardShape[];
  view: ZoomViewState;
  sketch?: WhiteboardShape;
  pendingText?: WhiteboardShape;
}

const MOST_DENSITY = 3;
const SKETCH_OPACITY = 0.5;

/** Paints the board. The finished shapes rest on a copy, so a moving hand costs the same on a full board. */
export function createPainter(canvas: HTMLCanvasElement, picture: CanvasImageSource, size: Size) {
  const backing = document.createElement('canvas');
  const [screen, copy] = [canvas.getContext('2d'), backing.getContext('2d')];
  let copied = { transform: '', shapes: [] as Scene['shapes'] };
  /** Pixels of the bitmap for each of the board: more where the screen has them. */
  let density = 0;

  function fit() {
    const wanted = Math.min(Math.max((canvas.clientWidth * devicePixelRatio) / size.width, 1), MOST_DENSITY);
    if (wanted === density) return;
    density = wanted;
    canvas.width = backing.width = Math.round(size.width * density);
    canvas.height = backing.height = Math.round(size.height * density);
  }

  function paint({ shapes, view, sketch, pendingText }: Scene) {
    if (!screen || !copy) return;
    const { zoom, translateX, translateY } = viewWindow(view, size);
    const transform = [
      zoom * density,
      0,
      0,
      zoom * density,
      translateX * density,
      translateY * density,
    ] as const;

    copy.setTransform(...transform);
    const hasOnlyGrown =
      copied.transform === transform.join() && copied.shapes.every((shape, place) => shape === shapes[place]);
    if (hasOnlyGrown) drawShapes(copy, shapes.slice(copied.shapes.length), size);
    else drawBoard(copy, picture, shapes, size);
    copied = { transform: transform.join(), shapes };

    screen.resetTransform();
    screen.drawImage(backing, 0, 0);
    screen.setTransform(...transform);
    if (sketch) drawShapes(screen, [sketch], size, sketch.formName === 'curve' ? 1 : SKETCH_OPACITY);
    else if (pendingText) drawShapes(screen, [pendingText], size);
    screen.setTransform(density, 0, 0, density, 0, 0);
    if (zoom > 1) drawMinimap(screen, view, size);
  }

  return { fit, paint };
}
