import { useValue } from '../../ui/hooks/useValue.ts';
import { useTexts } from '../core/texts/useTexts.ts';
import { useShell } from '../core/useShell.ts';

/** What the page that shows is called; empty for one without a name. */
export function usePageTitle(): string {
  const { feature, router } = useShell();
  const t = useTexts();
  const page = useValue(router.current)?.name;
  const key = page && feature.getFeature(page.toUpperCase()).i18n;
  return key ? t(key) : '';
}
