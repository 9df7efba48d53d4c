/*
 * Registers the product and category routes and the demo catalogue as one plugin.
 */
import type { Plugin } from '../../core/plugin.ts';
import { categoryApi } from './categoryApi.ts';
import { addDemoCatalogue } from './demo/demo.ts';
import { productApi } from './productApi.ts';

export default {
  api: [productApi, categoryApi],
  demo: { products: addDemoCatalogue },
} satisfies Plugin;
