import { symbol, symbolTriangle } from 'd3-shape';
import { useId, useMemo } from 'react';
import { TransformComponent, TransformWrapper, useControls } from 'react-zoom-pan-pinch';

import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../../app/useWidgets.ts';
import type { DependencyGraphNode } from './chain.ts';
import { layOut } from './layout.ts';
import { useNodeColour } from './useNodeColour.ts';
import { arrowPlace, wayThrough } from './way.ts';

const RADIUS = 20;
/** Below it the numbers of the courses would be too small to read. */
const MIN_SCALE = 0.55;
const arrow = symbol(symbolTriangle, 80)() ?? '';

/** A chain of courses in layers, to be looked at closely. */
export default function DependencyGraphView({ nodes }: { nodes: DependencyGraphNode[] }) {
  const drawing = useMemo(() => layOut(nodes), [nodes]);
  // Never higher than the dialog: on the drawing the wheel zooms.
  const height = `min(${drawing.height * MIN_SCALE}px, 100vh - 220px)`;
  return (
    <div className="dependency-graph" style={{ flexBasis: height }}>
      <TransformWrapper
        smooth={false}
        centerOnInit
        wheel={{ step: 0.2 }}
        panning={{ velocityDisabled: true }}
      >
        <ZoomButtons />
        <TransformComponent wrapperClass="dependency-graph-area" contentClass="dependency-graph-area">
          <Drawing {...drawing} />
        </TransformComponent>
      </TransformWrapper>
    </div>
  );
}

function ZoomButtons() {
  const t = useTexts();
  const { zoomIn, zoomOut, resetTransform } = useControls();
  const nameOf = (command: 'zoomIn' | 'zoomOut' | 'reset') =>
    t(`instructions.run.step.annyang.files.${command}`);
  return (
    <div className="dependency-graph-tools">
      <IconButton icon="zoom_in" label={nameOf('zoomIn')} onClick={() => zoomIn()} />
      <IconButton icon="zoom_out" label={nameOf('zoomOut')} onClick={() => zoomOut()} />
      <IconButton icon="zoom_out_map" label={nameOf('reset')} onClick={() => resetTransform()} />
    </div>
  );
}

function Drawing({ width, height, nodes, edges }: ReturnType<typeof layOut>) {
  const t = useTexts();
  const colourOf = useNodeColour();
  const id = useId();
  const ways = edges.map((edge) => ({
    ...edge,
    id: `${id}${encodeURIComponent(`${edge.source.id}--${edge.target.id}`)}`,
  }));

  return (
    <svg
      viewBox={`0 0 ${width} ${height}`}
      role="img"
      aria-label={t('training.editor.dependencyList.graph.title')}
    >
      <defs>
        {ways.map(({ id, source, target }) => (
          <linearGradient
            key={id}
            id={id}
            gradientUnits="userSpaceOnUse"
            x1={source.x}
            y1={source.y}
            x2={target.x}
            y2={target.y}
          >
            <stop offset="0%" stopColor={colourOf(source)} />
            <stop offset="100%" stopColor={colourOf(target)} />
          </linearGradient>
        ))}
      </defs>
      {ways.map(({ id, points }) => (
        <path
          key={id}
          d={wayThrough(points)}
          fill="none"
          strokeWidth={3}
          stroke={`url("#${CSS.escape(id)}")`}
        />
      ))}
      {nodes.map((node) => (
        <g key={node.id} transform={`translate(${node.x}, ${node.y})`}>
          <title>{node.legendLabel}</title>
          <circle
            r={RADIUS}
            fill={colourOf(node)}
            className={node.highlight ? 'is-highlighted' : undefined}
          />
          <text>{node.label}</text>
        </g>
      ))}
      {ways.map(({ id, target, points }) => (
        <path
          key={id}
          d={arrow}
          transform={arrowPlace(points)}
          fill={colourOf(target)}
          stroke="white"
          strokeWidth={1.5}
        />
      ))}
    </svg>
  );
}
