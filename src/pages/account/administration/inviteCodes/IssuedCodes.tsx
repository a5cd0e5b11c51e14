/*
 * Offers a freshly issued batch in three ways: each code copied on its own, all of them copied
 * together, or all saved as a text file. Copying and saving share the same joined text, so their
 * order is that of the list.
 */
import type { InviteCodeRecord } from '../../../../api/records/admin';
import { useCopyText } from '../../../../core/ui/useCopyText';
import { saveFile } from '../saveFile';

/** What has just been issued, to be handed out. */
export function IssuedCodes({ codes }: { codes: readonly InviteCodeRecord[] }) {
  const copy = useCopyText({ copied: '已复制' });
  // One code per line without a line break at the end, so "A" and "B" give two lines. The export
  // adds the final break itself.
  const lines = codes.map(({ code }) => code).join('\n');
  return (
    <div className="pv-issued">
      <p className="pv-issued__head">
        <strong role="status">刚签发 {codes.length} 个</strong>
        <button type="button" className="pv-text-action" onClick={() => void copy(lines)}>
          全部复制
        </button>
        <button
          type="button"
          className="pv-text-action"
          onClick={() => saveFile(new Blob([lines, '\n'], { type: 'text/plain' }), 'invite-codes.txt')}
        >
          导出
        </button>
      </p>
      <ul className="pv-issued__codes">
        {codes.map(({ code }) => (
          <li key={code}>
            <button
              type="button"
              className="pv-chip pv-mono"
              title="点击复制"
              onClick={() => void copy(code)}
            >
              {code}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
