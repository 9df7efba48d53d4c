import type { FileRecord } from '../../../../protocol/files.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { useKit } from '../../../../ui/kit.ts';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useWidgets } from '../../../app/useWidgets.ts';
import { FieldConflicts, type Contested } from '../../editing/FieldConflicts.tsx';

const LABEL = 'scheduling.editor.label';

const NAMES = {
  title: `${LABEL}.title`,
  shortDescription: `${LABEL}.shortDescription`,
  longDescription: `${LABEL}.longDescription`,
  location: `${LABEL}.location`,
  startDate: `${LABEL}.startDate`,
  endDate: `${LABEL}.endDate`,
  createThreshold: `${LABEL}.sessionEntryStart`,
  waitingArea: `${LABEL}.waitingArea`,
  trainingCall: `${LABEL}.trainingCall`,
  joinPreviewImage: 'reusable.editor.image',
} as const;

const drawHtml = (html: string) => <StoredHtml html={html} />;

export function CallConflicts(contested: Contested) {
  const { server } = useKit();
  const language = useWidgets().translationService.getLanguage();
  const drawDate = (date: Date) => date.toLocaleString(language, { dateStyle: 'medium', timeStyle: 'short' });
  const drawPicture = ({ _id }: FileRecord) => <img src={fileAddress(server, _id)} alt="" />;
  return (
    <FieldConflicts
      {...contested}
      names={NAMES}
      titleOf={String}
      drawings={{
        longDescription: drawHtml,
        startDate: drawDate,
        endDate: drawDate,
        createThreshold: String,
        joinPreviewImage: drawPicture,
      }}
    />
  );
}
