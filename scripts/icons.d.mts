import type { Plugin } from 'vite';

export function icons(folder?: string): Plugin;
