import type { HookComponent } from '../../../protocol/webhooks.ts';
import {
  buildHookBody,
  buildHookHeader,
  buildHookPath,
  buildIntentUrl,
} from '../../../shared/rules/webhookRequest.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import type { EditedHook } from './rules.ts';

interface HookPreviewsProps {
  hook: EditedHook;
  component?: HookComponent;
}

/** The app link and the request as they come out with the example values. */
export function HookPreviews({ hook, component }: HookPreviewsProps) {
  const { host, storage, toast } = useShell();
  const t = useTexts();
  const link = buildIntentUrl(hook, storage.app.scheme);
  const body = buildHookBody(hook, component?.hookParameter);
  const headers = buildHookHeader(hook).map(([name, value]) => `${name}: ${value}\n`);

  function runIntent() {
    if (host.openOutside) return host.openOutside(link, '_system', '');
    try {
      window.open(link, '_blank', 'noopener');
    } catch {
      // Browsers take no address with a blank to fill in.
      toast.show({ text: 'dialog.eventapi.edit.text.preview.open', type: 'warn', delay: 6000 });
    }
  }
  return (
    <>
      <section>
        <h3>{t('dialog.eventapi.edit.text.preview.intent')}</h3>
        <code>{link}</code>
        <button type="button" className="bar-button" onClick={runIntent}>
          Run
        </button>
      </section>
      <section>
        <h3>{t('dialog.eventapi.edit.text.preview.hook')}</h3>
        <code>
          <strong>{hook.method}</strong> {hook.url}
          {buildHookPath(hook, component?.hookParameter)}
          {'\n'}
          <strong>Request Header</strong>: {'\n'}
          {headers}
          {body !== undefined && (
            <>
              <strong>Request Body</strong>: {'\n'}
              {body}
            </>
          )}
        </code>
      </section>
    </>
  );
}
