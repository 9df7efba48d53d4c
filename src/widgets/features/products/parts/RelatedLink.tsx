import type { LinkButton } from '../../../../protocol/products.ts';
import { linkTo } from '../../../../shared/links/links.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useWidgets } from '../../../app/useWidgets.ts';
import { openCheckedLink } from '../../../app/utilities.ts';
import { addressToOpen } from '../linkRule.ts';

/** A link button of a section. It opens outside the app. */
export function RelatedLink({ label, url }: LinkButton) {
  const { platformService } = useWidgets();
  const address = addressToOpen(url);
  return (
    <button
      type="button"
      className="button"
      title={address}
      disabled={!address}
      onClick={() => address && openCheckedLink(platformService, linkTo(address))}
      vuzix-focus="true"
    >
      {label}
      <Icon name="open_in_new" />
    </button>
  );
}
