// The card around every section: icon, title, count and marks, and a body that folds away.
import { ChevronDown } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { SummarySectionKind, SummarySectionRecord } from '../../api/records/summaryDocument';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { readStoredJson, writeStoredJson } from '../../core/util/storage';
import { useWholeTexts } from './ClampedText';
import { sectionKindIcons } from './sectionKinds';
// Before the stylesheets of the sections, which build on them.
import './summary.css';
import './pieces.css';

/** Kinds, not sections: who folds the topics away wants none of them, in any summary. */
const collapsedKindsKey = 'parlevo.summary.collapsed';

function collapsedSummaryKinds(): Set<unknown> {
  const stored = readStoredJson(collapsedKindsKey);
  return new Set(Array.isArray(stored) ? stored : []);
}

interface SummarySectionShellProps {
  section: SummarySectionRecord;
  kind: SummarySectionKind;
  count?: number | string;
  children: ReactNode;
}

export function SummarySectionShell({ section, kind, count, children }: SummarySectionShellProps) {
  const { t } = useTranslation();
  const [collapsed, setCollapsed] = useState(() => collapsedSummaryKinds().has(kind));
  const Icon = sectionKindIcons[kind];

  function toggle() {
    const kinds = collapsedSummaryKinds();
    if (collapsed) kinds.delete(kind);
    else kinds.add(kind);
    writeStoredJson(collapsedKindsKey, [...kinds]);
    setCollapsed(!collapsed);
  }

  const icon = <Icon size={17} strokeWidth={2.1} aria-hidden="true" />;
  return (
    <section className={`pv-final-summary-shell is-${kind}`}>
      <h3 className="pv-final-summary-section-header">
        <button
          type="button"
          className="pv-final-summary-section-toggle"
          aria-expanded={!collapsed}
          onClick={toggle}
        >
          <span className="pv-final-summary-section-label">
            <SkinSlot
              name="summary.icon"
              kind={kind}
              tone="pv-final-summary-heading-icon"
              fallback={<span className="pv-summary-icon pv-final-summary-heading-icon">{icon}</span>}
            >
              {icon}
            </SkinSlot>
            <span>{section.title || t(`summary.sectionTitle.${kind}`)}</span>
          </span>
          <span className="pv-final-summary-section-actions">
            {count !== undefined && <span className="pv-final-summary-section-count">{count}</span>}
            {(section.origin === 'user_edited' || section.needs_review) && (
              <span className="pv-final-summary-section-status">
                {section.origin === 'user_edited' && <span>{t('summary.edited')}</span>}
                {section.needs_review && <span className="is-urgent">{t('summary.needsReview')}</span>}
              </span>
            )}
            <ChevronDown size={17} className="pv-final-summary-collapse-icon" aria-hidden="true" />
          </span>
        </button>
      </h3>
      {!collapsed && <SectionBody>{children}</SectionBody>}
    </section>
  );
}

function SectionBody({ children }: { children: ReactNode }) {
  const body = useWholeTexts<HTMLDivElement>();
  return (
    <div ref={body} className="pv-final-summary-section-content">
      {children}
    </div>
  );
}
