// The quote beside the river: for a few seconds the words of one fragment, tied to it.
import { currentLanguage } from '../../../core/language/i18n';
import { memoryFragments } from './memoryFragments';
import type { Fragment } from './points';
import { isOpenPlace, placeWhisper, whisperWidth, type Box, type Stage } from './stage';

const whisperMs = 5200;

interface Whisper {
  show: (fragment: Fragment, stage: Stage) => void;
  /** Goes along with its fragment, as long as there is room. */
  follow: (stage: Stage) => void;
  hide: () => void;
  /** Where it stands, while it shows: nothing else is drawn there. */
  box: () => Box | undefined;
  /** The one that it is tied to. None while that can't be seen. */
  fragment: () => Fragment | undefined;
}

export function canBeQuoted(stage: Stage, { x, y }: Fragment): boolean {
  return isOpenPlace(stage, x, y, 28);
}

/**
 * @param element its children take the sentence, its second language and the code
 * @param onChange what is drawn around it no longer fits
 */
export function createWhisper(element: HTMLElement, onChange: () => void): Whisper {
  let tiedTo: Fragment | undefined;
  let box: Box | undefined;
  let height = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function write(texts: string[]) {
    for (const [index, line] of [...element.children].entries()) line.textContent = texts[index]!;
    height = element.offsetHeight;
  }

  /** Answers whether there is room. */
  function placeAt({ x, y }: Fragment, stage: Stage): boolean {
    // In a low window the stylesheet hides quotes.
    box = height > 0 ? placeWhisper(stage, x, y, height) : undefined;
    if (box) element.style.translate = `${box.left}px ${box.top}px`;
    return box !== undefined;
  }

  function hide() {
    clearTimeout(timer);
    const wasDrawn = tiedTo !== undefined;
    tiedTo = box = undefined;
    element.classList.remove('is-visible');
    // Or its thread would go on hanging there.
    if (wasDrawn) onChange();
  }

  return {
    show(fragment, stage) {
      const { zh, en, code } = memoryFragments[fragment.index]!;
      const isChinese = currentLanguage() === 'zh';
      const sentences = [isChinese ? zh : en, isChinese ? en : ''];
      element.firstElementChild!.setAttribute('lang', isChinese ? 'zh-CN' : 'en');
      element.style.width = `${whisperWidth(stage)}px`;
      write([...sentences, code]);
      if (!placeAt(fragment, stage)) {
        write([...sentences, '']);
        if (!placeAt(fragment, stage)) return hide();
      }
      tiedTo = canBeQuoted(stage, fragment) ? fragment : undefined;
      element.classList.add('is-visible');
      clearTimeout(timer);
      timer = setTimeout(hide, whisperMs);
      onChange();
    },
    follow(stage) {
      if (tiedTo && !(canBeQuoted(stage, tiedTo) && placeAt(tiedTo, stage))) hide();
    },
    hide,
    box: () => box,
    fragment: () => tiedTo,
  };
}
