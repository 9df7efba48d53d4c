import type { FileRecord } from '../../../../protocol/files.ts';
import { isOwn, newestFirst } from '../rules.ts';

export const VIEWS = {
  photos: {
    icon: 'photo_library',
    name: 'dialog.filemanager.label.photos',
    entry: 'dialog.filemanager.sidenav.text.photos',
  },
  videos: {
    icon: 'video_library',
    name: 'dialog.filemanager.label.videos',
    entry: 'dialog.filemanager.sidenav.text.videos',
  },
  documents: {
    icon: 'description',
    name: 'dialog.filemanager.label.documents',
    entry: 'dialog.filemanager.sidenav.text.documents',
  },
} as const;

export type View = keyof typeof VIEWS;

export const isView = (name: unknown): name is View => typeof name === 'string' && Object.hasOwn(VIEWS, name);

interface Facts {
  own: boolean;
  isOfCall: boolean;
  isShared: boolean;
}

export const FILTERS = [
  { name: 'all', text: 'dialog.filemanager.option.showAll', keeps: () => true },
  { name: 'call', text: 'dialog.filemanager.option.showCallMedia', keeps: ({ isOfCall }: Facts) => isOfCall },
  {
    name: 'own',
    text: 'dialog.filemanager.option.showOwn',
    keeps: ({ own, isOfCall }: Facts) => own && !isOfCall,
  },
  {
    name: 'sharedForMe',
    text: 'dialog.filemanager.option.sharedForMe',
    keeps: ({ own, isOfCall }: Facts) => !own && !isOfCall,
  },
  {
    name: 'sharedByMe',
    text: 'dialog.filemanager.option.showSharedByMe',
    keeps: ({ own, isOfCall, isShared }: Facts) => own && !isOfCall && isShared,
  },
] as const;

export type Filter = (typeof FILTERS)[number]['name'];

export function filterFiles(files: readonly FileRecord[], filter: Filter, userID: string | undefined) {
  const { keeps } = FILTERS.find(({ name }) => name === filter) ?? FILTERS[0];
  return files.filter((file) =>
    keeps({
      own: isOwn(file, userID),
      isOfCall: Boolean(file.metadata?.callID),
      isShared: Boolean(file.metadata?.sharedWith?.length),
    }),
  );
}

/** The server lists the oldest first, so pages are taken from the end. */
export const displayed = <Entry extends FileRecord>(files: readonly Entry[], amount: number) =>
  newestFirst(files.slice(-amount));

/** Type, icon and description. The first type that the end of a name holds is the file's. */
const DOCUMENT_TYPES = [
  ['ppt', 'icon_ppt.png', 'Powerpoint document'],
  ['doc', 'icon_word.png', 'Word document'],
  ['xls', 'icon_excel.png', 'Excel document'],
  ['pdf', 'icon_pdf.png', 'PDF document'],
  ['xml', 'icon_xml.png', 'XML document'],
  ['png', 'icon_png.png', 'PNG image'],
  ['jpg', 'icon_jpg.png', 'JPG image'],
  ['gif', 'icon_gif.png', 'GIF image'],
  ['zip', 'icon_zip.png', 'ZIP archive'],
  ['vsd', 'icon_visio.png', 'Visio document'],
  ['mp3', 'icon_audio.png', 'MP3 Audio File'],
  ['aac', 'icon_audio.png', 'AAC Audio File'],
  ['wav', 'icon_audio.png', 'WAV Audio File'],
  ['mov', 'icon_video.png', 'MOV Video File'],
  ['mp4', 'icon_video.png', 'MP4 Video File'],
  ['m4v', 'icon_video.png', 'M4V Video File'],
] as const;

const UNKNOWN_TYPE = ['unknown', 'icon_default.png', 'Unknown file type'] as const;

export function classify({ filename }: Partial<Pick<FileRecord, 'filename'>>) {
  const ending = filename?.slice(-4).toLowerCase() ?? '';
  const [type, icon, description] = DOCUMENT_TYPES.find(([known]) => ending.includes(known)) ?? UNKNOWN_TYPE;
  return { type, icon, description };
}
