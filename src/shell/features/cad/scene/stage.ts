import {
  Color,
  Group,
  HemisphereLight,
  Mesh,
  PerspectiveCamera,
  PointLight,
  Scene,
  WebGLRenderer,
} from 'three';
import { OrbitControls } from 'three/addons/controls/OrbitControls.js';

import { USUAL_BACKGROUND } from '../state/cutOut.ts';
import type { Assembly } from './assembly.ts';
import { dispose } from './dispose.ts';
import { ModelFailure } from './files/modelPart.ts';
import { nextTask } from './files/nextTask.ts';
import { createTweens } from './tweens.ts';

export const CAMERA_START = { x: 0, y: 30, z: 40 };

const RESTORE_AFTER = 100;
/** The number of parts that reach the graphics card in one task. */
const PORTION = 75;

interface StageOptions {
  container: HTMLElement;
  antiAliasing: boolean;
  keepsDrawingBuffer: boolean;
  isMobile: boolean;
  signal: AbortSignal;
}

/** Video encoders refuse odd sizes. */
const even = (length: number) => length + (length % 2);

/** The kit's lights fade with the distance and count in other units, unless told. */
const lamp = (intensity: number) => new PointLight(0xffffff, intensity * Math.PI, 0, 0);

function createRenderer({ antiAliasing, keepsDrawingBuffer }: StageOptions) {
  try {
    return new WebGLRenderer({
      antialias: antiAliasing,
      alpha: false,
      powerPreference: 'high-performance',
      preserveDrawingBuffer: keepsDrawingBuffer,
    });
  } catch (error) {
    throw new ModelFailure('noWebGl', error);
  }
}

/** Canvas, camera and lights. It draws only after `redraw`, so that a model at rest costs nothing. */
export function createStage(options: StageOptions) {
  const { container, isMobile, signal } = options;
  const renderer = createRenderer(options);
  const canvas = renderer.domElement;
  const scene = new Scene();
  const camera = new PerspectiveCamera(50, 1, 0.01, 400);
  const tweens = createTweens(redraw);
  const bottomLight = lamp(1);
  let frame = 0;

  scene.background = new Color(USUAL_BACKGROUND);
  camera.position.copy(CAMERA_START);
  scene.add(camera);
  if (isMobile) {
    const sky = new HemisphereLight(0xffffff, 0x000001, Math.PI);
    sky.position.set(0, 50, 0);
    bottomLight.position.set(0, -100, 0);
    scene.add(sky, bottomLight);
  } else {
    camera.add(lamp(0.8));
  }

  container.append(canvas);
  const controls = new OrbitControls(camera, canvas);
  controls.zoomSpeed = 0.6;
  controls.enabled = false;
  controls.addEventListener('change', redraw);

  function draw() {
    const isMoving = tweens.advance(performance.now());
    controls.update();
    cancelAnimationFrame(frame);
    frame = 0;
    renderer.render(scene, camera);
    if (isMoving) redraw();
  }

  /**
   * Hands a model to the graphics card: its programs, then its parts in portions that are drawn too small to be seen.
   * Its first picture would hold up the page until all were there.
   */
  async function prepare({ group, parts }: Pick<Assembly, 'group' | 'parts'>) {
    await renderer.compileAsync(group, camera, scene);
    signal.throwIfAborted();
    const portion = new Group();
    portion.scale.setScalar(0);
    scene.add(portion);
    for (let start = 0; start < parts.length; start += PORTION) {
      const meshes = parts
        .slice(start, start + PORTION)
        .map(({ mesh }) => new Mesh(mesh.geometry, mesh.material));
      portion.add(...meshes.map((mesh) => Object.assign(mesh, { frustumCulled: false })));
      draw();
      portion.clear();
      await nextTask(signal);
    }
    portion.removeFromParent();
  }

  function redraw() {
    if (!signal.aborted) frame ||= requestAnimationFrame(draw);
  }

  /** Fills the window, with so many drawn pixels for each of the screen's. */
  function resize(resolutionMultiplier: number) {
    camera.aspect = innerWidth / innerHeight;
    camera.updateProjectionMatrix();
    renderer.setPixelRatio(devicePixelRatio * resolutionMultiplier);
    renderer.setSize(even(innerWidth), even(innerHeight));
    canvas.style.imageRendering = resolutionMultiplier < 1 ? 'pixelated' : 'auto';
    redraw();
  }

  const later = (delay: number, act: () => void) => setTimeout(() => signal.aborted || act(), delay);
  const restoreContext = () => later(RESTORE_AFTER, () => renderer.forceContextRestore());

  function adoptContext() {
    // A context that is lost no longer hands out the means to restore it.
    renderer.extensions.has('WEBGL_lose_context');
    redraw();
  }

  adoptContext();
  canvas.addEventListener('webglcontextlost', restoreContext, { signal });
  canvas.addEventListener('webglcontextrestored', adoptContext, { signal });
  signal.addEventListener('abort', () => {
    cancelAnimationFrame(frame);
    controls.dispose();
    dispose(scene);
    scene.clear();
    renderer.dispose();
    renderer.forceContextLoss();
    canvas.remove();
  });

  return {
    canvas,
    scene,
    camera,
    controls,
    tweens,
    bottomLight,
    prepare,
    draw,
    redraw,
    resize,
    later,
    signal,
  };
}

export type Stage = ReturnType<typeof createStage>;
