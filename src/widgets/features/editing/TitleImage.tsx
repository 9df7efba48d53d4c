import type { MediaFile } from '../../../protocol/files.ts';
import { AvatarDropzone } from '../../../ui/files/AvatarDropzone.tsx';
import { useKit } from '../../../ui/kit.ts';
import { useTexts } from '../../app/useWidgets.ts';

const TYPES = ['image/jpeg', 'image/png'];

interface TitleImageProps {
  avatar?: MediaFile;
  label: string;
  /** Says whose file it is. */
  additionalMetadata: object;
  /** Sets the image, or clears the one that is there. False when it has to stay. */
  onChange(file: MediaFile): Promise<boolean>;
}

export function TitleImage({ avatar, label, additionalMetadata, onChange }: TitleImageProps) {
  const t = useTexts();
  const { notify, server } = useKit();

  async function clear() {
    if (avatar && !(await onChange(avatar))) notify(t('general.label.error'), 'error');
  }

  return (
    <AvatarDropzone
      url={`${server}/api/files/`}
      additionalMetadata={additionalMetadata}
      wantedMimeTypes={TYPES}
      height={200}
      showsOriginal
      showsPercent
      backgroundSize="cover"
      inputLabel={label}
      avatar={avatar}
      onAdd={onChange}
      onRemove={clear}
    />
  );
}
