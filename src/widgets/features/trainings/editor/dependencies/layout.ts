import { Graph, layout, type EdgeLabel, type GraphLabel, type NodeLabel } from '@dagrejs/dagre';

import type { DependencyGraphNode } from './chain.ts';

export interface Point {
  x: number;
  y: number;
}

interface PlacedNode extends DependencyGraphNode, Point {}

interface PlacedEdge {
  source: PlacedNode;
  target: PlacedNode;
  /** The line's points, from centre to centre. */
  points: Point[];
}

const NODE = { width: 72, height: 60 };
const BEND = { width: 5 };

/** Puts every course in a layer below all that it needs. A course that is not among `nodes` is left out. */
export function layOut(nodes: DependencyGraphNode[]) {
  const graph = new Graph<GraphLabel, NodeLabel, EdgeLabel>();
  graph.setGraph({ rankdir: 'TB', nodesep: 0, edgesep: 0, ranksep: 0 });
  const ids = new Set(nodes.map(({ id }) => id));
  for (const { id } of nodes) graph.setNode(id, { ...NODE });
  for (const { id, parentIds } of nodes) {
    for (const parent of parentIds) {
      if (ids.has(parent) && parent !== id) graph.setEdge(parent, id, { ...BEND });
    }
  }
  layout(graph);

  const placed = new Map(
    nodes.map((node): [string, PlacedNode] => {
      const { x = 0, y = 0 } = graph.node(node.id);
      return [node.id, { ...node, x, y }];
    }),
  );
  const edges = graph.edges().map(({ v, w }): PlacedEdge => {
    const [source, target] = [placed.get(v)!, placed.get(w)!];
    // The first and the last lie on the courses' edges, every other one between two layers.
    const bends = (graph.edge(v, w).points ?? []).slice(1, -1).filter((_, index) => index % 2 === 1);
    return { source, target, points: [source, ...bends, target] };
  });
  const { width = 0, height = 0 } = graph.graph();
  return { width, height, nodes: [...placed.values()], edges };
}
