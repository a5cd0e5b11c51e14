/*
 * Lists the themes and lets each be edited and saved. Edits are kept as drafts beside the list, by
 * theme id, so the records read from the service stay untouched until a save succeeds. A card
 * shows its draft as long as the version matches, and the record otherwise.
 */
import { useState } from 'react';
import type { ThemeRecord } from '../../../../api/records/theme';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { useToast } from '../../../../core/ui/toast';
import { ListState } from '../ListState';
import { useAdminList } from '../useAdminList';
import { ThemeCard } from './ThemeCard';
import './themes.css';

export function ThemesTab() {
  const showToast = useToast();
  const list = useAdminList('themes', () => api.adminListThemes(true));
  const { value: themes, change, setFailure } = list;
  // Entries aren't removed after a save; the comparison of versions below decides whether one
  // still counts.
  const [drafts, setDrafts] = useState<Record<string, ThemeRecord>>({});
  // A single id, as one save runs at a time: while it is set, the save buttons of all cards are
  // disabled.
  const [savingId, setSavingId] = useState<string | null>(null);

  async function save(draft: ThemeRecord) {
    setSavingId(draft.theme_id);
    setFailure(null);
    try {
      // The name is trimmed only here, so that spaces can be typed while editing.
      const saved = await api.adminUpsertTheme({ ...draft, name: draft.name.trim() });
      // Puts in the answer of the service with its version. If that is a new one, the draft no
      // longer matches and the card shows the saved record.
      change((all) => all.map((theme) => (theme.theme_id === saved.theme_id ? saved : theme)));
      showToast('已保存');
    } catch (reason) {
      setFailure(apiErrorMessage(reason));
    } finally {
      setSavingId(null);
    }
  }

  return (
    <>
      {list.error && <ErrorBanner message={list.error} onRetry={list.retry} retryLabel="重新载入" />}
      <ListState
        rows={themes}
        loading={list.loading}
        emptyTitle="没有主题"
        emptyHint="先发布客户端主题实现，再在这里配置元数据。"
      >
        <p className="pv-muted">这里只维护主题的名称、说明、排序和上架状态；配色与素材随客户端版本发布。</p>
        <ul className="pv-admin__grid">
          {themes?.map((theme) => {
            // A draft belongs to the version that it was made on: when somebody else has saved another one, that one shows.
            const draft = drafts[theme.theme_id];
            // A draft made on version 3 is passed over once the list holds version 4. Without a
            // draft the left side is undefined, so the record itself shows.
            const isCurrent = draft?.version === theme.version;
            return (
              <ThemeCard
                key={theme.theme_id}
                theme={isCurrent ? draft : theme}
                isChanged={isCurrent}
                saving={savingId === theme.theme_id}
                disabled={savingId !== null}
                onChange={(next) => setDrafts((all) => ({ ...all, [next.theme_id]: next }))}
                onSave={(next) => void save(next)}
              />
            );
          })}
        </ul>
      </ListState>
    </>
  );
}
