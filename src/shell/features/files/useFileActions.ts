import type { FileRecord } from '../../../protocol/files.ts';
import { isGone } from '../../../shared/requests/RequestError.ts';
import { getFileExtension } from '../../../shared/rules/uploadRules.ts';
import { uuid } from '../../../shared/uuid.ts';
import { fileAddress } from '../../../ui/files/mediaFile.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import type { Action } from '../../components/ActionMenu.tsx';
import { useIsViewerOpen } from '../../components/useIsViewerOpen.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createSplitFeature } from '../collaboration/splitView/splitService.ts';
import { shareInWhiteboard } from '../collaboration/viewers/shareFile.ts';
import {
  createPdfviewerService,
  createVideoSessionPlayerService,
} from '../collaboration/viewers/syncService.ts';
import { showDeleteDialog, showShareFileDialog } from './fileDialogs.ts';
import { offersFor, type Offer, type OfferPlace } from './offers.ts';
import type { DeleteResult, Removal } from './removals.ts';
import { kindOf } from './rules.ts';

const LOOKS: Record<Offer, { icon: string; text: string; inList?: string }> = {
  shareInSession: {
    icon: 'present_to_all',
    text: 'dialog.filemanager.button.shareInSession',
    inList: 'dialog.filemanager.label.share.inSession',
  },
  shareWithContacts: {
    icon: 'people',
    text: 'dialog.filemanager.button.shareWithContacts',
    inList: 'dialog.filemanager.label.share.withContacts',
  },
  shareWithApplication: {
    icon: 'apps',
    text: 'dialog.filemanager.button.shareWithApplication',
    inList: 'dialog.filemanager.label.share.withApplication',
  },
  editInWhiteBoard: { icon: 'draw', text: 'dialog.filemanager.button.openInWhiteboard' },
  download: { icon: 'download', text: 'general.button.download' },
  deleteFile: {
    icon: 'delete',
    text: 'dialog.filemanager.button.deleteFile',
    inList: 'general.button.delete',
  },
  removeFromShares: { icon: 'person_remove', text: 'dialog.filemanager.button.removeFromShares' },
  deleteCallReference: { icon: 'link_off', text: 'dialog.filemanager.button.deleteCallReference' },
};

interface Reactions {
  /** What is deleted in the file's place. */
  original?: FileRecord;
  beforeSession?(): void;
  onShared?(): void;
  /** Gets the result to come. */
  onRemoved(removal: Promise<DeleteResult>): void;
}

/** What a menu or a tool bar offers for a file. */
export function useFileActions(file: FileRecord, place: OfferPlace, reactions: Reactions) {
  const shell = useShell();
  const {
    auth,
    broadcasts,
    callControl,
    dialogs,
    fileService,
    logger,
    platform,
    sessionControl,
    storage,
    toast,
  } = shell;
  const t = useTexts();
  const { original = file, beforeSession, onShared, onRemoved } = reactions;
  const offers = offersFor(file, place, {
    userID: auth.getCurrentUser()._id,
    inCall: callControl.getCallID() !== '',
    isRestricted: useValue(sessionControl.live).isRestricted === true,
    isSplitViewOpen: useValue(useService(createSplitFeature).isOpen),
    isCadViewerOpen: useIsViewerOpen(),
    isMobileApp: platform.androidApp || platform.iOSApp,
    isDownloadSupported: fileService.isDownloadSupported(),
    isDownloading: useValue(fileService.isDownloading),
  });

  function download(share: boolean) {
    const name = file.filename || `${uuid()}.${getFileExtension(file) || file.contentType?.split('/')[1]}`;
    fileService.download(file._id, name, share).catch((error: unknown) => {
      logger.error(error);
      const text = isGone(error) ? 'dialog.filemanager.preview.error.gone' : 'general.label.error';
      toast.show({ text, type: 'error' });
    });
  }

  const remove = (type: Removal, meant = file) => showDeleteDialog(shell, { file: meant, type }, onRemoved);

  const effects: Record<Offer, () => unknown> = {
    shareInSession() {
      beforeSession?.();
      if (kindOf(file) === 'image') return shareInWhiteboard(shell, file._id);
      const viewer = kindOf(file) === 'pdf' ? createPdfviewerService : createVideoSessionPlayerService;
      shell.service(viewer).sync(file, callControl.getCallID());
    },
    shareWithContacts: () => showShareFileDialog(dialogs, file, onShared),
    shareWithApplication: () => download(true),
    editInWhiteBoard() {
      const address = fileAddress(storage.data.credentials.hostname, file._id);
      broadcasts.send('callControl:START:whiteboard:url', { address, multiple: true });
    },
    download: () => download(false),
    deleteFile: () => remove('ownFile', original),
    removeFromShares: () => remove('sharedFile'),
    deleteCallReference: () => remove('referencedInCallFile'),
  };

  const offered = (...names: Offer[]): Action[] =>
    names
      .filter((name) => offers[name])
      .map((name) => {
        const { icon, text, inList = text } = LOOKS[name];
        const isDisabled = offers[name] === 'disabled';
        return { icon, text: t(place === 'list' ? inList : text), isDisabled, run: effects[name] };
      });

  return {
    sharing: offered('shareInSession', 'shareWithContacts', 'shareWithApplication'),
    using: offered('editInWhiteBoard', 'download'),
    removing: offered('deleteFile', 'removeFromShares', 'deleteCallReference'),
  };
}
