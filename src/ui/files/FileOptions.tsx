import Slider from '@mui/material/Slider';

import type { MediaFile } from '../../protocol/files.ts';
import { DialogFrame } from '../dialogs/DialogFrame.tsx';
import { DialogWindow } from '../dialogs/DialogWindow.tsx';
import { useWindowSize } from '../hooks/useWindowSize.ts';
import { Checkbox } from '../inputs/Checkbox.tsx';
import { useKit } from '../kit.ts';
import type { FileChanges } from './MediaFileList.tsx';

import './fileOptions.css';

interface FileOptionsProps {
  file: MediaFile;
  /** The step shows this file. */
  isInline: boolean;
  label: string;
  /** The pages that it shows. */
  range?: number[];
  rangeText: string;
  /** 0 until it's known. */
  pageCount: number;
  onChange(changes: FileChanges): void;
  onClose(): void;
}

/** Lets an editor choose the file that a step shows, and of a document its pages. */
export default function FileOptions(props: FileOptionsProps) {
  const { file, isInline, label, range, rangeText, pageCount, onChange, onClose } = props;
  const { t } = useKit();
  const { width } = useWindowSize();
  const isDocument = file.fileType === 'application';

  return (
    <DialogWindow fullScreen={width < 401} onClose={onClose}>
      <DialogFrame title={`${t('reusable.medialist.popup.title')}: ${file.name}`} onClose={onClose}>
        <p className="file-options-hint">{t('reusable.medialist.popup.content')}</p>
        <div className="file-options-choice">
          <label>
            <Checkbox
              label={label}
              checked={isInline}
              onChange={({ target }) => onChange({ inlineFile: target.checked })}
            />
            {label}
          </label>
          {isDocument && (
            <div className="file-options-pages">
              <PageRange
                range={isInline && pageCount > 0 ? range : undefined}
                pageCount={pageCount}
                onChange={(inlineFilePageRange) => onChange({ inlineFilePageRange })}
              />
              {rangeText}
            </div>
          )}
        </div>
      </DialogFrame>
    </DialogWindow>
  );
}

interface PageRangeProps {
  /** Missing while there is nothing to choose. */
  range?: number[];
  pageCount: number;
  onChange(range: [number, number]): void;
}

function PageRange({ range, pageCount, onChange }: PageRangeProps) {
  const { t, isVuzix } = useKit();
  return (
    <Slider
      value={range ?? [1, 10]}
      min={1}
      max={range ? pageCount : 10}
      disabled={!range}
      // A pointer could not part two thumbs on one page. The keys of glasses hold one thumb, and must not lose it.
      disableSwap={isVuzix}
      slotProps={{ input: { 'vuzix-focus': 'true' } }}
      valueLabelDisplay={range ? 'on' : 'off'}
      getAriaLabel={() => t('reusable.medialist.pageInterval')}
      onChange={(_event, value) => onChange(value as [number, number])}
    />
  );
}
