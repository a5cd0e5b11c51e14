// What minutes say in words of their own, so that it can be found by them.
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import type { SourceReference } from '../../src/schema/gen/summary/v1/source_pb';
import { unescaped } from '../minutes/wording';
import type { Passage } from './learn';
import { nameKey } from './names';
import type { Statement } from './recollections';

/** Those that rest on words which still stand there, and say more than these. */
export function statementsIn({ templates }: SummarizeDocument, passages: readonly Passage[]): Statement[] {
  const found = new Map<string, Statement>();
  const add = (markdown: string, sources: readonly SourceReference[]) => {
    const text = unescaped(markdown);
    const quote = sources[0]?.text ?? '';
    const said = quote && passages.find((passage) => passage.text.includes(quote));
    if (said && !repeats(text, [said.text, ...sources.map((source) => source.text)].join(' ')))
      found.set(nameKey(text), { text, quote });
  };
  for (const { template } of templates) {
    if (template.case === 'decisionsTemplate')
      for (const { title, reason, sources } of template.value.decisions)
        add([title, reason].filter(Boolean).join('. '), sources);
    if (template.case === 'todoTemplate')
      for (const { title, assigneeDisplayName: who, sources } of template.value.tasks)
        add([who, title].filter(Boolean).join(': '), sources);
    if (template.case === 'fullContentTemplate')
      for (const { items } of template.value.sections)
        for (const { text, sources } of items) add(text, sources);
  }
  return [...found.values()];
}

/** Most of its words are those that were said. */
function repeats(text: string, said: string): boolean {
  const most = 0.8;
  const known = new Set(wordsIn(said));
  const words = wordsIn(text);
  return words.filter((word) => known.has(word)).length >= words.length * most;
}

function wordsIn(text: string): string[] {
  return nameKey(text).match(/\p{Script=Han}|[\p{L}\p{N}]+/gu) ?? [];
}
