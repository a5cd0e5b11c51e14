/*
 * Finds users and lets an administrator export the KG data of one or take on that user's account.
 * A submitted search becomes the key of the list, which then loads the matches. Both actions mark
 * themselves in running, which blocks the buttons of all rows until it is null again. A switch
 * ends by leaving the page, an export by saving a file.
 */
import { useState, type FormEvent } from 'react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { Button } from '../../../../core/ui/Button';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { TextField } from '../../../../core/ui/TextField';
import { useToast } from '../../../../core/ui/toast';
import { useConfirm } from '../../../../core/ui/useConfirm';
import { keepComposing } from '../../../../core/util/keys';
import { useRecorderStore } from '../../../../recording/recorder/recorderStore';
import { ListState } from '../ListState';
import { ListTotal } from '../ListTotal';
import { saveFile } from '../saveFile';
import { useAdminList } from '../useAdminList';
import { switchToUser } from './switchToUser';
import { UserRow, type UserAction } from './UserRow';
import './users.css';

/**
 * There is no paging here: with more matches than this, ListTotal gets both numbers and the search
 * has to be narrowed.
 */
const listLimit = 50;

export function UsersTab() {
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  // What was last submitted, not what is being typed; the field keeps its own text until then.
  const [query, setQuery] = useState('');
  // One for the whole list, so a single action runs at a time, for whichever user.
  const [running, setRunning] = useState<{ userId: number; action: UserAction } | null>(null);
  const list = useAdminList(query, () => api.adminListUsers({ query, limit: listLimit }));
  const { setFailure } = list;

  function search(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // The field isn't controlled, so its text is taken from the form under the name "query".
    // Spaces around it don't count.
    const wanted = String(new FormData(event.currentTarget).get('query')).trim();
    // Setting the same query again would change no state and load nothing, so pressing search once
    // more reloads by hand.
    if (wanted === query) list.reload();
    setFailure(null);
    setQuery(wanted);
  }

  async function switchTo(user: AdminUserRecord) {
    // Taken from the store at the moment of the click: starting and stopping count as well, since
    // a recording is under way in both.
    const { recording, starting, stopping } = useRecorderStore.getState();
    const isRecording = recording || starting || stopping;
    // Without a recording there is no question; with one, declining leaves everything as it was.
    if (isRecording && !(await confirm(endOfRecording))) return;
    setRunning({ userId: user.id, action: 'switch' });
    setFailure(null);
    try {
      await switchToUser(user.id);
    } catch (reason) {
      setFailure(apiErrorMessage(reason));
      // Only after a failure. After a success the page is being left, and the buttons stay blocked
      // until it is gone.
      setRunning(null);
    }
  }

  async function exportMemory({ id, username }: AdminUserRecord) {
    setRunning({ userId: id, action: 'export' });
    try {
      const file = await api.adminExportKGMemoryAudit(id, true);
      saveFile(file, `kg-memory-audit-user-${id}.jsonl`);
      showToast(`已导出 ${username || `用户 #${id}`} 的 KG 数据`);
    } catch (reason) {
      // Shown as a toast and not in the banner, whose retry would read the list again and not
      // repeat the export.
      showToast(apiErrorMessage(reason), 'error');
    } finally {
      setRunning(null);
    }
  }

  return (
    <>
      {confirmDialog}
      <form
        className="pv-admin__form"
        role="search"
        aria-label="用户"
        onSubmit={search}
        onKeyDown={keepComposing}
      >
        <TextField
          name="query"
          type="search"
          label="搜索（手机号 / 邮箱 / 用户名）"
          placeholder="留空看全部"
          autoComplete="off"
        />
        <Button type="submit">搜索</Button>
      </form>
      {list.error && <ErrorBanner message={list.error} onRetry={list.retry} />}
      {list.value && <ListTotal unit="个用户" total={list.value.total} shown={list.value.users.length} />}
      <ListState
        rows={list.value?.users}
        loading={list.loading}
        emptyTitle="没有匹配的用户"
        emptyHint="换个关键词试试"
      >
        <ul className="pv-admin__cards">
          {list.value?.users.map((user) => (
            <UserRow
              key={user.id}
              user={user}
              running={running?.userId === user.id ? running.action : undefined}
              disabled={running !== null}
              onExport={(chosen) => void exportMemory(chosen)}
              onSwitch={(chosen) => void switchTo(chosen)}
            />
          ))}
        </ul>
      </ListState>
    </>
  );
}

/**
 * Declared below the component, yet set in time: it is read only when somebody switches, long
 * after the module has run.
 */
const endOfRecording = {
  title: '正在录音，仍要切换身份？',
  description: '录音会先停止并保存，等你回到自己的账号后继续上传。',
  confirmLabel: '停止并切换',
};
