import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';

interface UploadChoiceProps {
  name: string;
  onRetry(): void;
  onDrop(): void;
}

/** What can become of a file that got no answer. */
export function UploadChoice({ name, onRetry, onDrop }: UploadChoiceProps) {
  const { t } = useKit();
  return (
    <>
      <IconButton icon="refresh" label={`${t('general.button.tryAgain')}: ${name}`} onClick={onRetry} />
      <IconButton icon="close" label={`${t('general.button.delete')} ${name}`} onClick={onDrop} />
    </>
  );
}
