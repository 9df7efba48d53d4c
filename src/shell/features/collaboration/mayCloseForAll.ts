import { isAgreed } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';
import type { TextKey } from '../../core/texts/texts.ts';

/**
 * Asks whoever closes a tool that the other members of the call see, too. On glasses with keys nobody is asked: only a
 * step leads there to the button that closes it.
 */
export async function mayCloseForAll(
  { dialogs, platform, texts: { t } }: Pick<Shell, 'dialogs' | 'platform' | 'texts'>,
  text: TextKey,
  signal?: AbortSignal,
): Promise<boolean> {
  const question = {
    title: t('general.label.areYouSure'),
    text: t(text),
    ok: t('general.button.yes'),
    cancel: t('general.button.no'),
  };
  return (platform.vuzix && !platform.hmt1) || isAgreed(dialogs, question, { signal });
}
