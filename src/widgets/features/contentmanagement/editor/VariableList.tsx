import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

export function VariableList({
  names,
  insertVariable,
}: {
  names: string[];
  insertVariable(name: string): void;
}) {
  const t = useTexts();
  return (
    <details className="variable-list-component">
      <summary vuzix-focus="true">
        {t('contentmanagement.detail.variables')}
        <Icon name="expand_more" />
      </summary>
      <ul className="content-list">
        {names.map((name) => (
          <li key={name}>
            <button type="button" onClick={() => insertVariable(name)} vuzix-focus="true">
              {name}
            </button>
          </li>
        ))}
      </ul>
    </details>
  );
}
