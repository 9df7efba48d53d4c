import { Icon } from '../../ui/icons/Icon.tsx';

import './ringAnimation.css';

const waves = [0, 1, 2, 3, 4];

/** The other side of a call that rings. */
export function RingAnimation({ play }: { play: boolean }) {
  return (
    <span className="ring-animation">
      {play && waves.map((wave) => <span key={wave} className="ring-animation-wave" />)}
      <Icon name="social:person" size={48} />
    </span>
  );
}
