import type { FeatureList } from '../../../../protocol/bridge.ts';
import type { Product } from '../../../../protocol/products.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { HAND_OVER, historyStateService } from '../../../app/addresses/historyStateService.ts';
import { isFeatureEnabled } from '../../../app/user/userSlice.ts';

export interface Authorization {
  read: string[];
  write: string[];
}

export interface SelectedItem {
  type: 'product' | 'category';
  id: string;
}

export const NO_COPY_POPUP = {
  open: false,
  productBaseChecked: true,
  categoryChecked: true,
  sectionsChecked: true,
};

export type CopyPopup = typeof NO_COPY_POPUP;

/** All that the screen keeps by itself. It travels to a run of an instruction and back. */
export interface CatalogState {
  isUserAuthorizedToWrite: boolean;
  instructionFeatureEnabled: boolean;
  cadFeatureEnabled: boolean;
  decisionPopupOpen: boolean;
  deletePopupOpen: boolean;
  categoriesOpen: boolean;
  categoryTreeOpen: boolean;
  categoryTreeExpanded: string[];
  productOpen: boolean;
  product: Product | null;
  /** The ids of the sections that are open in `product`. */
  sectionsOpen: string[];
  productCopyPopup: CopyPopup;
  infoPopup: { open: boolean; title: string; content: string; confirm: string };
  /** The item of the open copy or delete dialog. */
  selectedItem: SelectedItem | null;
}

/** What the parts of the screen get of it. */
export interface StateProps {
  state: CatalogState;
  update(changes: Partial<CatalogState>): void;
}

export const initialCatalogState = (features: FeatureList, { write }: Authorization): CatalogState => ({
  isUserAuthorizedToWrite: write.some((right) => isFeatureEnabled(features, right)),
  instructionFeatureEnabled: 'INSTRUCTIONS' in features.optional,
  cadFeatureEnabled: 'CAD_VIEWER' in features.optional,
  decisionPopupOpen: false,
  deletePopupOpen: false,
  categoriesOpen: true,
  categoryTreeOpen: false,
  categoryTreeExpanded: [],
  productOpen: false,
  product: null,
  sectionsOpen: [],
  productCopyPopup: NO_COPY_POPUP,
  infoPopup: { open: false, title: '', content: '', confirm: '' },
  selectedItem: null,
});

/** What somebody looks at is open again after a call, and when Back leads here. */
export const OPEN = 'PRODUCTS open';

/** The category that was shown last. A call takes the frame, and with it the store. */
export const LEVEL = 'PRODUCTS level';

/** Leaves the state for the way back; answers the address of the run. */
export function handOverToRun(instructionId: string, catalogState: CatalogState, address: string): string {
  historyStateService.store({ from: 'products', catalogState, address });
  return `/instructions/run/${encodeURIComponent(instructionId)}?state=${HAND_OVER}`;
}

/** The state that a run gave back, if the address announces one. It can be taken once. */
export function takeBackFromRun(query: URLSearchParams): Partial<CatalogState> {
  if (query.get('state') !== HAND_OVER) return {};
  const { from, catalogState } = fieldsOf(historyStateService.get());
  return from === 'instructions' ? fieldsOf(catalogState) : {};
}
