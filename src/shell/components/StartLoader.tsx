import { Loader } from '../../ui/notices/Loader.tsx';
import { useShell } from '../core/useShell.ts';

/** The phone apps open the first page before it is known what the person may do: this stands there until then. */
export const StartLoader = () => !useShell().storage.states.appReady && <Loader size="big" />;
