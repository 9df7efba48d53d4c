import { IconButton } from './icons/IconButton.tsx';
import { useKit } from './kit.ts';
import { inkOn } from './theme/inkOn.ts';

import './tags.css';

export interface Tag {
  text: string;
  /** `#1D5FA8`; white where it is none. */
  color: string;
}

interface TagsProps {
  tags: readonly Tag[];
  /** Gives each tag a cross. Gets its place in the list. */
  onRemove?(place: number): void;
}

const groundOf = (color: string) => (/^#[\da-f]{6}$/i.test(color) ? color : '#FFFFFF');

/** Words in small boxes of any colour. */
export function Tags({ tags, onRemove }: TagsProps) {
  const { t } = useKit();
  return (
    <span className={onRemove ? 'tags can-remove' : 'tags'}>
      {tags.map(({ text, color }, place) => (
        <span
          // oxlint-disable-next-line react/no-array-index-key -- two skills may have the same value
          key={`${place} ${text}`}
          className="tag"
          style={{ background: groundOf(color), color: inkOn(groundOf(color)) }}
        >
          <span>{text}</span>
          {onRemove && (
            <IconButton
              icon="close"
              iconSize={18}
              label={`${t('general.button.delete')}: ${text}`}
              onClick={() => onRemove(place)}
            />
          )}
        </span>
      ))}
    </span>
  );
}
