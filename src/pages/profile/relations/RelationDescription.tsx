/*
 * Shows a description cut short by its styles and offers a toggle only when the text really
 * overflows. While closed it measures once before paint and again whenever the paragraph changes
 * size; opening disconnects the observer and closing sets it up afresh.
 */
import { ChevronDown } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';

/** Two lines of it, and the rest when asked. */
export function RelationDescription({ text }: { text: string }) {
  const { t } = useTranslation();
  const paragraph = useRef<HTMLParagraphElement>(null);
  const [isCut, setCut] = useState(false);
  const [isOpen, setOpen] = useState(false);

  useLayoutEffect(() => {
    // While open the last isCut is kept as it was, and the button stays because the render also
    // tests isOpen.
    if (isOpen) return;
    const { current } = paragraph;
    // Both heights are rounded to whole pixels, so one pixel of difference is ignored: 41 against
    // 40 isn't cut, 42 is.
    const measure = () => setCut(current!.scrollHeight > current!.clientHeight + 1);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(current!);
    return () => observer.disconnect();
  }, [isOpen]);

  return (
    <div className="pv-relation__about">
      <p
        ref={paragraph}
        className={`pv-relation__description ${isOpen ? 'is-open' : ''}`}
        // So that the keyboard can scroll it.
        tabIndex={isOpen ? 0 : undefined}
      >
        {text}
      </p>
      {(isCut || isOpen) && (
        <button
          type="button"
          className="pv-text-action pv-relation__more"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          {t(isOpen ? 'summary.collapseText' : 'summary.expandText')}
          <ChevronDown size={14} aria-hidden="true" />
        </button>
      )}
    </div>
  );
}
