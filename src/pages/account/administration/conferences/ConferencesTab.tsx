/*
 * Puts the creation form, the conference list and the ownership dialog together around one shared
 * list state. That state's single task locks the buttons of all three, so work in one holds back
 * the others. Choosing a row stores its record, which opens the dialog; a successful save closes
 * it and loads the list again.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdminConferenceRecord } from '../../../../api/records/conference';
import type { AdminConferenceInput } from '../../../../core/conference/editing';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { useToast } from '../../../../core/ui/toast';
import { ListState } from '../ListState';
import { ConferenceAdminRow } from './ConferenceAdminRow';
import { ConferenceOwnershipDialog } from './ConferenceOwnershipDialog';
import { NewConferenceForm } from './NewConferenceForm';
import { useConferenceList } from './useConferenceList';
import './conferences.css';

export function ConferencesTab() {
  const { t } = useTranslation();
  const showToast = useToast();
  const list = useConferenceList();
  // The record as it was when its row was pressed, not looked up again in the list, so its etag
  // matches the values the form started with.
  const [edited, setEdited] = useState<AdminConferenceRecord | null>(null);
  const { items, task, failure, loadingMore } = list;
  const isBusy = task !== null;

  // The id in the task name ties the work to its row: `edit:7` shows only conference 7 as loading.
  async function save({ conference }: AdminConferenceRecord, input: AdminConferenceInput) {
    await list.whileBusy(`edit:${conference.conference_id}`, async () => {
      try {
        // The etag tells the service which copy was edited, so it can refuse a change to an older
        // one.
        await api.adminUpdateConference(conference.conference_id, input, conference.etag);
      } catch (reason) {
        showToast(apiErrorMessage(reason), 'error');
        // Passed on so that the form can show its banner; swallowed here, the form would take the
        // save as done.
        throw reason;
      }
      setEdited(null);
      // Still inside the task, so the rows stay locked until the new list has come. A failed
      // reload is kept by the list itself and does not make the save look refused.
      await list.reload();
    });
  }

  return (
    <>
      {failure && <ErrorBanner message={failure.message} onRetry={failure.retry} />}
      <NewConferenceForm {...list} />
      <ListState rows={items} loading={isBusy} emptyTitle="还没有会议" emptyHint="在上面创建一场并指派主办方">
        <Card className="pv-admin__rows">
          <ul>
            {items?.map((item) => (
              <ConferenceAdminRow
                key={item.conference.conference_id}
                item={item}
                busy={isBusy}
                editing={task === `edit:${item.conference.conference_id}`}
                onEdit={setEdited}
              />
            ))}
          </ul>
        </Card>
      </ListState>
      {list.hasMore && (
        <Button
          type="button"
          variant="secondary"
          className="pv-admin__more"
          disabled={loadingMore || isBusy}
          onClick={() => void list.loadMore()}
        >
          {t(loadingMore ? 'common.loading' : 'common.loadMore')}
        </Button>
      )}
      <ConferenceOwnershipDialog
        item={edited}
        busy={isBusy}
        onClose={() => setEdited(null)}
        onReload={() => {
          // Closing unmounts the form, which reads its record only on mounting; the next opening
          // then starts from the new list.
          setEdited(null);
          void list.reload();
        }}
        onSubmit={save}
      />
    </>
  );
}
