// What English speakers say that they talk about: the purpose of a meeting, its next point, a subject that is only named.
import { contentWords } from './englishWords';
import type { Reading } from './language';
import { capitalised } from '../wording';

const purpose =
  /\b(?:goal|purpose|aim|point|objective) (?:of|for) (?:this|the|today['’]s|our) (?:\w+ )?(?:meeting|call|session|talk|workshop|lecture|class|recording|interview|survey|visit|conversation)(?: today)? is (?:to )?(.+)$|^(?:today,? )(?:we|i)(?: want to| will| are going to| am going to|['’]ll|['’]re going to|['’]m going to| need to|['’]d like to) (?:talk about|discuss|look at|decide|go through|cover|learn about|speak about) (.+)$|^we(?:['’]re| are) here (?:today )?to (.+)$|^this is (?:the|our|a) (?!last |worst |\w+est )(.*\b(?:meeting|call|workshop|lecture|class|session)\b.*)$/is;
const subject =
  /^(?:let['’]s|let us|we['’]ll|shall we|i['’]d like to|i want to|we should|now)(?: \w+)? ?(?:move on to|start with|begin with|go on to|go on with|continue with|turn to|talk about|jump to|get to) (.+)$|^(?:(?:the )?(?:last|next|first|second|third|fourth|final) (?:point|item|topic|thing|agenda item|subject)(?: on (?:the|our) (?:list|agenda))?|next up)(?:,| is|:) (.+)$/is;

export function readPurpose(words: string): Reading | undefined {
  const goal = purpose.exec(words);
  if (!goal) return undefined;
  const [, aim = '', spokenAbout = '', reason = '', event = ''] = goal;
  // "Talk about the party" names a subject, "decide what to buy" doesn't.
  const [, named = ''] = /^(?:talk about|discuss|speak about) (.+)$/i.exec(aim || reason) ?? [];
  const stated = aim || spokenAbout || reason || event;
  const about = shortSubject(named || spokenAbout || event);
  const purposeOfAll = stated.replace(/\.$/, '').replace(/, and to (?=\w)/gi, ', and ');
  return { does: 'state purpose', purpose: capitalised(purposeOfAll), subject: about };
}

export function readSubject(words: string): Reading | undefined {
  const next = subject.exec(words);
  return next ? { does: 'open subject', subject: shortSubject(next[1] ?? next[2] ?? '') } : undefined;
}

function shortSubject(words: string): string {
  const about = words
    .replace(
      /^(?:the (?:next|first|second|third|last) (?:point|item|topic|thing)[,:]? ?(?:which is |is )?)/i,
      '',
    )
    .replace(/^(?:the|our|a|an|some) /i, '')
    .replace(/(?:[.,;:!?]| (?:and then|because|where|which|so|first|now|today|quickly)\b).*$/i, '')
    .trim();
  const mostWords = 7;
  const isWhole = !/(?:^|\s)(?:an?|the|for|of|to|with|on|in|and|or|our|my|your|mr|ms|mrs|dr)$/i.test(about);
  return isWhole && contentWords(about).length > 0 && about.split(' ').length <= mostWords ? about : '';
}

const doing =
  /\b(?:i|you|he|she|it|they|we|there|who|what|this|that|is|are|was|were|am|has|have|had|do|does|did|can|could|will|would|should|may|might|must|thanks?|next|question|sorry|point|slide|anyway|bye|now|moving|see|go|look|wait)\b|['’](?:s|re|ve|ll|m|d)\b/i;

/** "The fifteenth", "two euros a ticket": nobody does anything in it. */
export function isOnlyNamed(words: string): boolean {
  return !doing.test(words);
}

const leadsToHeading =
  /^(?:(?:okay|ok|right|so|now|and|next|well|oh|yes|yeah|good|great|fine|lovely|last (?:thing|one|point)(?: from me)?|(?:what|anything) else|which (?:brings|reminds|leads) (?:us|me)(?: to)?|can (?:i|we) (?:(?:just|please|quickly) )?(?:bring up|do|talk about|raise)|what about|how about|then)\b[,.:]? ?)+/i;

const noHeading =
  /^(?:an?|(?:last|this|next) \w+|in|on|at|by|with|for|from|of|to|or|not?|any\w*|some\w*|every\w*|very|too|so|good|nice|poor|bad|new business|which|that|like|middle|half|whoever|waste|man|huh|goodness|fair|ooh|through|no+|(?:my |oh )?(?:dear|hell|god|christ|heavens)|\w+ed|(?:ask|tell|go|get|put|take|give|make|keep|come|let) \w+)\b|^[\w]+ty-\w+$|\b(?:him|her|them|me|us|on|to|out|up|off|in|too|news|says|said|thing|understood|\w+(?:ed|ly|ous|ful|[ai]ble|iant|al|ic))$/i;

/** "Okay. The budget." "Next, the drains." */
export function headingIn(text: string): string {
  const named = text
    .replace(leadsToHeading, '')
    .replace(/^\p{Lu}\p{L}+, (?=(?:the|your|our) )/u, '')
    .replace(/(?:,? (?:then|first|please|next|now))?[.?!]+$/i, '')
    .replace(/^(?:the|our|my|your) /i, '');
  const mostWords = 3;
  const isShort = named.split(' ').length <= mostWords && !/[,;:]/.test(named);
  const isHeading = isShort && isOnlyNamed(named) && !noHeading.test(named) && contentWords(named).length > 0;
  return isHeading ? named : '';
}
