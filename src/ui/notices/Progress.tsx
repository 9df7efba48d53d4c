import './progress.css';

/** How far something has come. */
export function Progress({ label, percent }: { label: string; percent: number }) {
  return <progress className="progress-bar" aria-label={label} max={100} value={percent} />;
}
