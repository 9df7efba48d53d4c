/*
 * Writes the demo catalogue into the records: first the categories, then the machines with drawn
 * avatars, generated texts and sections. It saves straight to the tables, past the checks and the
 * link keeping that requests go through. Therefore its last step copies the links in the sections
 * to the instructions and models, and it reaches just those that are stored by then.
 */
import type { WrittenSection } from '../../../../src/protocol/products.ts';
import type { Records } from '../../../core/records.ts';
import { enableForDemoTeams, SERVICE_CENTER } from '../../account/demo.ts';
import { DEMO_GEARBOX } from '../../cad/demo/demo.ts';
import { openModels } from '../../cad/table.ts';
import { demoMediaFiles } from '../../files/demoMediaFiles.ts';
import { pdfOfPages } from '../../files/demoPdf.ts';
import { FILTER, POWER_UNIT } from '../../instructions/demo/pictures.ts';
import pressureRelease from '../../instructions/demo/pressureRelease.webm?inline';
import { openInstructions } from '../../instructions/table.ts';
import { openCategories, openProducts, referencesTo, type StoredProduct } from '../table.ts';
import { CATEGORIES, MACHINES, type Words } from './catalogue.ts';
import { drawIcon, type DemoIcon } from './icons.ts';

type AddFile = ReturnType<typeof demoMediaFiles>;

const SVG = 'image/svg+xml';

const localized = ([en, de]: Words) => ({ en, de });

/**
 * Lists a category and its ancestors from the inside out: 'hydraulics' gives ['hydraulics',
 * 'drives']. The recursion ends at a category without a parent, so a circle in `CATEGORIES` would
 * never end.
 */
const withAncestors = (id?: string): string[] => (id ? [id, ...withAncestors(CATEGORIES[id]?.parent)] : []);

/**
 * The content is spread last, so it replaces the empty lists. Descriptions are HTML and the texts
 * go in as they stand, which is what lets `maintenance` pass its <strong>.
 */
const section = (
  id: string,
  name: Words,
  [en, de]: Words,
  content?: Partial<WrittenSection>,
): WrittenSection => ({
  id,
  name: localized(name),
  description: { en: `<p>${en}</p>`, de: `<p>${de}</p>` },
  files: [],
  instructions: [],
  models: [],
  linkButtons: [],
  ...content,
});

/**
 * The id is fixed, so a machine can have one such section at most, as ids have to differ within a
 * product.
 */
const maintenance = (hours: number, content?: Partial<WrittenSection>) =>
  section(
    'maintenance',
    ['Maintenance', 'Wartung'],
    [
      `Every <strong>${hours} hours</strong>. Switch off and secure against restarting first.`,
      `Alle <strong>${hours} Stunden</strong>. Vorher abschalten und gegen Wiedereinschalten sichern.`,
    ],
    content,
  );

/**
 * The sections of each machine. Machines that aren't listed have a word on their maintenance. What is linked here is
 * open to all who see products.
 */
const sectionsWith = (add: AddFile): Record<string, WrittenSection[]> => ({
  'power-unit': [
    maintenance(2000, { instructions: ['filter-change'], models: [DEMO_GEARBOX] }),
    section(
      'documents',
      ['Pictures and documents', 'Bilder und Dokumente'],
      ['As delivered.', 'Stand der Auslieferung.'],
      {
        files: [
          add('power-unit.svg', SVG, POWER_UNIT),
          add('return-filter.svg', SVG, FILTER),
          add(
            'pressure-release.webm',
            'video/webm',
            Buffer.from(pressureRelease.replace(/.*,/, ''), 'base64'),
          ),
          add(
            'data-sheet.pdf',
            'application/pdf',
            pdfOfPages([
              ['Power unit HP 180: data sheet', ['Pressure: 180 bar', 'Flow: 45 l/min', 'Tank: 250 l']],
            ]),
          ),
        ],
        linkButtons: [
          { label: 'Spare parts', url: 'https://example.com/hp-180/parts' },
          { label: 'Oil chart', url: 'example.com/oils' },
        ],
      },
    ),
  ],
});

/**
 * Overwrites the references of each stored instruction and model with what the sections say. The
 * gearbox model, linked in one section, gets [{ id: 'power-unit', sections: ['maintenance'] }].
 */
function mirrorLinks(records: Records, products: StoredProduct[]) {
  const { heads } = openInstructions(records);
  const models = openModels(records);
  for (const head of heads.all()) {
    heads.save({ ...head, productReferences: referencesTo(head._id, 'instructions', products) });
  }
  for (const model of models.all()) {
    models.save({ ...model, productReferences: referencesTo(model._id, 'models', products) });
  }
}

export function addDemoCatalogue(records: Records) {
  enableForDemoTeams(records, 'PRODUCTS');
  enableForDemoTeams(records, 'PRODUCTS_CARE', [SERVICE_CENTER]);
  const [categories, products] = [openCategories(records), openProducts(records)];

  // The key `productId` marks the files as belonging to the catalogue, even with null as its
  // value, because `isProductFile` asks for the key alone.
  const add = demoMediaFiles(records, 'product', { productId: null, sendFile: true });
  const avatarOf = (icon: DemoIcon) => ({
    ...add(`${icon}.svg`, SVG, drawIcon(icon)),
    width: 256,
    height: 256,
  });
  // Building the sections also adds the files of the power unit, so this runs once, outside the
  // loop over the machines.
  const sections = sectionsWith(add);

  // A category without a parent is stored with null, the same value that `checkedCategory` gives
  // it.
  for (const [_id, { name, icon, parent = null }] of Object.entries(CATEGORIES)) {
    categories.save({ _id, name: localized(name), avatar: avatarOf(icon), parentCategory: parent });
  }
  // German texts get a decimal comma, so 5.5 appears as 5,5 kW. Replacing the first point is
  // enough, as a number has no second one.
  for (const [_id, { name, icon, category, description, power, weight }] of Object.entries(MACHINES)) {
    products.save({
      _id,
      avatar: avatarOf(icon),
      name: localized(name),
      description: localized(description),
      detailedDescription: {
        en: `<ul><li>Rated power: ${power} kW</li><li>Weight: ${weight} kg</li></ul>`,
        de: `<ul><li>Nennleistung: ${String(power).replace('.', ',')} kW</li><li>Gewicht: ${weight} kg</li></ul>`,
      },
      sections: sections[_id] ?? [maintenance(1000)],
      categories: withAncestors(category),
    });
  }
  // Has to come last, because the references are gathered from the stored products.
  mirrorLinks(records, products.all());
}
