import { memo } from 'react';

import { Icon } from '../icons/Icon.tsx';

/** What shows of a file that is still on the device: its picture, or a sign of its kind. */
export const ChosenFile = memo(({ file }: { file: File }) => {
  if (!file.type.startsWith('image/')) {
    return <Icon name={file.type.startsWith('video/') ? 'movie' : 'description'} size={40} />;
  }
  const show = (picture: HTMLImageElement) => {
    const address = URL.createObjectURL(file);
    picture.src = address;
    return () => URL.revokeObjectURL(address);
  };
  return <img ref={show} alt="" />;
});
