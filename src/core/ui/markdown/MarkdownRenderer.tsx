import { memo, useMemo, type ComponentType, type PropsWithChildren } from 'react';
import ReactMarkdown, { type Components } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { safeHref } from '../../util/safeHref';
import { blocksOf } from './blocks';
import { sourceMarks } from './sourceMarks';

interface MarkdownRendererProps {
  text: string;
  form: 'full' | 'inline' | 'cards';
  List?: ComponentType<PropsWithChildren>;
  Item?: ComponentType<PropsWithChildren>;
  SourceMark?: ComponentType<PropsWithChildren>;
}

const plugins = [remarkGfm];
const pluginsWithMarks = [remarkGfm, sourceMarks];

const shared: Components = {
  a: ({ href, children }) => (
    <a href={href || undefined} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ),
  // Loading it would tell a stranger's server who reads this, and when.
  img: ({ alt }) => <span>{alt}</span>,
  // A wide table scrolls by itself instead of widening the page.
  table: ({ children }) => (
    <div className="pv-chat-md__table" tabIndex={0}>
      <table>{children}</table>
    </div>
  ),
};

const inline: Components = { ...shared, p: ({ children }) => children };

/** A line that begins hundreds of quotes or lists inside one another. Nobody writes so, and browsers fail at it. */
const nestedTooDeeply = /^(?:[ \t>]|(?:[-+*]|\d{1,9}[.)])[ \t]){400}/m;

export default function MarkdownRenderer({ text, form, List, Item, SourceMark }: MarkdownRendererProps) {
  const components = useMemo<Components>(() => {
    if (form === 'inline') return inline;
    if (SourceMark) return { ...shared, sup: SourceMark };
    return List && Item ? { ...shared, ul: List, ol: List, li: Item } : shared;
  }, [form, List, Item, SourceMark]);

  if (nestedTooDeeply.test(text))
    return form === 'inline' ? text : <p className="pv-chat-md__plain">{text}</p>;
  const blocks = form === 'inline' ? [text] : blocksOf(text);
  return blocks.map((block, index) => (
    <Block key={index} text={block} components={components} hasMarks={SourceMark !== undefined} />
  ));
}

interface BlockProps {
  text: string;
  components: Components;
  hasMarks: boolean;
}

const Block = memo(function Block({ text, components, hasMarks }: BlockProps) {
  return (
    <ReactMarkdown
      remarkPlugins={hasMarks ? pluginsWithMarks : plugins}
      components={components}
      skipHtml
      urlTransform={(address) => safeHref(address, { mail: true }) ?? ''}
    >
      {text}
    </ReactMarkdown>
  );
});
