import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { MultiSelectList } from '../../../../../ui/inputs/MultiSelectList.tsx';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import type { MediaItem } from '../../../../../ui/viewer/mediaItem.ts';
import { useTexts } from '../../../../app/useWidgets.ts';
import { SectionDialog } from './SectionDialog.tsx';
import type { Assignment } from './useAssignments.tsx';

interface AssignmentProps {
  assignment: Assignment;
  showPicture(file: MediaItem): void;
}

/** A card for each instruction, or each 3D model, of a section. */
export function AssignedItems({ assignment, showPicture }: AssignmentProps) {
  const { kind, icon, heading, count, assigned } = assignment;
  const t = useTexts();
  if (count === 0) return null;
  return (
    <div>
      <h4>{`${heading} (${count})`}</h4>
      <ul className="product-section-items">
        {assigned.map(({ id, title, owner, date, text, picture, remove }) => (
          <li key={id} className={`product-section-item product-section-${kind}`}>
            {picture ? (
              <button
                type="button"
                className="product-section-item-picture"
                onClick={() => showPicture(picture.file)}
                vuzix-focus="true"
              >
                <img src={picture.src} alt={title} />
              </button>
            ) : (
              <span className="product-section-item-picture">{icon}</span>
            )}
            <div>
              <div className="product-section-instruction-title">{title}</div>
              <small>{date}</small>
              <small>{owner}</small>
            </div>
            <IconButton
              icon="clear"
              className="color-error"
              label={`${t('general.button.delete')} ${title}`}
              onClick={remove}
            />
            {text && <p className="product-section-instruction-description">{text}</p>}
          </li>
        ))}
      </ul>
    </div>
  );
}

export function AssignmentDialog(props: AssignmentProps & { sectionTitle: string; close(): void }) {
  const { assignment, showPicture, sectionTitle, close } = props;
  const { icon, heading, offered, pending, isLoading, hasFailed, request, apply, discard } = assignment;
  const t = useTexts();
  const rows = offered.map(({ id, title, owner, date, picture, toggle }) => ({
    id,
    title,
    subtitle: [owner, date].filter(Boolean).join(', '),
    avatar: picture && { alt: title, src: picture.src, onClick: () => showPicture(picture.file) },
    icon,
    content: { toggle },
  }));

  return (
    <SectionDialog
      title={`${heading}: ${sectionTitle}`}
      className="product-section-picker"
      applyText={t('products.productEditor.sections.dialog.assign')}
      draft={pending.toSorted()}
      {...{ apply, discard, close }}
    >
      {isLoading ? (
        <ListNotice text="" />
      ) : hasFailed ? (
        <ListNotice icon="cloud_off" text={t('general.label.error')} onRetry={() => request()} />
      ) : (
        <MultiSelectList
          content={rows}
          selected={pending}
          hideBorder
          minHeight={false}
          onChange={({ toggle }) => toggle()}
        />
      )}
    </SectionDialog>
  );
}
