import { useKit } from '../kit.ts';
import { VoiceCommandChips, type Tooltip } from '../voice/VoiceCommandChips.tsx';
import { SCROLLING, SPOKEN, type PdfCommands } from './pdfCommands.ts';

const NOT_ON_GLASSES = ['goToPage', 'resetZoom'];

/** The words that turn a document's pages, zoom and scroll. */
export function PdfCommandChips({ commands }: { commands: PdfCommands }) {
  const { t, isVuzix, isHmt1 } = useKit();
  const tooltips = [...SPOKEN, ...SCROLLING]
    .filter((command) => !(isVuzix || isHmt1) || !NOT_ON_GLASSES.includes(command))
    .map((command): Tooltip => {
      const phrase = t(`instructions.run.step.annyang.files.pdfviewer.${command}`);
      return command === 'goToPage' ? [`${phrase} [...]`] : [phrase, commands[command]];
    });
  return <VoiceCommandChips tooltips={tooltips} />;
}
