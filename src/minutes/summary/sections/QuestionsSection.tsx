import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { Disc, DividedList, Marked, SummaryChip } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function QuestionsSection({ section }: { section: SummarySectionOf<'questions'> }) {
  const { t } = useTranslation();
  const { questions } = section;
  return (
    <SummarySectionShell section={section} kind="questions" count={questions.length}>
      <DividedList>
        {questions.map(({ question, answer, sources }, index) => (
          <SourceLink key={index} sources={sources}>
            <Marked mark={<Disc>Q</Disc>}>
              <div className="pv-summary-title">
                <InlineMarkdown text={question} />
              </div>
              {answer === undefined && <SummaryChip tone="warn">{t('summary.stillOpen')}</SummaryChip>}
            </Marked>
            {answer !== undefined && (
              <Marked mark={<Disc accent>A</Disc>}>
                <ClampedText text={answer} />
              </Marked>
            )}
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
