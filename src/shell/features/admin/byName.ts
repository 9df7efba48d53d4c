const order = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });

export const byName = (a: { name?: string }, b: { name?: string }): number =>
  order.compare(a.name ?? '', b.name ?? '');
