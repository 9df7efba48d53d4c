import type { ReactNode } from 'react';

import { Icon } from '../../src/ui/icons/Icon.tsx';
import { IconButton } from '../../src/ui/icons/IconButton.tsx';
import { StageButton } from '../../src/ui/StageButton.tsx';

function Row({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="stage-column">
      <h2>{title}</h2>
      <div className="stage-row">{children}</div>
    </section>
  );
}

/** The buttons of dialogs stand with the dialogs, the generic ones with the bars. */
export default function ButtonsSample() {
  return (
    <div className="stage-column">
      <Row title="On pages">
        <button type="button" className="button is-primary">
          Sign in
        </button>
        <button type="button" className="button">
          Back
        </button>
        <button type="button" className="button is-primary" aria-busy>
          Save
        </button>
        <button type="button" className="button" disabled>
          Send
        </button>
      </Row>
      <Row title="In bars and rows">
        <button type="button" className="bar-button is-primary">
          <Icon name="add" />
          Add
        </button>
        <button type="button" className="bar-button">
          End now
        </button>
        <button type="button" className="bar-button" aria-pressed>
          Select
        </button>
        <button type="button" className="bar-button" disabled>
          Join
        </button>
        <IconButton icon="delete" label="Delete" />
      </Row>
      <Row title="Over a camera's picture">
        <button type="button" className="stage-button">
          <Icon name="videocam" />
          Share the camera
        </button>
        <StageButton icon="mic_off" label="Microphone" className="is-warning" />
        <StageButton icon="check" label="Let in" className="accept" />
        <StageButton icon="call_end" label="Hang up" className="hang-up" isFinal />
      </Row>
    </div>
  );
}
