import { Icon } from '../../ui/icons/Icon.tsx';
import { useTexts } from '../core/texts/useTexts.ts';

import './statusMark.css';

/** Each status has its own shape, for people who can't tell the colours apart. */
const shapes = {
  online: 'check_circle',
  away: 'watch_later',
  longaway: 'do_not_disturb_on',
  offline: 'radio_button_unchecked',
};

export type Status = keyof typeof shapes;

/** Whether somebody can be reached, in one small sign. */
export function StatusMark({ status }: { status: Status }) {
  const t = useTexts();
  const text = t(`directive.contact.list.status.${status}`);
  return (
    <span className={`status-mark is-${status}`} title={text}>
      <Icon name={shapes[status]} size={16} label={text} />
    </span>
  );
}
