/*
 * Declares the routes of the catalogue and of the product and category editors, whose code is
 * loaded through dynamic imports. The editors carry `authFeatures` on the route itself, whereas
 * the catalogue gets its read and write lists as a prop.
 */
import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen, withProps } from '../../app/screen/lazyScreen.tsx';

const authFeatures = ['PRODUCTS_CARE'];
const catalog = lazyScreen(() => import('./catalogue/ProductCatalog.tsx'));
/**
 * Spread into both the create and the edit route, so the two share one lazy screen.
 */
const productEditor = { screen: lazyScreen(() => import('./editor/ProductEditor.tsx')), authFeatures };
const categoryEditor = { screen: lazyScreen(() => import('./categories/CategoryEditor.tsx')), authFeatures };

export default {
  routes: [
    {
      path: '/products/:category?',
      screen: withProps(catalog, { authorization: { read: [], write: authFeatures } }),
    },
    { path: '/products/create/product', ...productEditor },
    { path: '/products/edit/product/:id', prefix: true, ...productEditor },
    { path: '/products/create/category', ...categoryEditor },
    { path: '/products/edit/category/:id', ...categoryEditor },
  ],
} satisfies Plugin;
