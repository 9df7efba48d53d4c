import type { Category, LanguageMap, Product } from '../../../../protocol/products.ts';
import { searchable } from '../../../../shared/rules/searchable.ts';
import type { Catalog } from './catalogSlice.ts';

type Lists = Pick<
  Catalog,
  'products' | 'allProducts' | 'categories' | 'filters' | 'searchText' | 'config' | 'allProductsChecked'
>;

/** The products that the screen lists. Without `showAllProducts` only a search or the lowest level has any. */
export function filterProducts(catalog: Lists, getTranslation: (name: LanguageMap) => string): Product[] {
  const { products, allProducts, categories, filters, searchText, config, allProductsChecked } = catalog;
  const isRoot = filters.length === 0;
  const source = isRoot && !config.showAllProducts ? allProducts : products;
  const searched = searchable(searchText.trim());
  if (searched) {
    return source.filter(({ name }) => searchable(getTranslation(name)).includes(searched));
  }
  const isLeaf = !isRoot && categories.length === 0;
  return config.showAllProducts || allProductsChecked || isLeaf ? source : [];
}

export interface TreeNode {
  category: Category;
  children: TreeNode[];
}

/** The flat list as a tree. Categories whose parents form a circle hang on no root, and are left out. */
export function treeOf(allCategories: Category[]): TreeNode[] {
  const byParent = new Map<string | null, Category[]>();
  for (const category of allCategories) {
    byParent.set(category.parentCategory, [...(byParent.get(category.parentCategory) ?? []), category]);
  }
  function below(id: string | null): TreeNode[] {
    const children = byParent.get(id) ?? [];
    // An id that occurs twice could lead back to itself.
    byParent.delete(id);
    return children.map((category) => ({ category, children: below(category._id) }));
  }
  return below(null);
}
