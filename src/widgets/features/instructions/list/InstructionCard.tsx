import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { memo, useEffect, useState, type CSSProperties } from 'react';

import { ResponsiveCard } from '../../../../ui/cards/ResponsiveCard.tsx';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { Icon } from '../../../../ui/Icon.tsx';
import { IconButton } from '../../../../ui/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { assetPaths } from '../../../app/assetPaths.ts';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { shorten } from '../shorten.ts';
import { actionsOf, type CardAction, type Summary, type Viewer } from './listRules.ts';

import './cards.css';

const ACTIONS: Record<CardAction, { icon: string; label: TextKey; inMenu?: TextKey }> = {
  reference: {
    icon: 'link',
    label: 'instructions.main.button.reference',
    inMenu: 'general.button.assignproduct',
  },
  export: { icon: 'download', label: 'instructions.main.button.export' },
  edit: { icon: 'edit', label: 'general.button.edit' },
  delete: { icon: 'delete', label: 'general.button.delete' },
};

export type OnCardAction = (action: CardAction | 'start', instruction: Summary) => void;

interface InstructionCardProps {
  instruction: Summary;
  viewer: Viewer;
  /** Its edit lock or its archive is on the way. */
  isBusy: boolean;
  onAction: OnCardAction;
}

export const InstructionCard = memo(function InstructionCard(props: InstructionCardProps) {
  const { instruction, viewer, isBusy, onAction } = props;
  const { title, description, creator, date, imageId, isMine } = instruction;
  const t = useTexts();
  const { server } = useKit();
  const { dateToString, dateToStringShort } = useWidgets().translationService;
  const actions = actionsOf(isMine, viewer);
  const Actions = viewer.isNarrow ? ActionMenu : ActionRow;
  return (
    <ResponsiveCard
      title={title}
      subheader={`${creator}, ${(viewer.isNarrow ? dateToStringShort : dateToString)(date)}`}
      image={imageId ? fileAddress(server, imageId) : assetPaths.images.custom.thumbnail}
      content={description}
      headerAction={
        actions.length > 0 && (
          <Actions actions={actions} onChoose={(action) => onAction(action, instruction)} />
        )
      }
      startAction={
        <button
          type="button"
          className="button instruction-start"
          title={title}
          aria-busy={isBusy}
          onClick={() => onAction('start', instruction)}
        >
          {t('instructions.main.button.start')}
        </button>
      }
    />
  );
});

interface ActionsProps {
  actions: CardAction[];
  onChoose(action: CardAction): void;
}

function ActionRow({ actions, onChoose }: ActionsProps) {
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <IconButton
        icon={isOpen ? 'close' : 'more_vert'}
        label={t('general.button.edit')}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      <div className="instruction-actions" inert={!isOpen} aria-hidden={!isOpen}>
        {actions.map((action) => (
          <IconButton
            key={action}
            icon={ACTIONS[action].icon}
            label={t(ACTIONS[action].label)}
            style={{ '--place': Object.keys(ACTIONS).indexOf(action) } as CSSProperties}
            onClick={() => onChoose(action)}
          />
        ))}
      </div>
    </>
  );
}

function ActionMenu({ actions, onChoose }: ActionsProps) {
  const t = useTexts();
  const [button, setButton] = useState<HTMLElement | null>(null);
  return (
    <>
      <IconButton
        icon="more_vert"
        label={t('reusable.additional-options')}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={(event) => setButton(event.currentTarget)}
      />
      <Menu id="menu-instruction" open={button !== null} anchorEl={button} onClose={() => setButton(null)}>
        {actions.map((action) => {
          const { icon, label, inMenu = label } = ACTIONS[action];
          const choose = () => {
            setButton(null);
            onChoose(action);
          };
          return (
            <MenuItem key={action} sx={{ '&&': { gap: 1.5, minHeight: 48 } }} onClick={choose}>
              <Icon name={icon} />
              {t(inMenu)}
            </MenuItem>
          );
        })}
      </Menu>
    </>
  );
}

/** Its number is what is said to start it. */
export function GlassesInstructionCard(props: { instruction: Summary; position: number; onStart(): void }) {
  const { instruction, position, onStart } = props;
  const start = useTexts()('instructions.main.button.start');
  const { isHmt1, updateKeyFocus } = useKit();
  const { dateToString } = useWidgets().translationService;
  useEffect(updateKeyFocus, [updateKeyFocus]);
  return (
    <article className="instruction-on-glasses" style={{ width: isHmt1 ? 794 : 594 }}>
      <img src={assetPaths.images.custom.cardAvatar} alt="" />
      <p>
        {shorten(instruction.title, 30)}
        <small>{dateToString(instruction.date)}</small>
      </p>
      <button
        type="button"
        className="button"
        aria-label={`${start} ${position}`}
        // The last to take the focus would scroll the list to its end.
        autoFocus={isHmt1 && position === 1}
        onClick={onStart}
        vuzix-focus="true"
      >
        {start + position}
      </button>
    </article>
  );
}
