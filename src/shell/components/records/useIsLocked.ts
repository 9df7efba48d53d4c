import { useValue } from '../../../ui/hooks/useValue.ts';
import { useShell } from '../../core/useShell.ts';

/** What is being saved can be neither changed nor cancelled any more, unless it waits for the line. */
export const useIsLocked = (isSaving: boolean): boolean => useValue(useShell().line.isUp) && isSaving;
