/** A part or an assembly, as a STEP file lists it. */
export interface Product {
  name: string;
  /** How many solids it has of its own. */
  solids: number;
  /** What it is put together from, each as often as it is built in. */
  components: Product[];
}

interface Entity {
  kind: string;
  texts: string[];
  references: string[];
}

const ENTITY =
  /(#\d+)\s*=\s*(PRODUCT\w*|NEXT_ASSEMBLY_USAGE_OCCURRENCE|\w*SHAPE\w*|\w*BREP\w*)\s*\(([^';]*(?:'[^']*'[^';]*)*);/g;
const TEXT = /'((?:[^']|'')*)'/g;
const SOLIDS = new Set(['MANIFOLD_SOLID_BREP', 'BREP_WITH_VOIDS', 'FACETED_BREP']);

const lettersOf = (hex: string) => Buffer.from(hex.padStart(4, '0'), 'hex').swap16().toString('utf16le');

/** Letters beyond ASCII are written as their numbers, and a line may break anywhere. */
const decoded = (text: string) =>
  text
    .replaceAll(/[\r\n]/g, '')
    .replaceAll("''", "'")
    .replaceAll(/\\X2\\((?:[\dA-F]{4})+)\\X0\\/g, (_, hex: string) => lettersOf(hex))
    .replaceAll(/\\X\\([\dA-F]{2})/g, (_, hex: string) => lettersOf(hex))
    .replaceAll(/\\S\\(.)/g, (_, letter: string) => String.fromCharCode(letter.charCodeAt(0) + 128));

function entitiesIn(file: string) {
  const entities = new Map<string, Entity>();
  for (const [, id = '', kind = '', values = ''] of file.matchAll(ENTITY)) {
    const texts = [...values.matchAll(TEXT)].map(([, text = '']) => text);
    entities.set(id, { kind, texts, references: values.replaceAll(TEXT, '').match(/#\d+/g) ?? [] });
  }
  return entities;
}

/** The file's list of products. The reader of its shapes tells of two levels only, and not of the parts' names below. */
export function productsIn(file: string): Product[] {
  const entities = entitiesIn(file);
  const referencesOf = (id = '') => entities.get(id)?.references ?? [];
  const all = (wanted: string) =>
    [...entities.values()].flatMap(({ kind, references }) => (kind === wanted ? [references] : []));
  const products = new Map<string, Product>();

  function productOf(definition = '') {
    const [formation] = referencesOf(definition);
    const [number = '', name = ''] = entities.get(referencesOf(formation)[0] ?? '')?.texts ?? [];
    const product = products.get(definition) ?? { name: decoded(name || number), solids: 0, components: [] };
    products.set(definition, product);
    return product;
  }

  const solidsIn = (representation = '') =>
    referencesOf(representation).filter((item) => SOLIDS.has(entities.get(item)?.kind ?? '')).length;

  // The solids may stand in a second representation, which is tied to the product's own.
  const tied = new Map<string, number>();
  for (const [one = '', other = ''] of all('SHAPE_REPRESENTATION_RELATIONSHIP')) {
    tied.set(one, (tied.get(one) ?? 0) + solidsIn(other));
    tied.set(other, (tied.get(other) ?? 0) + solidsIn(one));
  }
  for (const [shape, representation = ''] of all('SHAPE_DEFINITION_REPRESENTATION')) {
    productOf(referencesOf(shape)[0]).solids += solidsIn(representation) + (tied.get(representation) ?? 0);
  }
  for (const [assembly, component] of all('NEXT_ASSEMBLY_USAGE_OCCURRENCE')) {
    productOf(assembly).components.push(productOf(component));
  }
  return [...products.values()];
}
