import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import type { PdfCommands } from './pdfCommands.ts';
import type { PdfView } from './pdfPage/pdfPage.ts';

import './pdfViewer.css';

interface ButtonProps {
  commands: PdfCommands;
  command: Exclude<keyof PdfCommands, 'goToPage'>;
  icon: string;
}

function Button({ commands, command, icon }: ButtonProps) {
  const { t } = useKit();
  return (
    <button
      type="button"
      className={command}
      aria-label={t(`instructions.run.step.annyang.files.pdfviewer.${command}`)}
      onClick={commands[command]}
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
      <PdfScrollPad commands={commands} />
    </>
  );
}

/** Moves over a page that is larger than the screen of the glasses. */
export function PdfScrollPad({ commands }: Pick<PdfGlassesControlsProps, 'commands'>) {
  return (
    <div className="pdf-glasses-pad">
      <Button commands={commands} command="scrollUp" icon="keyboard_arrow_up" />
      <Button commands={commands} command="scrollDown" icon="keyboard_arrow_down" />
      <Button commands={commands} command="scrollLeft" icon="keyboard_arrow_left" />
      <Button commands={commands} command="scrollRight" icon="keyboard_arrow_right" />
    </div>
  );
}
