/*
 * Draws five icons by name at size 40, two of them with a prefix.
 */
import { Icon } from '../../src/ui/icons/Icon.tsx';

export default function IconSample() {
  return (
    <div className="stage-row">
      {['mic', 'videocam', 'call_end', 'module:get_service', 'action:home'].map((name) => (
        <Icon key={name} name={name} size={40} />
      ))}
    </div>
  );
}
