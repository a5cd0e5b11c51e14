/*
 * Each sentence of three sample talks is deleted in turn, and the minutes that withoutTakenOut
 * returns are searched for it. The minutes are made once per talk, from the full transcript, so
 * they are older than each deletion. The document as JSON and the summary are joined into one
 * string, which lets one search cover both.
 */
import { create, toJsonString } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { SummarizeDocumentSchema } from '../../src/schema/gen/summary/v1/document_pb';
import { TranscriptSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { recordScript } from '../minutes/fixtures/script';
import { tidesLecture } from '../minutes/fixtures/tidesLecture';
import { splitSentences } from '../minutes/material';
import { minutesOf } from '../minutes/minutes';
import { withoutTakenOut } from './stillSaid';

/**
 * Chinese puts no spaces between words, so this talk depends on the word segmenter and on the full
 * stop "。".
 */
const chineseMeeting = recordScript({
  title: '新产品的价格',
  startedAt: '2026-03-02T09:00:00+08:00',
  timeZone: 'Asia/Shanghai',
  self: '王芳',
  charactersPerSecond: 4,
  lines: [
    ['王芳', '今天的会议是为了决定新产品的价格。'],
    ['李明', '我们决定把价格定为九十九元。上海的办公室要关掉。'],
    ['王芳', '好的。我周五之前把合同发给客户。'],
    ['李明', '我明天给供应商打电话。风险是交货可能会推迟。'],
  ],
});

test.each([
  ['a meeting', productMeeting],
  ['a lecture', tidesLecture],
  ['a meeting in Chinese', chineseMeeting],
])('whichever sentence of %s is deleted, others read it nowhere, and most of the minutes', (_what, talk) => {
  const { segments } = talk;
  const now = new Date();
  const about = { documentId: '1', momentId: '1', startedAt: now, generatedAt: now };
  const minutes = minutesOf({ in: 'transcript', segments }, about);
  const read = ({ document, summary }: Pick<typeof minutes, 'document' | 'summary'>) =>
    toJsonString(SummarizeDocumentSchema, document) + summary;
  const whole = read(minutes);
  let found = 0;
  for (const line of segments)
    for (const { spoken } of splitSentences(line.text)) {
      const text = line.text.replace(spoken, '').trim();
      // A line that held nothing but the sentence is dropped, so both changed and deleted lines
      // are tried.
      const left = segments.map((one) => (one === line ? { ...one, text } : one)).filter((one) => one.text);
      // Somebody else has said the same.
      if (left.some((one) => one.text.includes(spoken))) continue;
      // Without userEdited the minutes would come back untouched.
      const transcript = create(TranscriptSchema, { segments: left, userEdited: true });
      const shown = read(withoutTakenOut(minutes, transcript, { [line.segmentId]: line.text }));
      expect(shown).not.toContain(spoken);
      // Minutes emptied altogether would pass the check above, but not this one.
      expect(shown.length).toBeGreaterThan(whole.length / 2);
      if (whole.includes(spoken)) found += 1;
    }
  // Sentences that the minutes never quoted prove little, so at least four must have been in them
  // word for word.
  expect(found).toBeGreaterThan(3);
});
