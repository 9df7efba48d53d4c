import type { LocalizedText } from '../../../../../protocol/instructions.ts';
import type { Course } from '../../../../../protocol/training.ts';
import { DirectedGraph } from './DirectedGraph.ts';

/** Stands in the chain for a course that is not stored yet. */
export const NEW_COURSE = 'this';

type Linked = Pick<Course, '_id' | 'dependencies'>;
type Titled = Linked & Pick<Course, 'title'>;

/** A course as its editor holds it, which may differ from the stored one. */
interface Edited {
  id: string;
  dependencies: string[];
}

/** Which course needs which. For the edited one its own list counts, whatever is stored. */
function graphOf({ id, dependencies }: Edited, courses: Linked[]): DirectedGraph {
  const graph = new DirectedGraph([[id, dependencies]]);
  for (const course of courses) graph.addNode(course._id, course.dependencies ?? []);
  return graph;
}

/** The courses that need the edited one directly. */
export function dependentsOf<One extends Linked>(edited: Edited, courses: One[]): One[] {
  const ids = graphOf(edited, courses).getInverseDependencies(edited.id);
  return courses.filter(({ _id }) => _id !== edited.id && ids.includes(_id));
}

/** The courses that the edited one may be made to need. What it needs already can always be taken away. */
export function offeredTo<One extends Linked>(edited: Edited, courses: One[]): One[] {
  const dependents = dependentsOf(edited, courses);
  return courses.filter(
    (course) =>
      edited.dependencies.includes(course._id) || (course._id !== edited.id && !dependents.includes(course)),
  );
}

/** The course that would close a circle, if one would. */
export const circleThrough = (edited: Edited, courses: Linked[]): string | undefined =>
  graphOf(edited, courses).findCycle(edited.id).cycleNode;

export interface DependencyGraphNode {
  id: string;
  /** Its number in the drawing. */
  label: string;
  legendLabel: string;
  parentIds: string[];
  /** The course that is being edited. */
  highlight: boolean;
}

/** All that need the edited course, with all that they and it need, in the order of `courses`. */
export function chainOf(
  edited: Edited & { title: LocalizedText },
  courses: Titled[],
  getTranslation: (text: LocalizedText) => string,
): DependencyGraphNode[] {
  const graph = graphOf(edited, courses);
  const { visited } = graph.findCycle(edited.id);
  const chain = new Set([...visited, ...graph.getAllDependencies(...visited)]);

  const current = { _id: edited.id, title: edited.title, dependencies: edited.dependencies };
  const listed = courses
    .filter(({ _id }) => chain.has(_id))
    .map((course) => (course._id === edited.id ? current : course));
  return (listed.includes(current) ? listed : [...listed, current]).map((course, index) => ({
    id: course._id,
    label: String(index + 1),
    legendLabel: getTranslation(course.title),
    parentIds: course.dependencies ?? [],
    highlight: course === current,
  }));
}
