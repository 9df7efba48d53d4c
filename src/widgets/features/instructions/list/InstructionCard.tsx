import { memo, useEffect } from 'react';

import { besideName } from '../../../../shared/dates.ts';
import { ResponsiveCard } from '../../../../ui/cards/ResponsiveCard.tsx';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { useKit } from '../../../../ui/kit.ts';
import { assetPaths } from '../../../app/addresses/assetPaths.ts';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { CardActionMenu, CardActionRow } from '../../listing/CardActions.tsx';
import { shorten } from '../shorten.ts';
import { actionsOf, type CardAction, type Summary, type Viewer } from './listRules.ts';

import './cards.css';

const ACTIONS: Record<CardAction, { icon: string; label: TextKey; words?: TextKey }> = {
  reference: {
    icon: 'link',
    label: 'instructions.main.button.reference',
    words: 'general.button.assignproduct',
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
  const actions = actionsOf(isMine, viewer).map((name) => {
    const { icon, label, words } = ACTIONS[name];
    return { name, icon, label: t(label), words: words && t(words) };
  });
  const Actions = viewer.isNarrow ? CardActionMenu : CardActionRow;
  return (
    <ResponsiveCard
      title={title}
      subheader={`${creator}, ${besideName((viewer.isNarrow ? dateToStringShort : dateToString)(date))}`}
      image={imageId ? fileAddress(server, imageId) : assetPaths.images.custom.thumbnail}
      content={description}
      headerAction={
        actions.length > 0 && (
          <Actions
            label={t('products.catalog.tools', { '{0}': title })}
            actions={actions}
            onChoose={(action) => onAction(action, instruction)}
          />
        )
      }
      startAction={
        <button
          type="button"
          className="button"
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

/** The card on smart glasses. People start the instruction by saying its number. */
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
