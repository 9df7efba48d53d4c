/** All that style sheets say about the drawings of this folder. */
const PROPERTIES = [
  'color',
  'display',
  'fill',
  'fill-opacity',
  'font-family',
  'font-size',
  'font-weight',
  'stroke',
  'stroke-dasharray',
  'stroke-opacity',
  'stroke-width',
  'text-decoration-line',
];

/**
 * What has a meaning on the page alone; the looks that came from class and style are written out
 * as attributes instead.
 */
const LOCAL = /^(class|style|role|tabindex|aria-.*|data-.*)$/;

/** Other programs know no colours with an opacity inside. */
function paint(element: Element, property: string, value: string) {
  // `rgba(0, 0, 255, 0.5)` becomes `rgb(0, 0, 255)` with an opacity of 0.5, multiplied by the one
  // already set; values of another form pass unchanged.
  const [, colour, opacity] = /^rgba\((.+), ([\d.]+)\)$/.exec(value) ?? [];
  element.setAttribute(property, colour ? `rgb(${colour})` : value);
  if (opacity) {
    const own = Number(element.getAttribute(`${property}-opacity`) ?? 1);
    element.setAttribute(`${property}-opacity`, String(Number(opacity) * own));
  }
}

/**
 * Climbs from the element itself to the nearest one whose background isn't wholly transparent.
 */
function groundBehind(element: Element | null): string {
  for (; element; element = element.parentElement) {
    const { backgroundColor } = getComputedStyle(element);
    if (!/^(transparent|rgba\(.+, 0\)|)$/.test(backgroundColor)) return backgroundColor;
  }
  return 'white';
}

/** The text of an SVG file that looks by itself as the drawing does on this page. */
function writeDrawing(drawing: SVGSVGElement): string {
  // The copy is not in the document, so computed styles are read from the original. Both lists run
  // in document order, which pairs them by index as long as nothing is added to the copy; the
  // ground therefore comes last.
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  const copies = [copy, ...copy.querySelectorAll('*')];
  for (const [index, element] of [drawing, ...drawing.querySelectorAll('*')].entries()) {
    const own = copies[index]!;
    const style = getComputedStyle(element);
    // `attributes` is live: removing from it while walking it would skip some, hence the array.
    for (const { name } of [...own.attributes]) if (LOCAL.test(name)) own.removeAttribute(name);
    for (const property of PROPERTIES) {
      const value = style.getPropertyValue(property);
      if (value) own.setAttribute(property.replace('-line', ''), value);
    }
    // After the loop, since paint multiplies by the opacities set there.
    for (const property of ['fill', 'stroke']) paint(own, property, style.getPropertyValue(property));
  }
  const [width, height] = [drawing.getAttribute('width')!, drawing.getAttribute('height')!];
  copy.setAttribute('viewBox', `0 0 ${width} ${height}`);
  const ground = document.createElementNS(copy.namespaceURI, 'rect');
  ground.setAttribute('width', '100%');
  ground.setAttribute('height', '100%');
  paint(ground, 'fill', groundBehind(drawing));
  copy.prepend(ground);
  return new XMLSerializer().serializeToString(copy);
}

export const drawingFile = (drawing: SVGSVGElement): Blob =>
  new Blob([writeDrawing(drawing)], { type: 'image/svg+xml;charset=utf-8' });

/** The chart as a JPEG picture, to be printed: on white in both themes, and twice as fine. */
export async function pictureFile(drawing: SVGSVGElement): Promise<Blob> {
  // The class must be on while the computed styles are read. No await comes before its removal, so
  // the page isn't painted with it.
  drawing.classList.add('is-on-paper');
  const text = writeDrawing(drawing);
  drawing.classList.remove('is-on-paper');
  const picture = new Image();
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`;
  await picture.decode();
  const canvas = document.createElement('canvas');
  canvas.width = picture.naturalWidth * 2;
  canvas.height = picture.naturalHeight * 2;
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  // `toBlob` gives null when it can't make the picture, which becomes a rejection here.
  return new Promise((done, fail) =>
    canvas.toBlob((file) => (file ? done(file) : fail(new Error('No picture was made.'))), 'image/jpeg', 1),
  );
}
