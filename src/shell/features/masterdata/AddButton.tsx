import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

interface AddButtonProps {
  disabled?: boolean;
  onClick(): void;
}

/** The button beside a list's title that adds a record. */
export function AddButton(props: AddButtonProps) {
  const t = useTexts();
  return (
    <button type="button" className="bar-button is-primary" {...props} vuzix-focus="true">
      <Icon name="content:add_circle_outline" />
      {t('general.button.add')}
    </button>
  );
}
