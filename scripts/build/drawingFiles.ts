import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';

import { drawings } from '../../src/ui/icons/findDrawing.ts';

/** Name and content of each drawing as a file. */
export const drawingFiles = await Promise.all(
  Object.entries(drawings).map(async ([name, load]) => {
    const Drawing = await load();
    return [name, renderToStaticMarkup(createElement(Drawing))] as const;
  }),
);
