// Markdown as the service and the assistant write it. The renderer is loaded when the first text is shown. Until then, and in a
// tab that is older than the last deployment, the words stand there without the signs. Raw HTML and remote pictures are never
// shown, and links open only safe addresses.
import { lazy, memo, Suspense, type ComponentType, type PropsWithChildren } from 'react';
import { importEventually } from '../util/importing';
import { plainLinesOfMarkdown } from '../util/plainMarkdown';

const loadRenderer = () => importEventually(() => import('./markdown/MarkdownRenderer'));
const MarkdownRenderer = lazy(loadRenderer);

/** For a page that will show such texts soon: on a slow network the first would stand there as it was written. */
export function fetchMarkdown(): void {
  void loadRenderer();
}

interface MarkdownProps {
  text: string;
  className?: string;
  /** Draws the mark behind a statement, " [2]", around its number; without it such marks are text like any other. */
  SourceMark?: ComponentType<PropsWithChildren>;
}

/** A whole text with headings, lists and tables, in the style of long reading. */
export const Markdown = memo(function Markdown({ text, className = '', SourceMark }: MarkdownProps) {
  return (
    <div className={`pv-chat-md ${className}`}>
      <Suspense fallback={<p className="pv-chat-md__plain">{plainLinesOfMarkdown(text)}</p>}>
        <MarkdownRenderer text={text} form="full" SourceMark={SourceMark} />
      </Suspense>
    </div>
  );
});

/** Whatever could mean something in Markdown: signs, addresses, paragraphs, and how a line of a list begins. */
const markedUp = /[*_`~[\]<>&\\|#@]|:\/\/|www\.|\n\s*\n| {2}\n|^(?: {4}|\t|\s*(?:[-+=]+|\d+[.)])(?:\s|$))/m;

/** Emphasis, code and links within a line; paragraphs give up their box. */
export const InlineMarkdown = memo(function InlineMarkdown({ text }: { text: string }) {
  // Most texts are plain, and a summary shows hundreds of them.
  if (!markedUp.test(text)) return text;
  return (
    <Suspense fallback={plainLinesOfMarkdown(text)}>
      <MarkdownRenderer text={text} form="inline" />
    </Suspense>
  );
});

interface MarkdownCardsProps {
  text: string;
  /** Around the items of a list. */
  List: ComponentType<PropsWithChildren>;
  Item: ComponentType<PropsWithChildren>;
}

/** A whole text whose lists are drawn by the caller, as cards for instance. */
export const MarkdownCards = memo(function MarkdownCards({ text, List, Item }: MarkdownCardsProps) {
  return (
    <Suspense fallback={<p className="pv-chat-md__plain">{plainLinesOfMarkdown(text)}</p>}>
      <MarkdownRenderer text={text} form="cards" List={List} Item={Item} />
    </Suspense>
  );
});
