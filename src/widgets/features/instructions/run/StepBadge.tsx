import './stepBadge.css';

/** The number of a step. */
export function StepBadge({ index }: { index: number }) {
  return <span className="run-badge">{index + 1}</span>;
}
