import { Mesh, type BufferGeometry, type Camera, type Scene } from 'three';
import { vi } from 'vitest';

export const renderers: StandInRenderer[] = [];

export const graphicsCard = { isMissing: false };

/** Stands in for the renderer in tests without WebGL. It notes what it is asked to draw. */
export class StandInRenderer {
  domElement = Object.assign(document.createElement('canvas'), {
    setPointerCapture() {},
    releasePointerCapture() {},
  });
  /** How many parts each picture drew for the first time. */
  uploads: number[] = [];
  private known = new Set<BufferGeometry>();
  render = vi.fn((scene: Scene, _camera: Camera) => {
    scene.updateMatrixWorld();
    const before = this.known.size;
    scene.traverseVisible((object) => object instanceof Mesh && this.known.add(object.geometry));
    this.uploads.push(this.known.size - before);
  });
  compileAsync = async () => {};
  extensions = new Set();
  setPixelRatio = vi.fn();
  forceContextLoss = vi.fn();
  dispose = vi.fn();

  constructor() {
    if (graphicsCard.isMissing) throw new Error('Error creating WebGL context.');
    renderers.push(this);
  }

  setSize(width: number, height: number) {
    Object.defineProperties(this.domElement, {
      clientWidth: { value: width, configurable: true },
      clientHeight: { value: height, configurable: true },
    });
  }
}
