import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type {
  PracticeItem as PracticeItemRecord,
  SummarySectionOf,
} from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ChipRow, DividedList, SummaryChip } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function PracticeSection({ section }: { section: SummarySectionOf<'practice'> }) {
  const { items } = section;
  return (
    <SummarySectionShell section={section} kind="practice" count={items.length}>
      <DividedList>
        {items.map((item) => (
          <SourceLink key={item.id} sources={item.sources}>
            <PracticeItem item={item} />
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}

function PracticeItem({ item }: { item: PracticeItemRecord }) {
  const { t } = useTranslation();
  const [explained, setExplained] = useState(false);
  const { type, difficulty, question, options, answer, explanation } = item;
  const correct = answer.kind === 'choice' ? answer.correct_ids : [];
  return (
    <>
      <ChipRow>
        <SummaryChip tone="brand">{t(`labels.practiceType.${type}`)}</SummaryChip>
        {difficulty && <SummaryChip>{t(`labels.practiceDifficulty.${difficulty}`)}</SummaryChip>}
      </ChipRow>
      <div className="pv-summary-title pv-summary-lines">
        <InlineMarkdown text={question} />
      </div>
      {options.length > 0 && (
        <ol className="pv-summary-options">
          {options.map(({ id, content }, index) => (
            <li key={id} className={correct.includes(id) ? 'is-correct' : ''}>
              <span className="pv-summary-options__letter">{String.fromCharCode(65 + index)}</span>
              <span>
                <InlineMarkdown text={content} />
                {correct.includes(id) && ' ✓'}
              </span>
            </li>
          ))}
        </ol>
      )}
      {answer.kind === 'text' && (
        <div className="pv-summary-lines">
          <strong className="pv-accent-text">{t('summary.answer')}</strong>
          <InlineMarkdown text={answer.text} />
        </div>
      )}
      {explanation && (
        <>
          <button
            type="button"
            className="pv-text-action pv-summary-explain"
            aria-expanded={explained}
            onClick={() => setExplained(!explained)}
          >
            {t(explained ? 'summary.hideExplanation' : 'summary.viewExplanation')}
          </button>
          {explained && (
            <div className="pv-summary-explanation pv-summary-lines">
              <InlineMarkdown text={explanation} />
            </div>
          )}
        </>
      )}
    </>
  );
}
