import RcDialog from '../../../components/embedding/RcDialog.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';

/** All texts that administrators have tagged for it; the widgets app draws them. */
export default function PrivacyInformation(props: DialogProps) {
  return <RcDialog {...props} locals={{ route: '/privacy', title: 'feature.title.privacy_information' }} />;
}
