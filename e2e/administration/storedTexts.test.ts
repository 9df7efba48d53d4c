/*
 * Fills markup into the source field of a kit page and checks what a piece makes of it: stored
 * HTML, a stored drawing or the rich text editor. The tests share one kit page, and the piece is
 * opened anew for most of them. Requests to other.example are answered on the spot and noted in a
 * shared list, which shows what a text tried to load. The editor tests work in a circle: the
 * source field feeds the editor, keys and clicks change the text, and the source field is polled
 * until it holds the expected markup.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';

import { startKitPage, type KitPage } from '../roads/kitPage.ts';
import { open } from '../roads/roads.ts';

let kit: KitPage;
/**
 * The referrer is undefined when the browser sent no such header.
 */
const foreignRequests: [address: string, referrer: string | undefined][] = [];

beforeAll(async () => {
  kit = await startKitPage();
  await kit.page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // The route is set on the context and not on the page, so it also answers for a page that a link
  // opens. No request to that host gets as far as the network.
  await kit.page.context().route('**://other.example/**', (route) => {
    foreignRequests.push([route.request().url(), route.request().headers().referer]);
    return route.fulfill({ body: '' });
  });
});
// kit is still unset here if the start failed, and the optional call keeps that first error from
// being joined by a second one.
afterAll(() => kit?.close());

/**
 * The field is named after the kind of markup the open piece takes, and the anchored pattern
 * accepts exactly these two names.
 */
const source = () => kit.page.getByRole('textbox', { name: /^(HTML|SVG)$/ });

async function store(piece: string, text: string) {
  const page = await kit.open(piece);
  // Emptied after the piece has opened and before the text goes in, so requests noted while it was
  // opening do not count. The list is cleared in place because the route handler pushes into this
  // same array.
  foreignRequests.length = 0;
  await source().fill(text);
  return page;
}

describe('stored HTML', () => {
  test('keeps its looks and loses what could act or pass for the app', async () => {
    const page = await kit.open('StoredHtml');
    // An entry with one string must come through unchanged, since shown falls back to html. With
    // two, the second is the expected result: for the paragraph with the id "presentation-modal",
    // the id turns into data-anchor, and of its classes "card" goes while "ql-size-huge" stays.
    for (const [html, shown = html] of [
      ['<p class="ql-align-center"><span style="color: rgb(230, 0, 0);">hot</span></p>'],
      ['<table><tbody><tr><td colspan="2">a</td></tr></tbody></table>'],
      ['<a href="tel:+49123" rel="noopener noreferrer" target="_blank" vuzix-focus="true">call</a>'],
      [
        '<img src="data:image/png;base64,AAAA" onerror="steal()">',
        '<img src="data:image/png;base64,AAAA" referrerpolicy="no-referrer">',
      ],
      ['a<script>steal()</script><style>body { display: none }</style>', 'a'],
      ['<form action="//evil"><input name="password"></form><iframe src="//evil"></iframe>', ''],
      ['<a href="javascript:steal()">b</a>', '<a>b</a>'],
      ['<map name="m"><area href="//evil" shape="default"></map>c', 'c'],
      [
        '<p id="presentation-modal" class="card ql-size-huge">d</p>',
        '<p class="ql-size-huge" data-anchor="presentation-modal">d</p>',
      ],
      [
        '<dialog open><p role="dialog" popover tabindex="1" vuzix-focus="true" data-x="1">e</p></dialog>',
        '<p>e</p>',
      ],
      ['<audio autoplay src="/a.mp3"></audio>', '<audio src="/a.mp3" preload="none" controls=""></audio>'],
      ['<svg><a href="//evil"><text>f</text></a></svg><math><mi href="//evil">g</mi></math>h', 'h'],
    ] as [string, string?][]) {
      await source().fill(html);
      // Compares the whole inner markup, so an extra attribute fails as well as a missing one.
      // Polling gives the page time to show the text just filled in.
      await expect.poll(() => page.locator('.stored-html').innerHTML()).toBe(shown);
    }
  });

  test.each(['StoredHtml', 'RichTextEditor'])(
    'tells no other host where it is shown, in %s',
    async (piece) => {
      // Each address ends in its own letter, so a failure tells which construct made the request.
      // The doubled backslash in the template puts a single one into the style, which makes it a
      // CSS escape inside the function name.
      await store(
        piece,
        `<p style="background: url(//other.example/a)">a</p><p style="--b: u\\72l(//other.example/b); background: var(--b)">b</p>
      <p style="background-image: image-set('//other.example/c' 1x)">c</p><table background="//other.example/d"><td>d</table>
      <video src="//other.example/e" poster="//other.example/f"></video><img src="//other.example/g" referrerpolicy="unsafe-url">
      <p><img src="//other.example/h"></p>`,
      );
      await expect
        .poll(() => [...new Set(foreignRequests.map(String))].toSorted())
        .toEqual(['http://other.example/g,', 'http://other.example/h,']);
    },
  );

  test('stays in its place, leads to its own sections, and opens other links outside', async () => {
    const page = await store(
      'StoredHtml',
      `<a href="#größe">down</a> <a href="https://other.example/">out</a><p style="height: 3000px"></p><h2 id="größe">Size</h2>
      <p style="position: fixed; inset: 0 0 auto; height: 1px; z-index: 9999" title="cover"></p>`,
    );
    // Kept from before the clicks, to show at the end that a link to a section leaves the address
    // as it was.
    const address = page.url();
    const text = page.locator('.stored-html');
    // The cover is written after a paragraph 3000 pixels high, yet has to lie at the top of the
    // text. So its fixed position is still in force, but is measured from the text and not from
    // the window.
    expect((await page.getByTitle('cover').boundingBox())!.y).toBe((await text.boundingBox())!.y);

    const [outside] = await Promise.all([page.context().waitForEvent('page'), text.getByText('out').click()]);
    await outside.waitForURL('https://other.example/');
    // The opened page gets no handle on the app's window and is not told where the link stood.
    expect(await outside.evaluate(() => [window.opener, document.referrer])).toEqual([null, '']);
    // Closed here because the last check expects a single page in the context.
    await outside.close();

    await text.getByText('down').click();
    // The heading starts below the 3000 pixel paragraph, so a position under 800 can only come
    // from scrolling to it.
    expect((await text.getByText('Size').boundingBox())!.y).toBeLessThan(800);
    expect([page.url(), page.context().pages().length]).toEqual([address, 1]);
  });

  test('opens a link of the legal notice once, and its sections not at all', async () => {
    const { page } = kit;
    const content =
      '<a href="#end">down</a> <a href="/imprint">out</a><p style="height: 3000px"></p><h2 id="end">End</h2>';
    // Set before the client is opened, so that its first request for the notice already gets this
    // content.
    await page.route('**/api/contentmanagement/title/legal_notice', (route) =>
      route.fulfill({ json: { success: true, data: { data: [{ language: 'en', content }] } } }),
    );
    await open(kit, kit.platform.address);
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByText('Legal notice').click();
    // Replaces window.open with a function that notes the address and opens nothing. The handle
    // refers to the live array in the page, so jsonValue further down also sees what the clicks
    // add later.
    const opened = await page.evaluateHandle(() => {
      const addresses: unknown[] = [];
      window.open = (address) => (addresses.push(address), null);
      return addresses;
    });
    await page.getByRole('link', { name: 'out', exact: true }).click();
    await page.getByRole('link', { name: 'down', exact: true }).click();
    expect((await page.getByRole('heading', { name: 'End' }).boundingBox())!.y).toBeLessThan(800);
    // One entry proves two things: the link "out" was opened a single time, and "down" did not
    // pass through window.open. The relative address is expected in full, resolved against the
    // platform.
    expect(await opened.jsonValue()).toEqual([new URL('/imprint', kit.platform.address).href]);
  });
});

describe('a stored drawing', () => {
  // Nothing is filled in here, so the test looks at the drawing the piece shows when it opens.
  test('keeps the paint of its style sheet, its gradients and its copies, at the size it is given', async () => {
    const page = await kit.open('StoredSvg');
    const drawing = page.locator('.stored-svg');
    expect(await drawing.boundingBox()).toMatchObject({ width: 200, height: 200 });
    // The id is read from the page and not written down, so it may be renamed on the way in as
    // long as the fill still refers to it.
    const gradient = await drawing.locator('linearGradient').getAttribute('id');
    expect(await drawing.locator('rect').evaluate((shape) => getComputedStyle(shape).fill)).toBe(
      `url("#${gradient}")`,
    );
    // A copy has a width only if its reference finds the original, so this fails when ids and
    // references drift apart.
    expect((await drawing.locator('use').boundingBox())!.width).toBeCloseTo(40);
  });

  test('neither acts, loads nor reaches into the page', async () => {
    const page = await store(
      'StoredSvg',
      `<p>first</p><svg viewBox="0 0 9 9" id="root" class="card" style="position: fixed" onload="steal()">
      <script>steal()</script><style>@import "//other.example/a"; body { display: none } rect { fill: url(//other.example/b#c) }</style>
      <a href="//other.example/d"><rect width="9" height="9" mask="u\\72l(//other.example/e)"/></a>
      <image href="//other.example/f"/><use xlink:href="//other.example/g#h"/><filter><feImage href="//other.example/i"/></filter>
      <foreignObject><iframe src="//other.example/j"></iframe></foreignObject><set attributeName="href" to="//other.example/k"/>
      <g id="bomb"><use href="#bomb"/></g></svg><svg><circle/></svg>`,
    );
    // The view box tells the newly stored drawing from the one the piece showed before.
    const drawing = page.locator('.stored-svg[viewBox="0 0 9 9"]');
    // The checks below look for things that are absent and would pass on an empty drawing, so the
    // shape that has to survive is awaited first.
    await drawing.locator('rect').waitFor();
    // Besides addresses and scripts this rules out the second drawing, whose circle must not
    // appear, and the reference of "bomb" to the group that contains it, which would make the copy
    // contain itself.
    expect(await drawing.innerHTML()).not.toMatch(
      /other\.example|steal|<style|<a|<circle|class=|fixed|"root"|#\S*bomb/,
    );
    expect(foreignRequests).toEqual([]);

    // A text without a drawing has to take the former one away, not leave it standing.
    await source().fill('<p>no drawing</p>');
    await page.locator('.stored-svg').waitFor({ state: 'detached' });
  });
});

describe('the editor', () => {
  const area = () => kit.page.getByRole('textbox', { name: 'Description of the step' });
  // Returns a polling expectation, since the editor's result reaches the source field some time
  // after the key press. The caller picks the matcher, which is retried until it holds or time
  // runs out.
  const saved = () => expect.poll(() => source().inputValue());
  const press = async (...keys: string[]) => {
    for (const key of keys) await kit.page.keyboard.press(key);
  };
  const edit = (html: string) => store('RichTextEditor', html);

  // The click lands somewhere within the last element that contains the words, and End then moves
  // the caret to the end of that line. The words should therefore stand in the line whose end is
  // wanted.
  async function goToEndOf(words: string) {
    await area().getByText(words).last().click();
    await press('End');
  }

  // Offers the same clipboard entry as HTML and as plain text, so a test can give the two
  // different contents and see which one was taken. Both strings are passed as an argument because
  // the function runs in the browser and cannot reach variables of the test.
  const paste = (html: string, text: string) =>
    kit.page
      .evaluate(
        async ([html, text]) => {
          const item = {
            'text/html': new Blob([html], { type: 'text/html' }),
            'text/plain': new Blob([text], { type: 'text/plain' }),
          };
          await navigator.clipboard.write([new ClipboardItem(item)]);
        },
        [html, text] as const,
      )
      .then(() => press('Control+v'));

  const table = (rows: string) => `<table><tbody>${rows}</tbody></table>`;
  const TABLE = table('<tr><td>inside</td><td></td></tr>');

  // Each part contains the word "inside" once, at the end of a line, where the test types. A third
  // string is given where the saved markup may differ but look the same: the empty paragraph
  // between two numbered lists, for example, is dropped. Without it the part has to come back
  // character for character.
  test.each([
    ['a break in a cell', table('<tr><td>a<br>inside</td><td>b</td></tr><tr><td>c</td><td>d</td></tr>')],
    [
      'paragraphs in a cell',
      table('<tr><td><p>a</p><p><b>inside</b></p></td><td><ul><li>b</li></ul></td></tr>'),
    ],
    [
      'merged cells',
      table('<tr><td colspan="2">a</td><td rowspan="2">inside</td></tr><tr><td></td><td>&nbsp;</td></tr>'),
    ],
    [
      'headings, widths and blanks between tags',
      '<table id="t" class="wide" style="width: 80%">\n <caption>a</caption>\n <colgroup><col width="90"></colgroup>\n <thead><tr><th scope="col">b &amp;\n c</th></tr></thead>\n <tbody><tr><td>\n  inside\n </td></tr></tbody>\n</table>',
    ],
    [
      'a table in a table, and one after it',
      table(`<tr><td>a${TABLE}</td></tr>`) + table('<tr><td>b</td></tr>'),
    ],
    ['rules', '<hr><hr><p>inside</p><hr>'],
    [
      'lists that Quill would count anew',
      '<ol start="4"><li>a</li></ol><ol><li>b</li></ol><ul><li>c<br>inside</li></ul>',
    ],
    [
      'unknown things',
      '<!-- note --><style>p { color: red }</style><iframe src="//other.example"></iframe><dl><dt>a</dt><dd><x-part no="7">inside</x-part></dd></dl>',
    ],
    [
      'foreign formats',
      '<h2 id="top">a</h2><p style="font-size: 22px">b <mark>inside</mark></p><pre>\n\n<b>c</b>\n</pre>',
    ],
    ['blanks and an empty last line', '<p>&nbsp;a&nbsp; b&nbsp;</p><p>4&nbsp;bar\u3000inside</p><p><br></p>'],
    ['an empty line after a table', `${TABLE}<p><br></p>`],
    [
      'its own formats',
      '<p class="ql-direction-rtl"><span class="ql-size-huge">a</span><span class="ql-font-serif">b</span></p><ol><li>c<ul><li>inside</li></ul></li></ol><pre>\n\nd\n  e\n</pre>',
    ],
    [
      'numbered lists with an empty paragraph between them',
      '<ol><li>a</li></ol><p></p><ol><li>inside</li></ol>',
      '<ol><li>a</li></ol><ol><li>inside</li></ol>',
    ],
    [
      'unseen blanks at the edges of formats',
      '<p><em> a </em> b <strong> c</strong>\n<u> </u></p><ul>\n<li><s>d </s>&nbsp;inside</li>\n</ul>',
      '<p><em>a </em>b <strong>c</strong></p><ul><li><s>d&nbsp;</s> inside</li></ul>',
    ],
    ['lowered letters in raised ones', '<p>e<sup>a<sub>1</sub></sup> inside</p>'],
  ])('changes one letter and nothing else in a text with %s', async (...[, part, sameLooking = part]) => {
    await edit(`<p>outside</p>${part}`);
    const html = `<p>outside</p>${sameLooking}`;
    // The first letter goes into the paragraph before the part, which shows that the part survives
    // a change elsewhere. The second goes into the part itself.
    await goToEndOf('outside');
    await press('x');
    await saved().toBe(html.replace('outside', 'outsidex'));
    await goToEndOf('inside');
    await press('y');
    await saved().toBe(html.replace('outside', 'outsidex').replace('inside', 'insidey'));
  });

  const control = (name: string) => kit.page.locator(`.ql-toolbar ${name}`).first();
  const row = (cell: string) => table(`<tr><td rowspan="2">${cell}</td><td>b</td></tr>`);

  // The last four of the six letters in "inside" are selected, so "in" has to keep its former
  // look. Pressing Control+b, Control+u, Control+z and then italic gives
  // in<strong><em>side</em></strong>, as the undo takes back the underline alone. Where bold is
  // removed from an element with a lang attribute, a span carries the attribute on.
  test.each([
    ['inside', ['Control+b', 'Control+i'], 'in<strong><em>side</em></strong>'],
    ['inside', ['.ql-underline', '.ql-strike', '.ql-underline'], 'in<s>side</s>'],
    ['inside', ['Control+b', 'Control+u', 'Control+z', '.ql-italic'], 'in<strong><em>side</em></strong>'],
    ['inside', ['Enter', 'a', 'Shift+ArrowLeft', '.ql-bold'], 'in<br><strong>a</strong>'],
    ['inside', ['Control+b', 'x', 'Control+z'], 'in<strong>side</strong>'],
    ['<sub>inside</sub>', ['[value=super]'], '<sub>in</sub><sup>side</sup>'],
    [
      '<b lang="en"><i>inside</i></b>',
      ['.ql-bold'],
      '<b lang="en"><i>in</i></b><span lang="en"><i>side</i></span>',
    ],
    [
      '<p><u><font size="5">inside</font></u></p>',
      ['.ql-clean'],
      '<p><u><font size="5">in</font></u>side</p>',
    ],
    [
      'inside',
      ['.ql-color .ql-picker-label', '.ql-color [data-value="#e60000"]'],
      'in<span style="color: rgb(230, 0, 0);">side</span>',
    ],
    [
      '<span style="background-color: red">inside</span>',
      ['.ql-background .ql-picker-label', '.ql-background .ql-picker-item:not([data-value])'],
      '<span style="background-color: red">in</span>side',
    ],
  ])('formats the last letters of a cell with %s by %j', async (cell, steps, formatted) => {
    await edit(row(cell));
    await goToEndOf('inside');
    await press(...Array<string>(4).fill('Shift+ArrowLeft'));
    // A step that begins with a letter is a key; one that begins with a dot or a bracket is a
    // selector for a control in the toolbar.
    for (const step of steps) await (/^\w/.test(step) ? press(step) : control(step).click());
    await saved().toBe(row(formatted));
  });

  test.each([
    ['[value=bullet]', '<ul><li>a</li></ul>'],
    ['.ql-code-block', '<pre>\na\n</pre>'],
  ])('adds no line between tables and rules when %s is given to a whole text', async (name, line) => {
    // Neighbouring tables and rules have no line between them, so any line the editor keeps there
    // for its own use would show up in the saved text.
    await edit(`<p>a</p>${TABLE}${TABLE}<hr><hr>`);
    await goToEndOf('a');
    await press('Control+a');
    await control(name).click();
    await saved().toBe(`${line}${TABLE}${TABLE}<hr><hr>`);
  });

  test('takes lines, pasted words and undo in a cell, and the keys walk through a table', async () => {
    await edit(TABLE);
    await goToEndOf('inside');
    await press('Enter', 'a');
    await saved().toBe(TABLE.replace('inside', 'inside<br>a'));
    // A single undo takes back both the line break and the letter.
    await press('Control+z');
    await saved().toBe(TABLE);

    // Eight presses for six letters: the two left over must neither leave the cell nor harm the
    // table. Tab then moves to the second cell.
    await press(...Array<string>(8).fill('Backspace'), 'b', 'Tab');
    // The HTML and the plain text differ on purpose. The cell ends up with &lt;c&gt;, so in a cell
    // the plain text is what gets pasted.
    await paste('<p><img src="x">c</p>', '<c>');
    // ArrowRight leaves the last cell for a line after the table, where d is written. Home and
    // ArrowLeft return to that cell, the first Shift+Tab goes to the cell before it, and the
    // second to a line before the table, which takes the e.
    await press('ArrowRight', 'd', 'Home', 'ArrowLeft', 'Shift+Tab', 'Shift+Tab', 'e');
    await saved().toBe(`<p>e</p>${table('<tr><td>b</td><td>&lt;c&gt;</td></tr>')}<p>d</p>`);
  });

  test('deletes a table only at the second press, and brings it back by undo and by paste', async () => {
    const html = `<p>before</p>${TABLE}<p>after</p>`;
    await edit(html);
    await goToEndOf('before');
    await press('Delete');
    // The first press only marks the table, and the second is sent once the mark is visible.
    await area().locator('.is-marked').waitFor();
    await press('Delete');
    await saved().toBe('<p>before</p><p>after</p>');
    await press('Control+z');
    await saved().toBe(html);

    await goToEndOf('after');
    // Backspace at the start of the line marks the table before it; selecting everything and
    // cutting then empties the text down to one blank line.
    await press('Home', 'Backspace', 'Control+a', 'Control+x');
    await saved().toBe('<p><br></p>');
    await press('Control+v');
    await saved().toBe(html);

    await goToEndOf('before');
    // Delete on the new empty line removes that line and not the table below it.
    await press('Enter', 'Delete');
    await saved().toBe(html);
    // The pasted paragraph joins the line "before", and the rule loses its handler.
    await paste(`<p>!</p><hr onclick="steal()">${table('<tr><th colspan="2">a<br>b</th></tr>')}`, '');
    // Two partial checks leave open what stands between the pasted table and the older one.
    await saved().toContain(`<p>before!</p><hr>${table('<tr><th colspan="2">a<br>b</th></tr>')}`);
    await saved().toContain(`${TABLE}<p>after</p>`);
  });

  test('takes a letter in place of a selection that reaches back to a table', async () => {
    await edit(`${TABLE}<p>after</p>`);
    await goToEndOf('after');
    // The selection runs from the end of the line up into the table, but the letter may replace
    // just the words of the line.
    await press('Shift+ArrowUp', 'x');
    await saved().toBe(`${TABLE}<p>x</p>`);
  });

  test('removes the formatting of a selection, and leaves its tables and pictures', async () => {
    const picture = '<img src="https://other.example/a.png">';
    const page = await edit(`<h2><em>before</em></h2>${TABLE}<hr><ul><li><u>after</u>${picture}</li></ul>`);
    await goToEndOf('before');
    await press('Control+a');
    await page.locator('.ql-clean').first().click();
    // Heading, list, emphasis and underline become plain paragraphs, while the table, the rule and
    // the picture stay as they are.
    await saved().toBe(`<p>before</p>${TABLE}<hr><p>after${picture}</p>`);
  });

  test('is left by Escape and Tab, from a line and from a cell, and by Tab alone on the way past', async () => {
    await edit(`<p>line</p>${TABLE}`);
    for (const words of ['line', 'inside']) {
      await goToEndOf(words);
      // Tab has a use of its own inside the text, such as walking through cells, so Escape comes
      // first to let it move the focus out.
      await press('Escape', 'Tab');
      expect(await area().evaluate((text) => text.matches(':focus-within'))).toBe(false);
    }
    await press('Shift+Tab');
    expect(await area().evaluate((text) => text.matches(':focus-within'))).toBe(true);
    // Nothing was clicked or typed since the focus came back, so Tab leads out without Escape.
    await press('Tab');
    expect(await area().evaluate((text) => text.matches(':focus-within'))).toBe(false);
    await saved().toBe(`<p>line</p>${TABLE}`);
  });

  test('in a dialog, takes the Escape that leaves the text or closes a list, and no other', async () => {
    const page = await edit('<p>line</p>');
    await page.getByRole('button', { name: 'Write a note' }).click();
    const dialog = page.getByRole('dialog');
    await dialog.locator('.ql-color .ql-picker-label').click();
    // This Escape closes the colour list alone; the next step needs the dialog to be still open.
    await press('Escape');
    await dialog.getByText('line', { exact: true }).click();
    await press('Escape', 'Tab');
    expect(await page.locator(':focus').textContent()).toBe('Save');
    // The focus is now on a button outside the text, so the same key closes the dialog.
    await press('Escape');
    await dialog.waitFor({ state: 'detached' });
  });

  test('changes and removes a link by its tooltip', async () => {
    const page = await edit('<p><a href="https://other.example/a">manual</a></p>');
    await area().getByText('manual').click();
    await page.getByRole('button', { name: 'Edit' }).press('Enter');
    await page.getByRole('textbox', { name: 'Link address' }).fill('https://other.example/b');
    await page.getByRole('button', { name: 'Apply' }).click();
    await saved().toContain('href="https://other.example/b"');

    // Puts the caret back inside the link, so that its tooltip offers the button to remove it.
    await press('Home', 'ArrowRight');
    await page.getByRole('button', { name: 'Remove link' }).click();
    await saved().toBe('<p>manual</p>');
  });
});
