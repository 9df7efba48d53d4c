import type { MicrophoneButton } from '../../../../protocol/conference.ts';
import { holdsSkill } from '../../../../shared/rules/permissions.ts';
import type { TextTable } from '../../../app/translations.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { isArUnderWay } from '../ar/rules.ts';
import { createShownMicrophone } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { controlInputs, type ControlInputs } from '../overlay/controlInputs.ts';
import { microphoneEntry } from './deviceEntries.ts';
import { createPresses } from './presses.ts';

function microphoneButton(inputs: ControlInputs, t: TextTable): MicrophoneButton | undefined {
  const look = microphoneEntry.look(inputs);
  if (!look?.skill || !holdsSkill(look.skill, inputs.currentParticipant)) return undefined;
  return {
    icon: String(look.icon),
    label: t(microphoneEntry.label ?? look.text),
    title: t(look.text),
    isPressed: !look.isOn,
    isWarning: look.isWarning,
    isDisabled: look.isDisabled || isArUnderWay(inputs.state),
    isHeld: inputs.service(createPresses).held.get().includes(microphoneEntry.id),
    isBusy: look.inProgress,
  };
}

/** The dialogs and the shell's tools that cover the toolbar show its microphone, and press it. */
export function lendMicrophone(widgets: Widgets, signal: AbortSignal): void {
  const { service, shellBridge, translationService, widgetsStore } = widgets;
  const { held, press } = service(createPresses);
  const shown = service(createShownMicrophone);
  const show = () =>
    shown.set(microphoneButton(controlInputs(widgets, widgetsStore.getState()), translationService.get()));
  show();
  const { mediaStreams } = service(createConference);
  const ends = [widgetsStore.subscribe(show), mediaStreams.watch(show), held.watch(show)];
  signal.addEventListener('abort', () => {
    ends.forEach((end) => end());
    shown.set(undefined);
  });
  shellBridge.on('conference:toggle-microphone', () => press(microphoneEntry), { signal });
}
