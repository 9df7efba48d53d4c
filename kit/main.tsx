/**
 * Every piece of the control kit with sample data. A piece is shown by a file in `samples/` whose default export draws it.
 * `?piece=Name` (or `all`) shows it alone, with `&theme=dark`, and `&phone`, `&vuzix` or `&hmt1` as that device does.
 */
import { createRoot } from 'react-dom/client';

const wanted = new URLSearchParams(location.search);
const page = createRoot(document.querySelector('#kit')!);

if (wanted.has('piece')) {
  const { openStage } = await import('./Stage.tsx');
  page.render(await openStage(wanted));
} else {
  const { Guide } = await import('./Guide.tsx');
  page.render(<Guide />);
}
