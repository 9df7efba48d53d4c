import type { Instruction } from '../../../../protocol/instructions.ts';
import type { Product, ProductReference } from '../../../../protocol/products.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import { slice } from '../../../app/store/slice.ts';
import { toggleSection, type LinkedSection } from './listRules.ts';

interface View {
  instructions: Instruction[];
  /** The products that have a section. */
  products: Product[];
  /** The links of the instruction whose dialog is open, as they would be applied. */
  references: ProductReference[];
  /** The same, as they were when it opened. */
  linked: ProductReference[];
  requestingInstructions?: boolean;
  instructionsFailed?: boolean;
  requestingProducts?: boolean;
  productsFailed?: boolean;
  requestingEditInstruction?: boolean;
  editInstructionResponse?: Outcome<unknown>;
  requestingDeleteInstruction?: boolean;
  deleteInstructionResponse?: Outcome<{ id: string }>;
  requestingExportInstruction?: boolean;
  exportInstructionResponse?: Outcome;
  requestingImportInstruction?: boolean;
  importInstructionResponse?: Outcome<Instruction>;
}

const initial: View = { instructions: [], products: [], references: [], linked: [] };

/** The list of instructions. A failed request leaves it as it was. */
export const viewSlice = slice('instruction.view', initial, {
  REQUEST_INSTRUCTION_VIEW: (view): View => ({
    ...view,
    requestingInstructions: true,
    instructionsFailed: false,
  }),
  RESPONSE_INSTRUCTION_VIEW: (view, { instructions }: { instructions?: Instruction[] }): View => ({
    ...view,
    instructions: instructions ?? view.instructions,
    requestingInstructions: false,
    instructionsFailed: !instructions,
  }),

  REQUEST_PRODUCTS: (view): View => ({ ...view, requestingProducts: true, productsFailed: false }),
  RESPONSE_PRODUCTS: (
    view,
    { products, references = [] }: Partial<Pick<View, 'products' | 'references'>>,
  ): View => ({
    ...view,
    products: products?.filter(({ sections }) => sections?.length > 0) ?? [],
    references,
    linked: references,
    requestingProducts: false,
    productsFailed: !products,
  }),
  CHANGE_REFERENCES: (view, section: LinkedSection): View => ({
    ...view,
    references: toggleSection(view.references, section),
  }),
  APPLY_REFERENCES: (
    view,
    { instructionID, references }: { instructionID: string; references: ProductReference[] },
  ): View => ({
    ...view,
    instructions: view.instructions.map((one) =>
      one._id === instructionID ? { ...one, productReferences: references } : one,
    ),
    references: [],
  }),
  DISCARD_REFERENCES: (view): View => ({ ...view, references: [] }),

  REQUEST_EDIT_INSTRUCTION: (view): View => ({ ...view, requestingEditInstruction: true }),
  RESPONSE_EDIT_INSTRUCTION: (view, outcome: Outcome<unknown>): View => ({
    ...view,
    requestingEditInstruction: false,
    editInstructionResponse: outcome,
  }),

  REQUEST_DELETE_INSTRUCTION: (view): View => ({ ...view, requestingDeleteInstruction: true }),
  RESPONSE_DELETE_INSTRUCTION: (view, outcome: Outcome<{ id: string }>): View => ({
    ...view,
    instructions:
      'response' in outcome
        ? view.instructions.filter(({ _id }) => _id !== outcome.response.id)
        : view.instructions,
    requestingDeleteInstruction: false,
    deleteInstructionResponse: outcome,
  }),

  REQUEST_EXPORT_INSTRUCTION: (view): View => ({ ...view, requestingExportInstruction: true }),
  RESPONSE_EXPORT_INSTRUCTION: (view, outcome: Outcome): View => ({
    ...view,
    requestingExportInstruction: false,
    exportInstructionResponse: outcome,
  }),

  REQUEST_IMPORT_INSTRUCTION: (view): View => ({ ...view, requestingImportInstruction: true }),
  RESPONSE_IMPORT_INSTRUCTION: (view, outcome: Outcome<Instruction>): View => ({
    ...view,
    // After a lost line the list may have it already.
    instructions:
      'response' in outcome
        ? [...view.instructions.filter(({ _id }) => _id !== outcome.response._id), outcome.response]
        : view.instructions,
    requestingImportInstruction: false,
    importInstructionResponse: outcome,
  }),
});
