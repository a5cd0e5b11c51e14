import { memo, type ReactNode } from 'react';
import type { SummarySectionRecord } from '../../api/records/summaryDocument';
import { sectionToneClass } from './sectionKinds';
import { ChaptersSection } from './sections/ChaptersSection';
import { ConflictsSection } from './sections/ConflictsSection';
import { DecisionsSection } from './sections/DecisionsSection';
import { ExamplesSection } from './sections/ExamplesSection';
import { FlowchartSection } from './sections/FlowchartSection';
import { FullContentSection } from './sections/FullContentSection';
import { KnowledgePointsSection } from './sections/KnowledgePointsSection';
import { MeetingOverviewSection } from './sections/MeetingOverviewSection';
import { MindmapSection } from './sections/MindmapSection';
import { PracticeSection } from './sections/PracticeSection';
import { QuestionsSection } from './sections/QuestionsSection';
import { QuotesSection } from './sections/QuotesSection';
import { RisksSection } from './sections/RisksSection';
import { SpeakersSection } from './sections/SpeakersSection';
import { TableSection } from './sections/TableSection';
import { TimelineSection } from './sections/TimelineSection';
import { TodoSection } from './sections/TodoSection';
import { TopicsSection } from './sections/TopicsSection';

interface SummarySectionViewProps {
  section: SummarySectionRecord;
  /** Its place among the sections shown; decides the colour. */
  index?: number;
}

export const SummarySectionView = memo(function SummarySectionView({
  section,
  index = 0,
}: SummarySectionViewProps) {
  return (
    <div className={`pv-final-summary-section ${sectionToneClass(index)}`}>{sectionContent(section)}</div>
  );
});

function sectionContent(section: SummarySectionRecord): ReactNode {
  switch (section.kind) {
    case 'todo':
      return <TodoSection section={section} />;
    case 'full_content':
      return <FullContentSection section={section} />;
    case 'topics':
      return <TopicsSection section={section} />;
    case 'chapters':
      return <ChaptersSection section={section} />;
    case 'timeline':
      return <TimelineSection section={section} />;
    case 'flowchart':
      return <FlowchartSection section={section} />;
    case 'decisions':
      return <DecisionsSection section={section} />;
    case 'table':
      return <TableSection section={section} />;
    case 'quotes':
      return <QuotesSection section={section} />;
    case 'mindmap':
      return <MindmapSection section={section} />;
    case 'speakers':
      return <SpeakersSection section={section} />;
    case 'questions':
      return <QuestionsSection section={section} />;
    case 'knowledge_points':
      return <KnowledgePointsSection section={section} />;
    case 'examples':
      return <ExamplesSection section={section} />;
    case 'practice':
      return <PracticeSection section={section} />;
    case 'meeting_overview':
      return <MeetingOverviewSection section={section} />;
    case 'risks_issues':
      return <RisksSection section={section} />;
    case 'conflicts':
      return <ConflictsSection section={section} />;
    case 'knowledge_graph':
    case 'unknown':
      return null;
  }
}
