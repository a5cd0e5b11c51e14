import { useTranslation } from 'react-i18next';
import type { SummarySectionOf, SummaryTaskRecord } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { safeHref } from '../../../core/util/safeHref';
import { SourceLink } from '../../transcript/SourceLink';
import { dueDate, isPast } from '../dates';
import { ChipRow, DividedList, Marked, PersonChip, SummaryChip, TaskProgressBar } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';
import './todo.css';

export function TodoSection({ section }: { section: SummarySectionOf<'todo'> }) {
  const { tasks } = section;
  const done = tasks.filter(({ status }) => status === 'completed').length;
  return (
    <SummarySectionShell
      section={section}
      kind="todo"
      count={done > 0 ? `${done}/${tasks.length}` : tasks.length}
    >
      {done > 0 && <TaskProgressBar value={done} total={tasks.length} />}
      <DividedList>
        {tasks.map((task) => (
          <SourceLink key={task.id} sources={task.sources} className="pv-summary-task">
            <TaskRow task={task} />
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}

function TaskRow({ task }: { task: SummaryTaskRecord }) {
  const { t } = useTranslation();
  const { title, content, status, assignee, due_at, external_task } = task;
  const open = status === 'pending' || status === 'in_progress';
  const overdue = open && isPast(due_at);
  const mark =
    status === 'completed' ? (
      <span
        className="pv-summary-checkbox is-checked"
        role="img"
        aria-label={t('labels.taskStatus.completed')}
      >
        ✓
      </span>
    ) : (
      <span className="pv-summary-undone" />
    );
  return (
    <Marked mark={mark}>
      {title && title !== content && (
        <div className={`pv-summary-title ${open ? '' : 'is-settled'}`}>
          <InlineMarkdown text={title} />
        </div>
      )}
      <div className={`pv-summary-task__content ${open ? '' : 'is-settled'}`}>
        <InlineMarkdown text={content} />
      </div>
      <ChipRow>
        {(status === 'in_progress' || status === 'cancelled') && (
          <SummaryChip tone={status === 'in_progress' ? 'blue' : 'muted'}>
            {t(`labels.taskStatus.${status}`)}
          </SummaryChip>
        )}
        {assignee && <PersonChip name={assignee} />}
        {due_at && (
          <SummaryChip tone={overdue ? 'danger' : 'muted'}>
            {t('summary.due', { date: dueDate(due_at) })}
          </SummaryChip>
        )}
        {external_task && (
          <a
            className="pv-summary-external"
            href={safeHref(external_task.uri)}
            target="_blank"
            rel="noopener noreferrer"
          >
            {external_task.provider || t('summary.externalTask')} ↗
          </a>
        )}
      </ChipRow>
    </Marked>
  );
}
