import { useValue } from '../../../ui/hooks/useValue.ts';
import { useShell } from '../../core/useShell.ts';

const pictureFor = (language: string) => `assets/images/app_claim_${language}.svg`;

/** The maker's line beside the logo, in the person's language where there is a picture for it. */
export function Claim() {
  const language = useValue(useShell().texts.language);
  return (
    <img
      key={language}
      className="claim"
      src={pictureFor(language)}
      alt=""
      onError={({ currentTarget: picture }) => {
        if (!picture.src.endsWith(pictureFor('en'))) picture.src = pictureFor('en');
      }}
    />
  );
}
