// Writes a plain PDF: a page for each text, the first line of each as its heading.

const pageSize = { width: 595, height: 842 };
/**
 * In points, like the page size, which is A4.
 */
const margin = 64;
const lineHeight = 20;

/** Letters of western languages only: the font is the reader's own. */
export function pdfOf(pages: readonly string[]): Uint8Array {
  const font = 3;
  const firstPage = 4;
  // Objects are numbered by their place in the list below: catalog 1, page tree 2, font 3. Then
  // each text takes two, the page and its content, so pages are 4, 6, 8 and contents 5, 7, 9.
  const pageNumbers = pages.map((_, index) => firstPage + 2 * index);
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pageNumbers.map((number) => `${number} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((text, index) => {
      const content = contentOf(text);
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${pageSize.width} ${pageSize.height}] /Resources << /Font << /F ${font} 0 R >> >> /Contents ${firstPage + 2 * index + 1} 0 R >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ];
    }),
  ];

  let file = '%PDF-1.4\n';
  // The table at the end needs the byte at which each object starts. Counting characters works
  // because latin1 writes one byte for each; the stream lengths rely on that too.
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}

function contentOf(text: string): string {
  const [heading = '', ...lines] = text.trim().split('\n');
  // Brackets delimit a text in PDF, so they and the backslash get a backslash in front: `a(b)`
  // becomes `a\(b\)`.
  const shown = (line: string) => `(${line.replace(/[\\()]/g, '\\$&')}) Tj`;
  // Moves are relative, and y grows upwards: the heading stands at 842 - 64 - 20 = 758, the first
  // line at 718, the next at 698. Long lines aren't wrapped, and a long text doesn't go on to
  // another page.
  return [
    `BT /F 20 Tf ${margin} ${pageSize.height - margin - 20} Td ${shown(heading)}`,
    `/F 12 Tf 0 -${lineHeight * 2} Td`,
    ...lines.map((line) => `${shown(line)} 0 -${lineHeight} Td`),
    'ET',
  ].join('\n');
}
