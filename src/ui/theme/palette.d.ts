import '@mui/material/styles';
import type { ThemeRecord } from '../../shared/theme.ts';

declare module '@mui/material/styles' {
  interface Palette {
    /** Colours of our own; missing until the theme records have arrived. */
    custom?: ThemeRecord['palette']['custom'];
    neutral?: ThemeRecord['palette']['neutral'];
  }
}
