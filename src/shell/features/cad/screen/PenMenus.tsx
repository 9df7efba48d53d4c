import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { availableColors, availableWidths } from '../state/pen.ts';
import type { OpenViewer } from '../state/viewer.ts';
import { ToolButton } from './ToolButton.tsx';
import { ToolMenu } from './ToolMenu.tsx';

const COLOR_NAMES = ['black', 'blue', 'red', 'green', 'orange', 'yellow', 'purple', 'grey'];

export function PenMenus({ viewer }: { viewer: Pick<OpenViewer, 'pen'> }) {
  const t = useTexts();
  const pen = useValue(viewer.pen);
  const setColor = (selectedColor: string) => viewer.pen.set({ ...pen, selectedColor });
  const setWidth = (selectedWidth: number) => viewer.pen.set({ ...pen, selectedWidth });
  return (
    <>
      <ToolMenu
        icon="image:color_lens"
        label={t('dialog.cadViewer.tooltip.annotationColor')}
        className="cad-swatch"
        style={{ color: pen.selectedColor }}
      >
        {availableColors.map((color, place) => (
          <ToolButton
            key={color}
            icon="image:lens"
            label={t(`dialog.cadViewer.color.${COLOR_NAMES[place]}`)}
            className="cad-swatch"
            style={{ color }}
            aria-pressed={color === pen.selectedColor}
            onClick={() => setColor(color)}
          />
        ))}
      </ToolMenu>
      <ToolMenu icon="action:line_weight" label={t('dialog.cadViewer.tooltip.annotationSize')}>
        {Object.values(availableWidths).map(({ width, className }, place) => (
          <ToolButton
            key={className}
            icon="image:lens"
            label={`${t('dialog.whiteboard.ariaLabel.penSize')} ${place + 1}`}
            className={className}
            aria-pressed={width === pen.selectedWidth}
            onClick={() => setWidth(width)}
          />
        ))}
      </ToolMenu>
    </>
  );
}
