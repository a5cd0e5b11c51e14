import { expect, test } from 'vitest';
import type { ProfileThoughtRecord } from '../../../api/records/profile';
import { radarLabel, radarTopicsOf } from './radar';
import { thoughtTrail } from './trailEntries';

const topic = (name: string, mention_count = 1) => ({ name, score: 50, mention_count });
const thought = (thought_id: string, about: string): ProfileThoughtRecord => ({
  thought_id,
  topic: about,
  content: thought_id,
  evidence: [],
});

test('the radar has two to six topics that were spoken of', () => {
  const names = (list: string[]) => radarTopicsOf(list.map((name) => topic(name))).map(({ name }) => name);
  expect(names(['a', '其他'])).toEqual([]);
  expect(radarTopicsOf([topic('a'), topic('b', 0)])).toEqual([]);
  expect(names(['a', ' 其他 ', 'b', 'c', 'd', 'e', 'f', 'g'])).toEqual(['a', 'b', 'c', 'd', 'e', 'f']);
  expect(['Meeting', 'Mountain'].map(radarLabel)).toEqual(['Meeting', 'Mounta…']);
});

test('the trail names each thought once, and keeps to the chosen topic', () => {
  const [map, secondMap, fog] = [thought('1', 'Map'), thought('2', 'Map'), thought('3', 'Fog')];
  const profile = {
    thought_groups: [
      { group_id: 'a', name: 'Maps', headline: 'On maps', thoughts: [map!, secondMap!] },
      { group_id: 'b', name: 'Weather', thoughts: [fog!] },
    ],
    thoughts: [map!, thought('4', ''), fog!],
  };
  const shown = (name?: string) =>
    thoughtTrail(profile, name).map((entry) =>
      entry.kind === 'group' ? entry.group.thoughts.length : [entry.groupName, entry.thought.thought_id],
    );
  expect(shown()).toEqual([2, ['Weather', '3'], [undefined, '4']]);
  expect(shown('ｍａｐ ')).toEqual([2]);
  expect(shown('Snow')).toEqual([]);
});
