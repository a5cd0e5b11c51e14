// The whole content as an outline: what was said, marked where it was a decision, a follow-up, a risk or a question.
import { CircleArrowRight, Dot, Waypoints, type LucideIcon } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type {
  ContentGroup,
  ContentItem,
  SummarySectionOf,
  SummarySectionRecord,
} from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedMarkdown } from '../ClampedText';
import { EvidenceList } from '../EvidenceList';
import { ChipRow, PersonChip, SummaryChip, type ChipTone } from '../pieces';
import { sectionKindIcons, sectionToneClass } from '../sectionKinds';
import { SummarySectionShell } from '../SummarySectionShell';
import './fullContent.css';

type MarkedKind = Exclude<ContentItem['kind'], 'normal'>;

const kinds: Record<MarkedKind, { icon: LucideIcon; tone: ChipTone }> = {
  decision: { icon: sectionKindIcons.decisions, tone: 'brand' },
  action: { icon: CircleArrowRight, tone: 'blue' },
  risk: { icon: sectionKindIcons.risks_issues, tone: 'danger' },
  question: { icon: sectionKindIcons.questions, tone: 'warn' },
};

export function FullContentSection({ section }: { section: SummarySectionOf<'full_content'> }) {
  return (
    <SummarySectionShell section={section as SummarySectionRecord} kind="full_content">
      {section.groups.length > 0 ? (
        section.groups.map((group, index) => <OutlineGroup key={index} group={group} index={index} />)
      ) : (
        <ClampedMarkdown text={section.content} />
      )}
    </SummarySectionShell>
  );
}

function OutlineGroup({ group, index }: { group: ContentGroup; index: number }) {
  return (
    <div className={`pv-final-summary-outline ${sectionToneClass(index)}`}>
      {group.title && (
        <div className="pv-final-summary-outline__label">
          <Waypoints size={17} aria-hidden="true" />
          <h4>{group.title}</h4>
        </div>
      )}
      <ul className="pv-final-summary-outline__items">
        {group.items.map((item, itemIndex) => (
          <li key={itemIndex} className="pv-final-summary-outline__row">
            <SourceLink sources={item.sources} className="pv-final-summary-outline__card" showIndicator>
              <OutlineItem item={item} />
            </SourceLink>
          </li>
        ))}
      </ul>
    </div>
  );
}

function OutlineItem({ item: { text, kind, assignee_hint, sources } }: { item: ContentItem }) {
  const { t } = useTranslation();
  const marked =
    kind === 'normal' ? undefined : { ...kinds[kind], label: t(`labels.contentItemKind.${kind}`) };
  return (
    <div className="pv-final-summary-outline__item">
      {marked ? (
        <span
          className={`pv-final-summary-outline__item-icon pv-summary-ink--${marked.tone}`}
          title={marked.label}
        >
          <marked.icon size={17} strokeWidth={2} aria-hidden="true" />
        </span>
      ) : (
        <span className="pv-final-summary-outline__item-icon">
          <Dot
            size={16}
            strokeWidth={1.8}
            className="pv-final-summary-outline__item-bullet"
            aria-hidden="true"
          />
        </span>
      )}
      <div>
        <div className="pv-summary-lines">
          <InlineMarkdown text={text} />
        </div>
        <ChipRow>
          {marked && <SummaryChip tone={marked.tone}>{marked.label}</SummaryChip>}
          {assignee_hint && <PersonChip name={assignee_hint} label={t('summary.assigneeHint')} />}
        </ChipRow>
        <EvidenceList sources={sources} />
      </div>
    </div>
  );
}
