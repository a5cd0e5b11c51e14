/*
 * Checks the suggestions against their English texts, which is why the language is started first:
 * which topics and goals are chosen, in what order, and when there are none at all.
 */
import { beforeAll, expect, test } from 'vitest';
import type { ProfileRecord } from '../../../api/records/profile';
import { startLanguage } from '../../../core/language/i18n';
import { chatSuggestions } from './chatSuggestions';

beforeAll(() => startLanguage('en'));

const empty = { thoughts: [], fact_count: 0, goals: [], relations: [] } as unknown as ProfileRecord;
const about = (...topics: string[]) => topics.map((topic) => ({ topic }));

test('proposes what the memory knows something about', () => {
  // Two of these six are left: the first is a generic name, the third repeats the second but for
  // case and a blank, the fourth is empty, and Maps comes after the limit of two.
  const thoughts = about('其他', 'Fog cards', 'fog cards ', '', 'Huts', 'Maps');
  const goals = [
    { title: 'Learn Norwegian', status: 'paused' },
    { title: ' Walk to work ', status: 'active' },
  ];
  expect(chatSuggestions({ ...empty, thoughts, goals } as ProfileRecord, false)).toEqual([
    'What have I said about "Fog cards"?',
    'What have I said about "Huts"?',
    'How is "Walk to work" going?',
    'Summarize my recent thoughts',
  ]);
  // No thoughts or goals, so the four generic prompts fill the list.
  expect(chatSuggestions({ ...empty, fact_count: 1 }, false)).toHaveLength(4);
  expect(chatSuggestions(empty, true)).toHaveLength(4);
  expect(chatSuggestions(empty, false)).toEqual([]);
});
