// Conversations are written here as one would write a play: "Maya: Good morning." An empty line is a longer pause.
import type { TranscriptSegment } from '../../../src/schema/gen/summary/v1/transcript_pb';
import { recordScript, type ScriptLine } from '../../minutes/fixtures/script';

/** The user of the sample data. */
export const user = { name: 'Maya Lindqvist', calledInChinese: '玛雅' };

/** By the name in front of the line; whoever is missing here is called like that. */
const fullNames: Record<string, string> = {
  Maya: user.name,
  Tom: 'Tom Okafor',
  Priya: 'Priya Raman',
  Jonas: 'Jonas Weller',
  Lena: 'Lena Brandt',
  Elin: 'Elin Aasen',
  Ingrid: 'Ingrid Solheim',
  Agnes: 'Agnes Morel',
  Noor: 'Noor Haddad',
  Rui: 'Rui Tavares',
};

export interface Talk {
  segments: TranscriptSegment[];
  durationMs: number;
}

const longPauseSeconds = 3;

export function talkOf(script: string): Talk {
  const isChinese = /\p{Script=Han}/u.test(script);
  const lines: ScriptLine[] = [];
  let pause: number | undefined;
  for (const line of script.trim().split('\n')) {
    const [, name = '', text = ''] = /^(.+?)[:：]\s*(.+)$/.exec(line.trim()) ?? [];
    if (text) lines.push([fullNames[name] ?? name, text, pause]);
    else if (line.trim()) throw new Error(`A line of a script has a speaker and words, not just "${line}"`);
    pause = text ? undefined : longPauseSeconds;
  }
  return recordScript({
    title: '',
    startedAt: new Date(0).toISOString(),
    timeZone: 'UTC',
    self: isChinese ? user.calledInChinese : user.name,
    charactersPerSecond: isChinese ? 4.5 : 14,
    lines,
  });
}
