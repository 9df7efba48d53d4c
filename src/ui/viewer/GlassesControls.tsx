import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import type { PdfCommands, ScrollCommands } from './pdfCommands.ts';
import type { PdfView } from './pdfPage/pdfPage.ts';

import './pdfViewer.css';

interface ButtonProps<Command extends string> {
  commands: Record<Command, () => void>;
  command: Command;
  icon: string;
  autoFocus?: boolean;
}

function Button<Command extends Exclude<keyof PdfCommands, 'goToPage'>>(props: ButtonProps<Command>) {
  const { commands, command, icon, autoFocus } = props;
  const { t } = useKit();
  return (
    <button
      type="button"
      className={command}
      aria-label={t(`instructions.run.step.annyang.files.pdfviewer.${command}`)}
      onClick={commands[command]}
      autoFocus={autoFocus}
      vuzix-focus="true"
    >
      <Icon name={icon} size={command.startsWith('scroll') ? 24 : 32} />
    </button>
  );
}

interface PdfGlassesControlsProps {
  view: PdfView;
  commands: PdfCommands;
}

/** What the two keys of the glasses can reach: they can't go into the frame. */
export function PdfGlassesControls({ view, commands }: PdfGlassesControlsProps) {
  return (
    <>
      <div className="pdf-glasses-bar">
        <Button commands={commands} command="previousPage" icon="arrow_circle_up" />
        <Button commands={commands} command="nextPage" icon="arrow_circle_down" />
        <span>
          {view.page} / {view.pageCount}
        </span>
        <Button commands={commands} command="zoomIn" icon="zoom_in" />
        <Button commands={commands} command="zoomOut" icon="zoom_out" />
        <span>{Math.round(view.scale * 100)}%</span>
      </div>
      <ScrollPad commands={commands} />
    </>
  );
}

interface ScrollPadProps {
  commands: ScrollCommands;
  /** Focus starts here: readers scroll first. */
  autoFocus?: boolean;
}

/** Moves over a page or a picture that is larger than the screen of the glasses. */
export function ScrollPad({ commands, autoFocus }: ScrollPadProps) {
  return (
    <div className="glasses-pad">
      <Button commands={commands} command="scrollUp" icon="keyboard_arrow_up" />
      <Button commands={commands} command="scrollDown" icon="keyboard_arrow_down" autoFocus={autoFocus} />
      <Button commands={commands} command="scrollLeft" icon="keyboard_arrow_left" />
      <Button commands={commands} command="scrollRight" icon="keyboard_arrow_right" />
    </div>
  );
}
