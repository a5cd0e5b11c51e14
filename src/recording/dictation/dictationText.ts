// Where dictated words meet written ones.

/** Also a finished sentence: what was dictated before ends with a full stop. */
const endsWord = /[\p{L}\p{N}\])}.,:;!?]$/u;
const beginsWord = /^[\p{L}\p{N}([“]/u;

/** The field's text with what was dictated after it. */
export function joinDictationText(baseline: string, text: string): string {
  return endsWord.test(baseline) && beginsWord.test(text) ? `${baseline} ${text}` : baseline + text;
}

/** The characters between the refined text and the words as they were said. */
export function dictationEditDistance(refined: string, raw: string): number {
  const columns = Array.from(raw);
  let row = columns.map((_, index) => index + 1);
  let column = 0;
  for (const character of refined) {
    column += 1;
    let diagonal = column - 1;
    let left = column;
    row = row.map((above, index) => {
      const cost = Math.min(above + 1, left + 1, diagonal + (columns[index] === character ? 0 : 1));
      diagonal = above;
      left = cost;
      return cost;
    });
  }
  return row.at(-1) ?? column;
}
