import type { Camera, Scene } from 'three';
import { vi } from 'vitest';

export const renderers: StandInRenderer[] = [];

export const graphicsCard = { isMissing: false };

/** For tests without WebGL: it notes what it is asked to draw. */
export class StandInRenderer {
  domElement = Object.assign(document.createElement('canvas'), {
    setPointerCapture() {},
    releasePointerCapture() {},
  });
  render = vi.fn((scene: Scene, _camera: Camera) => scene.updateMatrixWorld());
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
