import { expect, test } from 'vitest';
import {
  buildMarkdownFile,
  classifyUploadKind,
  deriveComposeTitle,
  isAudioOrVideoFile,
} from './captureFiles';

test('a file is what its type says, else its name, else what was asked for', () => {
  const kinds = [
    { name: 'clip.MOV', type: '' },
    { name: 'talk', type: 'audio/webm' },
    { name: 'scan.PDF', type: '' },
    { name: 'pdf', type: '' },
    { name: 'photo.heic', type: 'application/octet-stream' },
  ].map((file) => [classifyUploadKind(file, 'image'), isAudioOrVideoFile(file)]);
  expect(kinds).toEqual([
    ['image', true],
    ['audio', true],
    ['pdf', false],
    ['pdf', false],
    ['image', false],
  ]);
});

test.each([
  ['  Two\n\nlines  ', '', 'Two lines'],
  ['', 'https://host/files/annual-report-final.pdf', 'host/files/annual-r….pdf'],
  ['', '', 'Note'],
  ['My colleague Anna Berg draws the map', '', 'My colleague Anna Berg…'],
  ['Tomorrow: Donaudampfschifffahrt', '', 'Tomorrow: Donaudampfsch…'],
  [`${'a'.repeat(22)}🎈🎈`, '', `${'a'.repeat(22)}…`],
])('the title of %j and %j', (text, uri, title) => {
  expect(deriveComposeTitle(text, uri, 'Note')).toBe(title);
});

test('a note becomes a file under a name that every system takes', () => {
  const names = ['a/b:c?..', '...', 'é'.repeat(80)].map((title) => buildMarkdownFile(title, ' x ').name);
  expect(names).toEqual(['a b c.md', 'text-record.md', `${'é'.repeat(60)}.md`]);
});
