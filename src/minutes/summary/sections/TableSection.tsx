import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SummarySectionShell } from '../SummarySectionShell';
import './table.css';

export function TableSection({ section }: { section: SummarySectionOf<'table'> }) {
  const { columns, rows } = section;
  return (
    <SummarySectionShell section={section} kind="table" count={rows.length}>
      {/* Reached by keyboard too, since it may have to be scrolled. */}
      <div className="pv-summary-table" tabIndex={0}>
        <table>
          <thead>
            <tr>
              {columns.map(({ id, title }) => (
                <th key={id} scope="col">
                  {title}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map(({ id, cells }) => (
              <tr key={id}>
                {columns.map((column) => (
                  <td key={column.id}>
                    <InlineMarkdown text={cells[column.id] ?? ''} />
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </SummarySectionShell>
  );
}
