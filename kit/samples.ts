import type { ComponentType } from 'react';

const files = import.meta.glob<{ default: ComponentType }>('./samples/*.tsx');

export const samples = Object.entries(files).map(([path, load]) => ({
  name: path.replace(/^.*\/|\.tsx$/g, ''),
  load,
}));
