import './loader.css';

type LoaderSize = 'small' | 'medium' | 'big';

/** A spinner in the page. It shows itself only when the wait is longer than a blink. */
export function Loader({ size, boundingBox }: { size: LoaderSize; boundingBox?: boolean }) {
  return (
    <div className={`resolve-loader-wrapper${boundingBox === true ? ` bounding-box-${size}` : ''}`}>
      <div className="resolve-loader">
        <div className={`spinner ${size}`} />
      </div>
    </div>
  );
}

/** A spinner that covers the whole view. */
export function FullscreenLoader() {
  return (
    <div className="resolve-loader-wrapper fullscreen-wrapper">
      <div className="resolve-loader fullscreen-loader">
        <div className="spinner big" />
      </div>
    </div>
  );
}
