import RcDialog from '../../components/embedding/RcDialog.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';

const SCREEN = { route: '/connectiontest', title: 'feature.title.connectiontest' };

export default function ConnectionTestDialog(props: DialogProps) {
  return <RcDialog {...props} locals={SCREEN} />;
}
