import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

const sides = ['GET_SERVICE', 'PROVIDE_SERVICE'] as const;

/** The two sides of a service session. Nothing opens it: people use `widgets/features/sessions/service/`. */
export function ServiceTabs({ current }: { current: (typeof sides)[number] }) {
  const { feature } = useShell();
  const t = useTexts();
  return (
    <nav className="service-tabs">
      {sides.map((id) => (
        <button
          key={id}
          type="button"
          className={id === current ? 'button is-primary' : 'button'}
          aria-current={id === current ? 'page' : undefined}
          onClick={() => feature.open(id)}
        >
          {t(feature.getFeature(id).i18n ?? '')}
        </button>
      ))}
    </nav>
  );
}
