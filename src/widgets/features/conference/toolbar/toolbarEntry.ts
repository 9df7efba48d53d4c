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
  /** Whether a switch with a `label` is on. */
  isOn?: boolean;
  /** The button stands out, for example because nobody should talk into a silent microphone. */
  isWarning?: boolean;
  /** The skill that the member needs. */
  skill?: SkillName;
  isDisabled?: boolean;
  inProgress?: boolean;
}

export interface ToolbarEntry {
  id: string;
  /** The name of the button. Without it, `text` names the button. */
  label?: TextKey;
  /** The name says what a press switches off, so the switch counts as pressed while it is off. */
  isNamedAfterOff?: boolean;
  /** A press on the button counts beside an open list, too, which takes any other press. */
  isLasting?: boolean;
  /**
   * On glasses the keys begin here. Any other button changes with one press what others hear or see, so only a step of
   * the keys leads there.
   */
  isFirst?: boolean;
  /** The button's present look; undefined while it isn't offered. */
  look(inputs: ControlInputs): Look | undefined;
  press(widgets: Widgets): unknown;
  /** The values beside the store on which the look depends. */
  follows?(widgets: Widgets): Pick<Readable<unknown>, 'watch'>[];
}
