import { useMemo } from 'react';

import type { MediaFile } from '../../../../../protocol/files.ts';
import type { InstructionStep } from '../../../../../protocol/instructions.ts';
import { textForSpeech } from '../../../../../shared/textForSpeech.ts';
import { localeOf } from '../../../../../shared/texts/texts.ts';
import { fileAddress } from '../../../../../ui/files/mediaFile.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { ReadableText } from '../../../../../ui/stored/ReadableText.tsx';
import { StoredHtml } from '../../../../../ui/stored/StoredHtml.tsx';
import { VideoViewer } from '../../../../../ui/viewer/VideoViewer.tsx';
import { useWidgets } from '../../../../app/useWidgets.ts';
import { embeddedFile } from '../../record.ts';
import { RunPicture } from '../RunPicture.tsx';
import { InlinePdfPageView } from './InlinePdfPageView.tsx';
import { SpeechOutputButtons } from './SpeechOutputButtons.tsx';
import { videoWidth } from './stepRules.ts';
// A step shows no words without it, and the line may be gone by the first one.
import '../../../../../ui/stored/sanitizeStoredHtml.ts';

interface StepTextProps {
  step: InstructionStep;
  locale: string;
  voiceControlActive: boolean;
}

/** What a step says, and the file that is embedded below it. */
export function StepText(props: StepTextProps) {
  const { step, voiceControlActive } = props;
  const { getWritten } = useWidgets().translationService;
  const { text: content, locale } = getWritten(step.content, props.locale);
  const words = useMemo(() => textForSpeech(content), [content]);
  const file = embeddedFile(step);
  // "Play" and "Pause" belong to the video then.
  const showsHints = voiceControlActive && file?.fileType !== 'video';
  if (!content && !file) return null;
  return (
    <div className="run-text">
      {content && (
        <>
          <SpeechOutputButtons text={words} locale={locale} voiceControlActive={showsHints} />
          <ReadableText lang={localeOf(locale)}>
            <StoredHtml html={content} />
          </ReadableText>
        </>
      )}
      {file && <InlineFile key={file.id} {...props} file={file} />}
    </div>
  );
}

function InlineFile({ step, file, voiceControlActive }: StepTextProps & { file: MediaFile }) {
  const src = fileAddress(useKit().server, file.id);
  switch (file.fileType) {
    case 'image':
      return <RunPicture file={file} maxHeight="30vh" voiceControlActive={voiceControlActive} />;
    case 'video':
      return (
        <div style={{ width: `${videoWidth(window.screen.width)}%`, marginInline: 'auto' }}>
          <VideoViewer src={src} autoPlay={false} inline />
        </div>
      );
    case 'application':
      return (
        <InlinePdfPageView
          src={src}
          name={file.name}
          range={step.inlineFilePageRange}
          voiceControlActive={voiceControlActive}
        />
      );
    default:
      return null;
  }
}
