import { use, useState } from 'react';

import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { LatePart } from '../../../../ui/notices/LateContent.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { hasLocalView } from '../local/rules.ts';
import { useGivingWay } from '../useGivingWay.ts';
import { isView, type View } from './rules.ts';
import { SidenavFilemanager } from './SidenavFilemanager.tsx';
import { StoredFiles } from './StoredFiles.tsx';

import '../../../../ui/dialogs/dialogFrame.css';
import './fileManager.css';

const LocalRecordings = lazyPart(() => import('../local/LocalRecordings.tsx'));

export default function FileManager({ locals, close, cancel }: DialogProps) {
  const { bookmarks, feature, platform } = useShell();
  const t = useTexts();
  const { openView } = fieldsOf(locals);
  const hasLocal = hasLocalView(feature.isEnabled('RECORDING_BROWSER') && 'indexedDB' in window, platform);
  const bookmark = useBookmark<{ view: View | 'local' }>('FILE_MANAGER', { view: 'photos' });
  const isWanted = isView(openView) || (openView === 'local' && hasLocal);
  // Choosing the view that is open begins it anew, too.
  const [{ view, visit }, setChoice] = useState({
    view: isWanted ? openView : bookmark.view.view,
    visit: 0,
  });
  const [isSidenavOpen, setSidenavOpen] = useState(false);
  const [isDropzoneVisible, setDropzoneVisible] = useState(false);
  useCallEnd(close);
  useGivingWay('FILE_MANAGER', () => isDropzoneVisible || close());

  function choose(next: View | 'local') {
    bookmarks.forget(`FILE_MANAGER ${next}`);
    bookmark.change({ view: next });
    setChoice({ view: next, visit: visit + 1 });
    setSidenavOpen(false);
  }

  return (
    <>
      <header className="dialog-bar file-manager-bar">
        <IconButton
          icon="navigation:menu"
          label={t('dialog.filemanager.sidenav.text.options')}
          aria-expanded={isSidenavOpen}
          onClick={() => setSidenavOpen(!isSidenavOpen)}
        />
        <h2 id={use(TitleId)} className="dialog-heading">
          {t('dialog.filemanager.heading')}
        </h2>
        <IconButton
          icon="navigation:close"
          label={t('dialog.filemanager.preview.ariaLabel.closeDialog')}
          onClick={() => cancel()}
          {...wayOut}
        />
      </header>
      {view === 'local' ? (
        <LatePart standIn={<ListNotice text={t('general.label.loading')} />}>
          <LocalRecordings key={visit} />
        </LatePart>
      ) : (
        <StoredFiles
          key={visit}
          view={view}
          isDropzoneVisible={isDropzoneVisible}
          showDropzone={setDropzoneVisible}
        />
      )}
      {isSidenavOpen && (
        <SidenavFilemanager
          view={view}
          hasLocal={hasLocal}
          onChoose={choose}
          onClose={() => setSidenavOpen(false)}
        />
      )}
    </>
  );
}
