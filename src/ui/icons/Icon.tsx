import './icon.css';

/** Pictures that the system names in its own way, and the symbol of the icon font that shows them. */
const ownNames: Record<string, string> = {
  cad_viewer: 'view_in_ar',
  catalogue: 'menu_book',
  get_service: 'support_agent',
  products: 'inventory_2',
  qrscanner: 'qr_code_scanner',
  scheduling: 'event',
  snapshot: 'photo_camera',
  training: 'school',
  windows: 'window',
};

interface IconProps {
  /** A symbol ("home"), with or without its set ("action:home"), or the address of a picture. */
  name: string;
  /** In px; 24 unless told. */
  size?: number;
  className?: string;
  /** Read aloud; without it the icon is decoration. */
  label?: string;
}

export function Icon({ name, size, className = '', label }: IconProps) {
  if (name.includes('/')) {
    return <img className={className} src={name} alt={label ?? ''} width={size ?? 24} height={size ?? 24} />;
  }
  const symbol = name.slice(name.indexOf(':') + 1);
  return (
    <span
      className={`material-icons ${className}`}
      style={size ? { fontSize: size } : undefined}
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
      translate="no"
    >
      {ownNames[symbol] ?? symbol}
    </span>
  );
}
