import type { CadModelFile } from '../../../../protocol/cadModels.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { Action } from '../../../components/ActionMenu.tsx';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { showDeleteDialog, showShareFileDialog } from '../../files/fileDialogs.ts';
import { isOwn } from '../../files/rules.ts';
import type { ModelList } from './modelList.ts';

const LinkModelDialog = lazyPart(() => import('./LinkModelDialog.tsx'));

/** What a card offers for its model: a menu, and its one way to be rid of it. */
export function useModelActions(
  file: CadModelFile,
  { reload, convert }: Pick<ModelList, 'reload' | 'convert'>,
) {
  const shell = useShell();
  const { auth, dialogs, feature } = shell;
  const t = useTexts();
  const own = isOwn(file, auth.getCurrentUser()._id);

  const removal: Action = {
    icon: 'delete',
    text: t(own ? 'general.button.delete' : 'dialog.filemanager.button.removeFromShares'),
    run: () =>
      showDeleteDialog(
        shell,
        { file, type: own ? 'ownModel' : 'sharedFile' },
        (removal) => void removal.then(reload),
        isTabletScreen(),
      ),
  };
  const sharing: Action = {
    icon: 'share',
    text: t('dialog.filemanager.button.shareWithContacts'),
    run: () => showShareFileDialog(dialogs, file, reload, isTabletScreen()),
  };
  const linking: Action = {
    icon: 'link',
    text: t('dialog.cadManager.models.button.link'),
    run: () =>
      dialogs
        .show(LinkModelDialog, { model: file }, { multiple: true, fullscreen: isTabletScreen() })
        .then(reload, reload),
  };
  const converting: Action = {
    icon: 'download',
    text: t('dialog.cadManager.models.button.convert'),
    run: () => convert(file._id),
  };

  const menu = () => [
    ...(own ? [sharing] : []),
    ...(own && feature.getFeature('PRODUCTS_CARE').isAccessable() ? [linking] : []),
    removal,
    ...(own && file.metadata.fileMulterPath ? [converting] : []),
  ];
  return { menu, removal };
}
