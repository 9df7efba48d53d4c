import { prerequisitesOf } from '../../../../../shared/rules/trainings.ts';

export interface TraversalResult {
  /** The courses from the start on, each once. */
  visited: string[];
  /** A course that needs the start and is needed by it: together they stand in a circle. */
  cycleNode?: string;
}

/** Which course builds on which. The order in which courses were added is the order of every answer. */
export class DirectedGraph {
  /** Leads from a course to those that it needs. */
  readonly adjacencyList: Map<string, string[]>;

  constructor(adjacencyList: Iterable<[string, string[]]> = []) {
    this.adjacencyList = new Map(adjacencyList);
  }

  /** False when it's there already: then it stays as it was. */
  addNode(id: string, dependencies: string[]): boolean {
    if (this.adjacencyList.has(id)) return false;
    this.adjacencyList.set(id, dependencies);
    return true;
  }

  /** All that these courses need, in the end. */
  getAllDependencies(...ids: string[]): string[] {
    return [...prerequisitesOf(ids, (id) => this.adjacencyList.get(id))];
  }

  /** The courses that need this one directly. */
  getInverseDependencies(id: string): string[] {
    if (!this.adjacencyList.has(id)) return [];
    return [...this.adjacencyList].flatMap(([other, needed]) => (needed.includes(id) ? other : []));
  }

  /** Walks from a course to all that need it, and tells where that leads back to it. */
  findCycle(start: string): TraversalResult {
    const dependents = this.#invert();
    const visited = new Set([start]);
    let cycleNode: string | undefined;
    const enter = (id: string) => {
      for (const dependent of dependents.get(id) ?? []) {
        if (dependent === start) cycleNode ??= id;
        else if (!visited.has(dependent)) {
          visited.add(dependent);
          enter(dependent);
        }
      }
    };
    enter(start);
    return { visited: [...visited], cycleNode };
  }

  #invert(): Map<string, string[]> {
    const dependents = new Map<string, string[]>();
    for (const [id, needed] of this.adjacencyList) {
      for (const one of new Set(needed)) dependents.set(one, [...(dependents.get(one) ?? []), id]);
    }
    return dependents;
  }
}
