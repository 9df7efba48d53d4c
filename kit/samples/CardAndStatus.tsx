import { useKit } from '../../src/ui/kit.ts';
import { ListNotice } from '../../src/ui/notices/ListNotice.tsx';
import { StatusPage, WayOut } from '../../src/ui/notices/StatusPage.tsx';

export default function CardAndStatusSample() {
  const { notify } = useKit();
  const say = (word: string) => () => notify(word, 'info');
  return (
    <div className="stage-column">
      <section className="card">
        <h2>A short task</h2>
        <p>One column on a card, with one main button at its end.</p>
        <button type="button" className="button is-primary" onClick={say('Done')}>
          Done
        </button>
      </section>
      <div className="stage-row">
        <ListNotice text="Loading …" />
        <ListNotice icon="search_off" text="Nobody has this name." />
        <ListNotice icon="cloud_off" text="The server can't be reached." onRetry={say('Try again')} />
      </div>
      <div>
        <StatusPage
          icon="search_off"
          code={404}
          title="Page not found"
          text="The link may be old or incomplete."
          waysOut={
            <>
              <WayOut onClick={say('Start page')}>Start page</WayOut>
              <WayOut isPrimary={false} onClick={say('Report a problem')}>
                Report a problem
              </WayOut>
            </>
          }
          footnote="Doesn't it work? Please contact technical support."
        />
      </div>
    </div>
  );
}
