import { BufferGeometry, Line, LineDashedMaterial, type Vector3 } from 'three';
import { Line2 } from 'three/addons/lines/Line2.js';
import { LineGeometry } from 'three/addons/lines/LineGeometry.js';
import { LineMaterial, type LineMaterialParameters } from 'three/addons/lines/LineMaterial.js';

import { AFTER_THE_MODEL, cadViewerConfig } from '../cadViewerConfig.ts';

/** In px. From where the whole model is seen, the usual pen would be thinner than one. */
const THINNEST = 1.5;

/** The thin line of a stroke that is still being drawn. */
export function createSketch(color: string) {
  const material = new LineDashedMaterial({
    color,
    linewidth: cadViewerConfig.tempLineWidth,
    dashSize: 0.01,
    gapSize: 0.01,
    opacity: cadViewerConfig.particleOpacity,
    transparent: true,
    depthTest: false,
  });
  const line = new Line(new BufferGeometry(), material);
  line.name = 'AnnotationDashedLine';
  line.frustumCulled = false;
  return {
    line,
    show(points: Vector3[]) {
      line.geometry.dispose();
      line.geometry = new BufferGeometry().setFromPoints(points);
      line.computeLineDistances();
    },
  };
}

/** A finished stroke: a solid line, and a dashed one that shows through the parts before it. */
export function createThickLines(points: Vector3[], color: string, width: number) {
  const geometry = new LineGeometry().setFromPoints(points);
  const length = points.reduce((sum, point, index) => sum + point.distanceTo(points[index - 1] ?? point), 0);
  const thickLine = (name: string, look: LineMaterialParameters) => {
    const material = new LineMaterial({ color, worldUnits: true, transparent: true, ...look });
    return Object.assign(new Line2(geometry, material), { name });
  };

  const line = thickLine('AnnotationMeshLine', { linewidth: width });
  line.add(thickLine('AnnotationHairline', { linewidth: THINNEST, worldUnits: false }));
  const dline = thickLine('AnnotationDashedMeshLine', {
    linewidth: width / 2,
    opacity: 0.5,
    depthTest: false,
    dashed: true,
    dashSize: length * 0.005,
    gapSize: length * 0.005,
    dashOffset: length * 0.02,
  }).computeLineDistances();
  dline.renderOrder = AFTER_THE_MODEL;
  return { line, dline };
}
