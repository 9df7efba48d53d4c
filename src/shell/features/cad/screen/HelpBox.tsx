import { useState } from 'react';

import { useTexts } from '../../../core/texts/useTexts.ts';

export function HelpBox() {
  const t = useTexts();
  const [helptextclosed, setClosed] = useState(false);
  return (
    <div className="cad-help cad-surface">
      {!helptextclosed && (
        <ul>
          <li>{t('dialog.cadViewer.help.addText')}</li>
          <li>{t('dialog.cadViewer.help.moveText')}</li>
          <li>{t('dialog.cadViewer.help.selectMultiple')}</li>
        </ul>
      )}
      <button type="button" className="bar-button" onClick={() => setClosed(!helptextclosed)}>
        {t(helptextclosed ? 'dialog.cadViewer.help.openHelp' : 'dialog.cadViewer.help.closeHelp')}
      </button>
    </div>
  );
}
