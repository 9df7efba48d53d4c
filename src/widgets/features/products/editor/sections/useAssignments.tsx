/*
 * Builds, for one section of the product editor, a uniform description of what is assigned to it
 * and what can be assigned, for instructions and for 3D models. Records come from the editor's
 * slice and, for models, also from the catalogue's slice; both kinds are mapped to `Item`, so
 * cards and dialogs needn't tell them apart. Every change goes back as a dispatched action that
 * carries the section's id. Toggling is meant for the pending list, which `apply` or `discard`
 * then settles.
 */
import { useEffect, type ReactNode } from 'react';

import type { CadModelFile } from '../../../../../protocol/cadModels.ts';
import type { LinkedInstruction } from '../../../../../protocol/products.ts';
import { fileAddress } from '../../../../../ui/files/mediaFile.ts';
import { CadViewerIconSvg } from '../../../../../ui/icons/CadViewerIconSvg.tsx';
import { WidgetsIcon } from '../../../../../ui/icons/WidgetsIcon.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import type { MediaItem } from '../../../../../ui/viewer/mediaItem.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { catalogSlice } from '../../catalogue/catalogSlice.ts';
import { productEditorChanged } from '../../productHelpers.ts';
import type { EditedSection } from '../../records.ts';
import { createProductEditorActions } from '../productEditor.ts';
import { productEditorSlice } from '../productEditorSlice.ts';

const { action } = productEditorSlice;

/** An instruction or a 3D model, as cards and dialogs show it. */
export interface Item {
  id: string;
  title: string;
  owner: string;
  date: string;
  text?: string;
  picture?: { src: string; file: MediaItem };
  /** Selects or deselects the item in the dialog. */
  toggle(): void;
  /** Removes the assignment from the card. */
  remove(): void;
}

/** What a section has, and may have, of one kind. */
export interface Assignment {
  kind: 'instruction' | 'model';
  icon: ReactNode;
  heading: string;
  buttonText: string;
  /** The number of assignments, also of those whose record can't be had. */
  count: number;
  assigned: Item[];
  offered: Item[];
  /**
   * Ids only, to be matched with the `id` of the offered items. Instructions are pending as whole
   * records and are mapped to ids; models are pending as ids already.
   */
  pending: string[];
  isLoading?: boolean;
  hasFailed?: boolean;
  request(): void;
  apply(): void;
  discard(): void;
}

const ICON = { viewBox: '0 0 24 24', width: 24, height: 24, fill: 'currentColor', 'aria-hidden': true };

/** The kinds that the user's team can assign. */
export function useAssignments(section: EditedSection): Assignment[] {
  const { id } = section;
  const { widgetsStore, translationService } = useWidgets();
  const { dispatch } = widgetsStore;
  const { getTranslation, dateToString } = translationService;
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const { server } = useKit();
  const { optional } = useWidgetsState((state) => state.features);
  const listedModels = useWidgetsState((state) => catalogSlice.of(state).models);
  // The second argument tells when two states count as equal, hence the negation:
  // `productEditorChanged` answers the opposite question.
  const offers = useWidgetsState(
    productEditorSlice.of,
    (previous, next) => !productEditorChanged(previous, next),
  );

  // Where both lists hold the same model, `find` below takes the one of the catalogue, because it
  // comes first.
  const knownModels = [...listedModels, ...offers.models];
  // Keeps the section's order and drops ids without a known record, since `flatMap` flattens the
  // empty list to nothing. With the ids `m` and `n` and a record for `n` alone, one card is left,
  // while `count` below stays 2.
  const models = section.models.flatMap((model) => knownModels.find(({ _id }) => _id === model) ?? []);
  // An editor that was opened by its address has no list of the catalogue.
  const lacksModels = 'CAD_VIEWER' in optional && section.models.length > 0 && knownModels.length === 0;
  // As soon as one model is known, `lacksModels` turns false and nothing more is requested. If the
  // answer is empty it stays true, but the effect doesn't run again, because its dependencies are
  // the same.
  useEffect(() => {
    if (lacksModels) void editor.requestModels();
  }, [editor, lacksModels]);

  function ofInstruction(instruction: LinkedInstruction): Item {
    // Only the first file serves as the picture. An empty list leaves `file` undefined, and with
    // it `picture`.
    const [file] = instruction.avatar;
    return {
      id: instruction._id,
      title: getTranslation(instruction.title),
      owner: instruction.creator?.name ?? '',
      date: dateToString(instruction.date),
      text: getTranslation(instruction.description),
      picture: file && { src: fileAddress(server, file.thumbnailId ?? file.id), file },
      toggle: () => dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_INSTRUCTIONS', { id, instruction })),
      remove: () => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION_INSTRUCTION', { id, instruction })),
    };
  }

  function ofModel(model: CadModelFile): Item {
    // This needs `metadata` to be an object; `getModels` of the product server puts an empty one
    // where a record has none.
    const { thumbnail, ownerEmail = '' } = model.metadata;
    // Encoding keeps a slash or question mark in the id from changing the path. Without a
    // thumbnail the address is built all the same, but `picture` below leaves it out.
    const src = `${server}/api/cadModels/get/${encodeURIComponent(thumbnail ?? '')}`;
    return {
      id: model._id,
      title: model.filename,
      owner: ownerEmail,
      date: dateToString(model.uploadDate),
      picture: thumbnail ? { src, file: { id: thumbnail, fileType: 'image', customSrc: src } } : undefined,
      toggle: () => dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_MODELS', { id, model })),
      remove: () => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION_MODEL', { id, model })),
    };
  }

  // Instructions come before models whenever both are present. The tests ask whether the feature's
  // key exists, not what its value is, and without either key the list is empty.
  const assignments: Assignment[] = [];
  if ('INSTRUCTIONS' in optional)
    assignments.push({
      kind: 'instruction',
      icon: <WidgetsIcon {...ICON} />,
      heading: t('products.productEditor.sections.dialog.instructions'),
      buttonText: t('products.productEditor.sections.button.assignInstructions'),
      count: section.instructions.length,
      assigned: section.instructions.map(ofInstruction),
      offered: offers.instructions.map(ofInstruction),
      pending: section.pendingInstructions.map(({ _id }) => _id),
      isLoading: offers.requestingInstructions,
      hasFailed: offers.haveInstructionsFailed,
      request: editor.requestInstructions,
      apply: () => dispatch(action('PRODUCT_EDITOR/APPLY_SECTION_INSTRUCTIONS', { id })),
      discard: () => dispatch(action('PRODUCT_EDITOR/DISCARD_SECTION_INSTRUCTIONS', { id })),
    });
  if ('CAD_VIEWER' in optional)
    assignments.push({
      kind: 'model',
      icon: <CadViewerIconSvg {...ICON} />,
      heading: t('products.productEditor.sections.dialog.models'),
      buttonText: t('products.productEditor.sections.button.assignModels'),
      count: section.models.length,
      assigned: models.map(ofModel),
      offered: offers.models.map(ofModel),
      pending: section.pendingModels,
      isLoading: offers.requestingModels,
      hasFailed: offers.haveModelsFailed,
      request: editor.requestModels,
      apply: () => dispatch(action('PRODUCT_EDITOR/APPLY_SECTION_MODELS', { id })),
      discard: () => dispatch(action('PRODUCT_EDITOR/DISCARD_SECTION_MODELS', { id })),
    });
  return assignments;
}
