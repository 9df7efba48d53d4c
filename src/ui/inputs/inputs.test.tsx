// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { use, useState } from 'react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { KitContext } from '../kit.ts';
import { MultiSelectList } from './MultiSelectList.tsx';
import { SelectList } from './SelectList.tsx';
import { ServiceNumberField } from './ServiceNumberField.tsx';
import { StyledTextField } from './StyledTextField.tsx';
import { TagInput } from './TagInput.tsx';
import { takeAllDigits } from './takeAllDigits.ts';

afterEach(cleanup);

const entry = (id: string, title: string, subtitle?: string) => ({ id, title, subtitle, content: { id } });
const station = entry('1', 'Pump station', 'North hall');
const valve = entry('2', 'Valve');
const shownNames = () => screen.queryAllByRole('checkbox').map((box) => box.getAttribute('aria-label'));
const search = (value: string) => fireEvent.change(screen.getByRole('searchbox'), { target: { value } });

it('a password is pasted without the blanks around it, and typed with them', async () => {
  function Password() {
    const [value, setValue] = useState('');
    const onChange = ({ target }: { target: { value: string } }) => setValue(target.value);
    return <StyledTextField autoComplete="new-password" value={value} onChange={onChange} />;
  }
  render(<Password />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  await userEvent.click(field);
  await userEvent.paste(' Secret 1 ');
  expect(field.value).toBe('Secret 1');
  await userEvent.type(field, ' x ');
  expect(field.value).toBe('Secret 1 x ');
});

it('a number gets the wide digits of an input method once, when they are confirmed', () => {
  takeAllDigits(document);
  const change = vi.fn<(digits: string) => void>();
  render(<ServiceNumberField label="Number" length={9} value="" onChange={change} />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  for (const data of ['１', '１２']) {
    const composing = { data, isComposing: true, bubbles: true };
    fireEvent(field, new InputEvent('beforeinput', composing));
    fireEvent.input(field, { ...composing, target: { value: data } });
  }
  expect([field.value, change.mock.calls]).toEqual(['１２', []]);
  fireEvent(field, Object.assign(new Event('compositionend', { bubbles: true }), { data: '１２' }));
  expect(change.mock.calls).toEqual([['12']]);
});

describe('MultiSelectList', () => {
  const list = (
    content: Parameters<typeof MultiSelectList>[0]['content'],
    onChange = vi.fn<() => void>(),
  ) => <MultiSelectList content={content} selected={['2']} onChange={onChange} />;

  it('searches titles and subtitles, also in entries that come or change later, and sorts by title', () => {
    const { rerender } = render(list([station, valve]));
    for (const text of ['STATION', 'Háll']) {
      search(text);
      expect(shownNames()).toEqual(['Pump station, North hall']);
    }
    rerender(list([{ ...station, title: 'Pump hall' }, entry('3', 'Hall crane'), valve]));
    expect(shownNames()).toEqual(['Hall crane', 'Pump hall, North hall']);
    search('zz');
    expect(screen.getByText('reusable.list.noDataFallback')).toBeTruthy();
  });

  it('tells of a row once; a row with a picture only by its box', () => {
    const onChange = vi.fn<() => void>();
    const onPicture = vi.fn<() => void>();
    const avatar = { alt: 'Portrait', src: 'data:,', onClick: onPicture };
    render(list([station, { ...valve, avatar }], onChange));
    fireEvent.click(screen.getByText('Pump station'));
    fireEvent.click(screen.getByText('Valve'));
    fireEvent.click(screen.getByRole('button', { name: 'Portrait' }));
    expect([onChange.mock.calls, onPicture.mock.calls.length]).toEqual([[[{ id: '1' }]], 1]);
    fireEvent.click(screen.getByRole('checkbox', { name: 'Valve' }));
    expect(onChange).toHaveBeenLastCalledWith({ id: '2' });
  });

  it('is one stop for Tab; the arrows lead past what is fixed, and Tab back to where they were', () => {
    const fixed = { ...entry('3', 'Seal'), disabled: true };
    const { rerender } = render(list([station, fixed, valve]));
    const boxes = screen.getAllByRole('checkbox');
    const stops = () => boxes.filter((box) => box.tabIndex === 0);
    expect(stops()).toEqual([boxes[0]]);
    act(() => boxes[0]!.focus());
    fireEvent.keyDown(boxes[0]!, { key: 'ArrowDown' });
    expect([document.activeElement, ...stops()]).toEqual([boxes[2], boxes[2]]);
    // A tick brings the same entries anew.
    rerender(list([station, fixed, valve].map((each) => ({ ...each }))));
    expect(stops()).toEqual([boxes[2]]);
  });

  it('draws only what can be seen of thousands, and begins each search and each team at the top', () => {
    const people = Array.from({ length: 5000 }, (_, index) => entry(`${index}`, `Person ${index}`));
    const ofTeam = (id: string) => (
      <MultiSelectList content={people} selected={[]} onChange={() => {}} selectedFilter={{ id, text: id }} />
    );
    const { rerender } = render(ofTeam('all'));
    expect(shownNames().length).toBeLessThan(30);
    const scroll = () => {
      const rows = screen.getAllByRole('list')[0]!;
      rows.scrollTop = 4000 * 64;
      fireEvent.scroll(rows);
      expect(shownNames()).toContain('Person 4000');
    };
    scroll();
    rerender(ofTeam('press line'));
    expect(shownNames()[0]).toBe('Person 0');
    scroll();
    search('nobody');
    search('');
    expect(shownNames()[0]).toBe('Person 0');
    search('Person 4999');
    expect(shownNames()).toEqual(['Person 4999']);
  });
});

it('an embedded SelectList stays open after a choice', () => {
  const items = [
    { id: 'de', text: 'German' },
    { id: 'fr', text: 'French' },
  ];
  const onSelect = vi.fn<() => void>();
  render(<SelectList embed items={items} selectedItem={items[0]!} onSelect={onSelect} />);
  expect(screen.queryByRole('button', { name: 'French' })).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: 'German' }));
  fireEvent.click(screen.getByRole('button', { name: 'French' }));
  expect(onSelect).toHaveBeenCalledWith(items[1]);
  expect(screen.getByRole('button', { name: 'French' })).toBeTruthy();
});

it('TagInput has what is typed as its last tag, with and without Enter, but never blanks', async () => {
  let tags: string[] = [];
  function Form() {
    const [value, setValue] = useState(['pump', 'hall']);
    tags = value;
    return <TagInput value={value} onChange={setValue} />;
  }
  render(<Form />);
  const user = userEvent.setup();
  const field = screen.getByRole<HTMLInputElement>('combobox');
  await user.type(field, 'valve');
  expect([tags, screen.queryByText('valve')]).toEqual([['pump', 'hall', 'valve'], null]);
  await user.type(field, '{Enter}  {Enter}valve {Enter}');
  expect([tags, screen.getAllByText('valve').length]).toEqual([['pump', 'hall', 'valve'], 1]);

  await user.type(field, 'oil');
  fireEvent.click(screen.getAllByTestId('CancelIcon')[0]!);
  expect([tags, field.value.trim()]).toEqual([['hall', 'valve', 'oil'], 'oil']);
  await user.clear(field);
  expect(tags).toEqual(['hall', 'valve']);
  // One that is there already.
  await user.type(field, 'valves{Backspace}{Backspace}');
  expect(tags).toEqual(['hall', 'valve', 'valv']);
});

it('on glasses a press takes a tag away', () => {
  const onChange = vi.fn<(tags: string[]) => void>();
  const OnGlasses = () => (
    <KitContext value={{ ...use(KitContext), isVuzix: true }}>
      <TagInput value={['pump', 'hall']} onChange={onChange} />
    </KitContext>
  );
  render(<OnGlasses />);
  fireEvent.click(screen.getByText('pump'));
  expect(onChange).toHaveBeenCalledWith(['hall']);
});
