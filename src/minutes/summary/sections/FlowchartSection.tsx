import { ChevronDown } from 'lucide-react';
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SummarySectionShell } from '../SummarySectionShell';
import './flowchart.css';

export function FlowchartSection({ section }: { section: SummarySectionOf<'flowchart'> }) {
  const { t } = useTranslation();
  const { nodes, edges } = section;
  const titles = new Map(nodes.map(({ id, title }) => [id, title]));
  const transitions = edges.flatMap(({ from, to, label }) => {
    const [source, target] = [titles.get(from), titles.get(to)];
    return source && target ? [{ source, target, label }] : [];
  });
  return (
    <SummarySectionShell section={section} kind="flowchart">
      <div className="pv-summary-flow">
        {nodes.map(({ id, title, content, type }, index) => (
          <Fragment key={id}>
            {index > 0 && (
              <ChevronDown
                size={13}
                strokeWidth={2.25}
                className="pv-summary-flow__arrow"
                aria-hidden="true"
              />
            )}
            <div className={`pv-summary-flow__node is-${type}`}>
              <div className="pv-summary-flow__head">
                <span className="pv-summary-title">
                  <InlineMarkdown text={title} />
                </span>
                <span className="pv-summary-flow__type">{t(`labels.nodeType.${type}`)}</span>
              </div>
              {content && (
                <div className="pv-summary-lines">
                  <InlineMarkdown text={content} />
                </div>
              )}
            </div>
          </Fragment>
        ))}
      </div>
      {transitions.length > 0 && (
        <>
          <hr className="pv-divider" />
          <h4 className="pv-summary-subheading">{t('summary.edges')}</h4>
          <ul className="pv-summary-transitions">
            {transitions.map(({ source, target, label }, index) => (
              <li key={index}>
                {source} <span className="pv-accent-text">→</span> <strong>{target}</strong>
                {label && <span className="pv-faint">（{label}）</span>}
              </li>
            ))}
          </ul>
        </>
      )}
    </SummarySectionShell>
  );
}
