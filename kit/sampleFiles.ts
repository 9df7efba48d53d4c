/** Files made on the spot, so that the viewers have something to show without an upload. */

function canvas(width: number, height: number) {
  const element = document.createElement('canvas');
  Object.assign(element, { width, height });
  return { element, pen: element.getContext('2d')! };
}

/** A plan with fine lines and small print, twelve megapixels unless it's made smaller. */
export async function makePicture(scale = 1): Promise<Blob> {
  const { element, pen } = canvas(4000 * scale, 3000 * scale);
  pen.scale(scale, scale);
  pen.fillStyle = '#f4f7fb';
  pen.fillRect(0, 0, 4000, 3000);
  pen.strokeStyle = '#2a4290';
  pen.fillStyle = '#1a2a5a';
  pen.font = '28px sans-serif';
  for (let row = 0; row < 9; row += 1) {
    for (let column = 0; column < 12; column += 1) {
      const [x, y] = [200 + column * 328, 200 + row * 324];
      for (let radius = 16; radius < 140; radius += 12) {
        pen.beginPath();
        pen.arc(x, y, radius, 0, 2 * Math.PI);
        pen.stroke();
      }
      pen.fillText(`Valve ${row + 1}-${column + 1}`, x - 60, y + 162);
    }
  }
  return new Promise((resolve) => element.toBlob((blob) => resolve(blob!)));
}

/** Three seconds of a turning wheel, small enough for a busy machine to record. */
export async function makeVideo(): Promise<Blob> {
  const { element, pen } = canvas(640, 360);
  const recorder = new MediaRecorder(element.captureStream());
  const pieces: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data));
  pen.lineWidth = 20;
  pen.strokeStyle = '#fff';
  pen.fillStyle = '#2a4290';
  const end = performance.now() + 3000;
  const draw = (now: number) => {
    pen.fillRect(0, 0, 640, 360);
    pen.beginPath();
    pen.arc(320, 180, 120, now / 300, now / 300 + 5);
    pen.stroke();
    if (now < end) requestAnimationFrame(draw);
    else recorder.stop();
  };
  recorder.start();
  requestAnimationFrame(draw);
  await new Promise((resolve) => recorder.addEventListener('stop', resolve));
  return new Blob(pieces, { type: 'video/webm' });
}

/** No password opens a document with this in its trailer. */
const LOCK = `/ID [<00> <00>] /Encrypt << /Filter /Standard /V 1 /R 2 /P -4 /O <${'0'.repeat(64)}> /U <${'0'.repeat(64)}> >>`;

export function makePdf(pageCount: number, { isLocked = false } = {}): Blob {
  const numbers = Array.from({ length: pageCount }, (_, index) => index + 1);
  const pageObject = (page: number) => 2 + page * 2;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pageCount} /Kids [${numbers.map((page) => `${pageObject(page)} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
    ...numbers.flatMap((page) => {
      const lines = Array.from(
        { length: 40 },
        (_, line) => `(Step ${line + 1}: tighten screw ${line + 1}.) '`,
      );
      const text = `BT /F1 32 Tf 60 760 Td (Page ${page}) Tj /F1 12 Tf 17 TL ${lines.join(' ')} ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${pageObject(page) + 1} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
      ];
    }),
  ];
  let file = '%PDF-1.7\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const end = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R ${isLocked ? LOCK : ''} >>\nstartxref\n${end}\n%%EOF\n`;
  return new Blob([file], { type: 'application/pdf' });
}
