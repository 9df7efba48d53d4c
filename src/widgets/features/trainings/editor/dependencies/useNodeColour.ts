import { useTheme } from '@mui/material/styles';

import type { DependencyGraphNode } from './chain.ts';

export function useNodeColour() {
  const { primary, neutral, grey } = useTheme().palette;
  return ({ highlight }: DependencyGraphNode) => (highlight ? primary.main : (neutral?.light ?? grey[500]));
}
