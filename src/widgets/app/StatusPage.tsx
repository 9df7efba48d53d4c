import { Icon } from '../../ui/Icon.tsx';

interface Props {
  icon: string;
  code?: number;
  text: string;
  /** The way out, and where it leads. */
  action: string;
  onAction(): void;
}

/** Stands where a screen can't: says why, and offers the way out. */
export function StatusPage({ icon, code, text, action, onAction }: Props) {
  return (
    <main className="content content-fullscreen status-page">
      <div className="http-status-code">
        <Icon name={icon} className="http-status-code-icon" />
        {code}
      </div>
      <p role="alert">{text}</p>
      {/* Not the control kit's button, whose code the app would fetch before any screen needs it. */}
      <button type="button" onClick={onAction} vuzix-focus="true">
        {action}
      </button>
    </main>
  );
}
