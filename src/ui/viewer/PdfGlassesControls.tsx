import { Icon } from '../icons/Icon.tsx';
import type { PdfCommands } from './pdfCommands.ts';
import type { PdfView } from './pdfPage/pdfPage.ts';

interface PdfGlassesControlsProps {
  view: PdfView;
  commands: PdfCommands;
  phrase(command: keyof PdfCommands): string;
}

/** What the two keys of the glasses can reach: they can't go into the frame. */
export function PdfGlassesControls({ view, commands, phrase }: PdfGlassesControlsProps) {
  const button = (command: Exclude<keyof PdfCommands, 'goToPage'>, icon: string) => (
    <button
      type="button"
      className={command}
      aria-label={phrase(command)}
      onClick={commands[command]}
      vuzix-focus="true"
    >
      <Icon name={icon} size={command.startsWith('scroll') ? 24 : 32} />
    </button>
  );
  return (
    <>
      <div className="pdf-glasses-bar">
        {button('previousPage', 'arrow_circle_up')}
        {button('nextPage', 'arrow_circle_down')}
        <span>
          {view.page} / {view.pageCount}
        </span>
        {button('zoomIn', 'zoom_in')}
        {button('zoomOut', 'zoom_out')}
        <span>{Math.round(view.scale * 100)}%</span>
      </div>
      <div className="pdf-glasses-pad">
        {button('scrollUp', 'keyboard_arrow_up')}
        {button('scrollDown', 'keyboard_arrow_down')}
        {button('scrollLeft', 'keyboard_arrow_left')}
        {button('scrollRight', 'keyboard_arrow_right')}
      </div>
    </>
  );
}
