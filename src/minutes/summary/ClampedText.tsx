// Long texts show their first lines, and the rest when asked.
import { useLayoutEffect, useRef, useState, type CSSProperties, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { InlineMarkdown, Markdown } from '../../core/ui/Markdown';

/** Of Chinese, in the narrowest column. */
const charactersPerLine = 22;

interface ClampedProps {
  text: string;
  lines?: number;
  className?: string;
}

export function ClampedText({ text, lines = 4, className = '' }: ClampedProps) {
  return (
    <Clamped text={text} lines={lines} className={`pv-clamped--text ${className}`}>
      <InlineMarkdown text={text} />
    </Clamped>
  );
}

export function ClampedMarkdown({ text, lines = 6, className = '' }: ClampedProps) {
  return (
    <Clamped text={text} lines={lines} className={`pv-clamped--markdown ${className}`}>
      <Markdown text={text} />
    </Clamped>
  );
}

function Clamped({ text, lines, className, children }: Required<ClampedProps> & { children: ReactNode }) {
  const [expanded, setExpanded] = useState(false);
  if (!isLong(text, lines)) return <div className={className}>{children}</div>;
  return (
    <>
      <div
        className={`${className} ${expanded ? '' : 'is-clamped'}`}
        style={{ '--pv-lines': lines } as CSSProperties}
      >
        {children}
      </div>
      <ExpandToggle expanded={expanded} onToggle={() => setExpanded(!expanded)} />
    </>
  );
}

function ExpandToggle({ expanded, onToggle }: { expanded: boolean; onToggle: () => void }) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      className="pv-text-action pv-clamped__toggle"
      aria-expanded={expanded}
      onClick={onToggle}
    >
      {t(expanded ? 'summary.collapseText' : 'summary.expandText')}
    </button>
  );
}

function isLong(text: string, lines: number): boolean {
  return text.length > lines * charactersPerLine || text.split(/\r\n|\r|\n/, lines + 1).length > lines;
}

/**
 * Latin letters are half as wide as Chinese ones, and a column may be wide: most long texts fit into their lines. Those
 * are left whole, without a button that would show nothing more. One look for all texts of the element, at each width.
 */
export function useWholeTexts<Element extends HTMLElement>() {
  const container = useRef<Element>(null);
  useLayoutEffect(() => {
    const element = container.current!;
    let width = 0;
    function look() {
      if (element.clientWidth === width) return;
      width = element.clientWidth;
      const texts = [...element.querySelectorAll('.is-clamped')];
      for (const text of texts) text.removeAttribute('data-whole');
      const whole = texts.filter(({ scrollHeight, clientHeight }) => scrollHeight <= clientHeight + 1);
      for (const text of whole) text.setAttribute('data-whole', '');
    }
    look();
    const observer = new ResizeObserver(look);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return container;
}
