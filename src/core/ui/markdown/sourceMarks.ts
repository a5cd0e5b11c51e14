// Finds the marks that tell where a statement comes from: " [2]" at the end of a paragraph or of an item of a list.

/** What is needed here of a node of the parsed text. */
interface TextNode {
  type: string;
  value?: string;
  children?: TextNode[];
  data?: { hName: string };
}

const marksAtEnd = /(?:\s*\[\d{1,3}\])+$/;

/** Keeps the mark on the line of the word before it. */
const wordJoiner = '\u2060';

/** A plugin for the Markdown parser: each mark becomes a `sup` element around its number. */
export function sourceMarks() {
  return markStatements;
}

function markStatements({ type, children }: TextNode): void {
  children?.forEach(markStatements);
  const last = children?.at(-1);
  const marks = type === 'paragraph' ? marksAtEnd.exec(last?.value ?? '') : null;
  if (!marks || last?.type !== 'text') return;
  last.value = last.value!.slice(0, marks.index) + wordJoiner;
  for (const [number] of marks[0].matchAll(/\d+/g))
    children!.push({ type: 'source', data: { hName: 'sup' }, children: [{ type: 'text', value: number }] });
}
