import type { Plugin } from 'vite';

export function offlineCache(source?: string): Plugin;
