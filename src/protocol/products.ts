import type { CadModelFile, CadQuality } from './cadModels.ts';
import type { MediaFile } from './files.ts';
import type { Instruction } from './instructions.ts';

/** A text by language code. A stored record may lack codes. */
export type LanguageMap = Record<string, string>;

/** A category as it is written. */
export interface WrittenCategory {
  /** An SVG file. */
  avatar: MediaFile | null;
  name: LanguageMap;
  /** Null at the top level. */
  parentCategory: string | null;
}

export interface Category extends WrittenCategory {
  _id: string;
}

export interface LinkButton {
  label: string;
  url: string;
}

/** What the catalogue reads of the whole instruction that a section holds. */
export type LinkedInstruction = Pick<Instruction, '_id' | 'title' | 'description' | 'date' | 'avatar'> &
  Partial<Pick<Instruction, 'creator' | 'locales'>>;

export interface WrittenSection {
  /** Made by the client; unique within its product. */
  id: string;
  name: LanguageMap;
  /** HTML. */
  description: LanguageMap;
  files: MediaFile[];
  instructions: string[];
  models: string[];
  linkButtons: LinkButton[];
}

export interface Section extends Omit<WrittenSection, 'instructions'> {
  instructions: LinkedInstruction[];
}

export interface WrittenProduct {
  /** An SVG file. */
  avatar: MediaFile | null;
  name: LanguageMap;
  description: LanguageMap;
  /** HTML. */
  detailedDescription: LanguageMap;
  sections: WrittenSection[];
  /** The ids of the categories, with every ancestor of each. */
  categories: string[];
}

export interface Product extends Omit<WrittenProduct, 'sections' | 'categories'> {
  _id: string;
  sections: Section[];
  categories: Category[];
}

export interface ProductConfig {
  /** Lists products on every level. Otherwise only a category without subcategories, or a search, lists them. */
  showAllProducts: boolean;
}

/** The sections of one product that offer an instruction or a 3D model. The list may be empty. */
export interface ProductReference {
  id: string;
  sections: string[];
}

/** All links of one instruction or 3D model: they replace the ones before. */
export interface ProductReferences {
  id: string;
  type: 'instruction' | 'model';
  references: ProductReference[];
}

declare module './contract.ts' {
  interface ToShell {
    'products:open-cad-viewer': { model: Pick<CadModelFile, '_id' | 'metadata'>; qualitySetting: CadQuality };
    /** `fileType` is "image", "video" or "application", which is a PDF. */
    'products:share-file-in-conference': { fileID: string; fileType: string };
  }
  interface Rest {
    'GET /api/product/get/config': { answer: ProductConfig };
    /** The products that carry all these categories. */
    'GET /api/product': { query: { categories: Set<string> }; answer: Product[] };
    'GET /api/product/': { answer: Product[] };
    'GET /api/product/:id': { answer: Product };
    'POST /api/product': { body: { product: WrittenProduct }; answer: Product };
    'PUT /api/product/:id': { body: { product: WrittenProduct }; answer: Product };
    'DELETE /api/product/:id': { answer: unknown };
    'POST /api/product/references': { body: ProductReferences; answer: unknown };
    /** The top level, or every category in one flat list. */
    'GET /api/productCategory': { query?: { all: true }; answer: Category[] };
    'GET /api/productCategory/:id': { answer: Category };
    /** Its direct children. */
    'GET /api/productCategory/:id/subtree': { query: { depth: 0 }; answer: Category[] };
    'POST /api/productCategory': { body: { category: WrittenCategory }; answer: Category };
    'PUT /api/productCategory/:id': { body: { category: WrittenCategory }; answer: Category };
    /** Its subcategories go with it. */
    'DELETE /api/productCategory/:id': { answer: unknown };
  }
}
