import type { FileRecord } from '../../../protocol/files.ts';
import { isOwn, kindOf } from './rules.ts';

/** The menu of a list's entry, the preview, or the preview of a call's file. */
export type OfferPlace = 'list' | 'preview' | 'call';

export interface Situation {
  userID: string | undefined;
  inCall: boolean;
  /** The person's role in the call is a restricted one: they open nothing for the others. */
  isRestricted: boolean;
  isSplitViewOpen: boolean;
  isCadViewerOpen: boolean;
  isMobileApp: boolean;
  isDownloadSupported: boolean;
  isDownloading: boolean;
}

export type Offer =
  | 'shareInSession'
  | 'shareWithContacts'
  | 'shareWithApplication'
  | 'editInWhiteBoard'
  | 'download'
  | 'deleteFile'
  | 'removeFromShares'
  | 'deleteCallReference';

export type Offers = Record<Offer, 'enabled' | 'disabled' | undefined>;

const offer = (isShown: unknown, isDisabled = false) =>
  isShown ? (isDisabled ? 'disabled' : 'enabled') : undefined;

/** What may be done with a file. */
export function offersFor(file: FileRecord, place: OfferPlace, situation: Situation): Offers {
  const { userID, inCall, isRestricted, isSplitViewOpen, isMobileApp, isDownloadSupported, isDownloading } =
    situation;
  const own = isOwn(file, userID);
  const kind = kindOf(file);
  const inList = place === 'list';
  const fitsWhiteboard = kind === 'image' && (inList || !situation.isCadViewerOpen);
  return {
    shareInSession: offer(
      inCall && !isRestricted && (kind === 'image' ? fitsWhiteboard : kind),
      isSplitViewOpen,
    ),
    shareWithContacts: offer(own),
    shareWithApplication: offer(own && isDownloadSupported && isMobileApp, isDownloading),
    editInWhiteBoard: offer(own && fitsWhiteboard && file._id && !(inList && inCall), inCall),
    download: offer(isDownloadSupported, isDownloading && !(inList && kind === 'image')),
    deleteFile: offer(own),
    removeFromShares: offer(!own && place !== 'call'),
    deleteCallReference: offer(!own && place === 'call' && file.metadata?.callID),
  };
}
