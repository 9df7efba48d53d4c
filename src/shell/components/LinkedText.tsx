import { urlify } from '../../shared/links/links.ts';
import { useKit } from '../../ui/kit.ts';

/** A plain text whose web addresses open outside the app, which stays where it is. */
export function LinkedText({ text }: { text: string }) {
  const { openLink } = useKit();
  return urlify(text).map(({ text, href }, place) =>
    href ? (
      <a
        key={place}
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        onClick={(click) => {
          click.preventDefault();
          openLink(href);
        }}
      >
        {text}
      </a>
    ) : (
      text
    ),
  );
}
