import { useEffect } from 'react';

import { StoredHtml } from '../../../ui/stored/StoredHtml.tsx';
import { useShell } from '../../core/useShell.ts';
import { TextArea } from './content/TextArea.tsx';
import { useServerText } from './content/useServerText.ts';

const NOTICES = 'assets/licenses/licenses_generated';

/** Lists the open-source work in the client, with its authors and terms. */
export function LicenseNotices() {
  const { linkService } = useShell();
  const notices = useServerText(async (signal) => {
    // Shipped with the client, so not from the configured server.
    const answer = await fetch(NOTICES, { signal });
    if (!answer.ok) throw new Error(`${NOTICES} answers ${answer.status}.`);
    return answer.text();
  });
  useEffect(() => linkService.start('#license-content-container'), [linkService]);
  return (
    <TextArea id="license-content-container" content={notices}>
      <StoredHtml html={notices.text} className="license-notices" />
    </TextArea>
  );
}
