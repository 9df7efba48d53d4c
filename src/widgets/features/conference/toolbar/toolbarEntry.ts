import type { ReactElement } from 'react';

import type { SkillName } from '../../../../protocol/conference.ts';
import type { Readable } from '../../../../shared/state.ts';
import type { TextKey } from '../../../app/translations.ts';
import type { Widgets } from '../../../app/widgets.ts';
import type { ControlInputs } from '../overlay/controlInputs.ts';

export interface Look {
  icon: string | ReactElement;
  /** Says what a press does. */
  text: TextKey;
  /** For a switch that has a `label`. */
  isOn?: boolean;
  /** Stands out: nobody should talk into a silent microphone. */
  isWarning?: boolean;
  /** What the member must be allowed to do. */
  skill?: SkillName;
  isDisabled?: boolean;
  inProgress?: boolean;
}

export interface ToolbarEntry {
  id: string;
  /** Its name; without one, its text names it. */
  label?: TextKey;
  /** The name tells what a press takes away: such a switch counts as pressed while it is off. */
  isNamedAfterOff?: boolean;
  /** In reach beside an open drawer, too. */
  isLasting?: boolean;
  /** How it looks now; nothing while it isn't offered. */
  look(inputs: ControlInputs): Look | undefined;
  press(widgets: Widgets): unknown;
  /** What its look depends on besides the store. */
  follows?(widgets: Widgets): Pick<Readable<unknown>, 'watch'>[];
}
