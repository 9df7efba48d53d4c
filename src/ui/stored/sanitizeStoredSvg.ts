import purifier from 'dompurify';

import { cleanStyle, reachesOut } from './storedStyles.ts';

/** How shapes and letters are painted; nothing that places the drawing in the page. */
const PAINT =
  /^(?:fill|stroke|stop|flood|color|opacity|font|text|letter|clip|mask|marker|filter|paint|mix|display|visibility|transform|vector)/;
const ABSOLUTE_LENGTH = /^[\d.]+(?:px|[cm]m|in|p[ct])?$/;
const EMBEDDED_PICTURE = /^data:image\/(?:png|jpeg|gif|webp)[;,]/;

let drawings = 0;

function findShapes(svg: Element, selector: string): SVGElement[] {
  try {
    return [...svg.querySelectorAll<SVGElement>(selector)];
  } catch {
    return [];
  }
}

/** Drawing programs paint with style sheets, which would hold for the whole page: each shape takes its share. */
function takeInSheets(svg: Element): void {
  const rules = [...svg.ownerDocument.styleSheets].flatMap((sheet) => [...sheet.cssRules]);
  // What is put in front loses: the later rule wins, and the shape's own style over all.
  for (const rule of rules.toReversed()) {
    if (!(rule instanceof CSSStyleRule)) continue;
    for (const shape of findShapes(svg, rule.selectorText)) {
      shape.setAttribute('style', `${rule.style.cssText} ${shape.getAttribute('style') ?? ''}`);
    }
  }
}

/** Copies of copies multiply: a few lines would be millions of shapes. */
function dropCopiesOfCopies(svg: Element): void {
  const copies = [...svg.querySelectorAll('use')];
  const holders = new Set<string>();
  for (const copy of copies) {
    for (let part: Element | null = copy; part; part = part.parentElement) holders.add(`#${part.id}`);
  }
  for (const copy of copies) if (holders.has(copy.href.baseVal)) copy.remove();
}

/** Ids get a prefix, so that they are neither the app's nor another drawing's. */
function keepApart(shape: SVGElement, prefix: string): void {
  cleanStyle(shape, (property) => PAINT.test(property));
  for (const attribute of [...shape.attributes]) {
    const { localName, value } = attribute;
    const isReference = localName === 'href';
    if (localName === 'id') attribute.value = prefix + value;
    else if (isReference && /^#[^%]+$/.test(value) && shape.localName !== 'image') {
      attribute.value = `#${prefix}${value.slice(1)}`;
    } else if (isReference ? !EMBEDDED_PICTURE.test(value) : reachesOut(value)) {
      shape.removeAttributeNode(attribute);
    } else attribute.value = value.replace(/url\(["']?#/gi, (start) => start + prefix);
  }
}

/** Without a `viewBox` a drawing is cut off where it should shrink. */
function makeScalable(svg: SVGSVGElement): void {
  const size = (['width', 'height'] as const).map((side) =>
    ABSOLUTE_LENGTH.test(svg.getAttribute(side) ?? '') ? svg[side].baseVal.value : 0,
  );
  if (!svg.hasAttribute('viewBox') && size.every((length) => length > 0)) {
    svg.setAttribute('viewBox', `0 0 ${size.join(' ')}`);
  }
}

/** The first drawing of a stored text, as it may stand in the app's page: it neither acts nor loads anything. */
export function sanitizeStoredSvg(stored: string): SVGSVGElement | null {
  const found = new DOMParser().parseFromString(stored, 'text/html').querySelector('body > svg');
  if (!found) return null;
  takeInSheets(found);
  const svg = purifier
    .sanitize(found.outerHTML, {
      USE_PROFILES: { svg: true, svgFilters: true },
      ADD_TAGS: ['use'],
      FORBID_TAGS: ['a', 'style', 'animatecolor', 'animatemotion', 'animatetransform'],
      FORBID_ATTR: ['class', 'name', 'tabindex'],
      ALLOW_ARIA_ATTR: false,
      ALLOW_DATA_ATTR: false,
      SANITIZE_DOM: false,
      RETURN_DOM_FRAGMENT: true,
    })
    ?.querySelector('svg');
  if (!svg) return null;

  const prefix = `stored-svg-${++drawings}-`;
  for (const shape of [svg, ...svg.querySelectorAll<SVGElement>('*')]) keepApart(shape, prefix);
  dropCopiesOfCopies(svg);
  makeScalable(svg);
  return svg;
}
