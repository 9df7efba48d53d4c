import {
  BoxGeometry,
  EdgesGeometry,
  GreaterDepth,
  LineBasicMaterial,
  LineSegments,
  SRGBColorSpace,
  Vector3,
} from 'three';

import type { Part } from './assembly.ts';
import { AFTER_THE_MODEL, cadViewerConfig, readLookColors } from './cadViewerConfig.ts';

const MOST_OUTLINE_VERTICES = 25_000;

export interface Look {
  isHidden: boolean;
  isSelected: boolean;
  isHovered: boolean;
  /** The share of its full opacity; none while it is as it was loaded. */
  opacity?: number;
  hasOutline: boolean;
}

const vertices = (geometry: Part['mesh']['geometry']) => geometry.getAttribute('position').count;

function edgesOf({ mesh: { geometry }, bBox }: Part) {
  const { isBigMesh, outlineAngleIgnore, outlineAngleIgnoreBigMesh } = cadViewerConfig;
  if (vertices(geometry) >= isBigMesh) {
    const { x, y, z } = bBox.getCenter(new Vector3());
    const box = new BoxGeometry(...bBox.getSize(new Vector3())).translate(x, y, z);
    return new EdgesGeometry(box, outlineAngleIgnoreBigMesh);
  }
  const edges = new EdgesGeometry(geometry, outlineAngleIgnore);
  return vertices(edges) > MOST_OUTLINE_VERTICES
    ? new EdgesGeometry(geometry, 3 * outlineAngleIgnore)
    : edges;
}

/** Colours, opacity and outlines of the parts of one model. */
export function createLooks() {
  const { highlighting, selectedColor } = readLookColors();
  const faint = { transparent: true, opacity: 0.15 };
  const outlineMaterialBlack = new LineBasicMaterial({ ...faint, color: 'black', depthTest: false });
  const outlineMaterialWhite = new LineBasicMaterial({ ...faint, color: 'white', depthFunc: GreaterDepth });
  const outlines = new Map<Part, LineSegments>();

  function addOutline(part: Part): LineSegments {
    const known = outlines.get(part);
    if (known) return known;
    const outline = new LineSegments(edgesOf(part), outlineMaterialWhite);
    if (vertices(part.mesh.geometry) < cadViewerConfig.isBigMesh) {
      outlineMaterialBlack.opacity = outlineMaterialWhite.opacity =
        cadViewerConfig.outlineMaxOpacitySmallMesh;
    }
    Object.assign(outline, { name: 'outlineMesh', renderOrder: AFTER_THE_MODEL, visible: false });
    part.mesh.add(outline);
    outlines.set(part, outline);
    return outline;
  }

  function show(part: Part, { isHidden, isSelected, isHovered, opacity, hasOutline }: Look) {
    const { mesh, loaded, originalColor, maxOpacity } = part;
    const { material } = mesh;
    const [r, g, b] = isSelected ? selectedColor : originalColor;
    const [moreR, moreG, moreB] = isHovered ? highlighting : [0, 0, 0];
    material.color.setRGB(r + moreR, g + moreG, b + moreB, SRGBColorSpace);

    mesh.visible = !isHidden;
    material.opacity = opacity === undefined ? loaded.opacity : maxOpacity * opacity;
    material.visible = opacity !== 0;
    const transparent = loaded.transparent || (opacity ?? 1) !== 1;
    if (transparent !== material.transparent) Object.assign(material, { transparent, needsUpdate: true });

    const outline = hasOutline ? addOutline(part) : outlines.get(part);
    if (!outline) return;
    outline.visible = hasOutline;
    outline.material =
      isHovered && (isSelected || opacity === 0) ? outlineMaterialBlack : outlineMaterialWhite;
  }

  return { show, addOutline, isOutlined: (part: Part) => outlines.has(part) };
}
