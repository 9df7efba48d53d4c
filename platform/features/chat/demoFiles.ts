export const GAUGE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 360" width="960" height="720" font-family="sans-serif" text-anchor="middle">
<rect width="480" height="360" fill="#3d4852"/><rect x="222" y="300" width="36" height="60" fill="#b08d57"/>
<circle cx="240" cy="170" r="140" fill="#fafafa" stroke="#aab2ba" stroke-width="14"/>
<path d="M162 248a110 110 0 1 1 156 0" fill="none" stroke="#222" stroke-width="14" pathLength="251" stroke-dasharray="1 9"/>
<g font-size="18"><text x="184" y="236">0</text><text x="240" y="98">125</text><text x="290" y="236">250</text><text x="240" y="225">bar</text></g>
<path d="M223 180L326 119" stroke="#c20016" stroke-width="6" stroke-linecap="round"/><circle cx="240" cy="170" r="12" fill="#222"/>
</svg>`;

type Page = [title: string, lines: string[]];

/** One page with a title and some lines of plain letters. */
export const pdfOf = (...page: Page): string => pdfOfPages([page]);

export function pdfOfPages(pages: Page[]): string {
  const numberOf = (page: number) => 4 + 2 * page;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${pages.map((_, page) => `${numberOf(page)} 0 R`).join(' ')}] /Count ${pages.length} >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
    ...pages.flatMap(([title, lines], page) => {
      const text = `BT /F1 22 Tf 72 760 Td (${title}) Tj /F1 13 Tf 0 -16 Td 26 TL ${lines.map((line) => `(${line}) '`).join(' ')} ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${numberOf(page) + 1} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
      ];
    }),
  ];
  let pdf = '%PDF-1.4\n';
  let places = '0000000000 65535 f \n';
  for (const [index, object] of objects.entries()) {
    places += `${String(pdf.length).padStart(10, '0')} 00000 n \n`;
    pdf += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const size = objects.length + 1;
  return `${pdf}xref\n0 ${size}\n${places}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF\n`;
}
