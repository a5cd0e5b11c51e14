/*
 * Shows one page of feedback for the chosen status, or for all of them, and lets an administrator
 * move a record to another status. A card reports the chosen status to update, which first reads
 * the list again and gives up when the record no longer stands as it was shown. Only then does it
 * write, put the answer into the shown page and lead the keyboard focus on to the next card. The
 * checks and the edits of a page are left to the small pure functions at the end.
 */
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FeedbackPage, FeedbackRecord, FeedbackStatus } from '../../../../api/records/admin';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../../../core/ui/SegmentedTabs';
import { useToast } from '../../../../core/ui/toast';
import { ListState } from '../ListState';
import { ListTotal } from '../ListTotal';
import { useAdminList } from '../useAdminList';
import { FeedbackCard } from './FeedbackCard';
import { moveBetweenCards, wayOn } from './feedbackKeys';
import { statusLabels } from './feedbackTexts';
import './feedback.css';

/**
 * Also the offset of the second page in which update looks for a record.
 */
const listLimit = 50;

/**
 * WONTFIX has no tab of its own, so such feedback shows only under ALL. The values stay literal,
 * since Filter is derived from them.
 */
const filters = [
  ...(['NEW', 'HANDLING', 'DONE'] as const).map((value) => ({ value, label: statusLabels[value] })),
  { value: 'ALL', label: '全部' },
] as const;

type Filter = (typeof filters)[number]['value'];

export function FeedbackTab() {
  const showToast = useToast();
  const [filter, setFilter] = useState<Filter>('NEW');
  // By feedback id, so that changes to several cards can run side by side. An undefined entry
  // means that nothing runs.
  const [running, setRunning] = useState<Record<number, FeedbackStatus | undefined>>({});
  const cards = useRef<HTMLUListElement>(null);
  // ALL is a value of the tabs alone: the service gets no status for it.
  const readList = (offset = 0) =>
    api.adminListFeedback({ status: filter === 'ALL' ? undefined : filter, offset, limit: listLimit });
  const list = useAdminList(filter, readList);
  const { setFailure } = list;

  async function update(item: FeedbackRecord, status: FeedbackStatus) {
    setRunning((all) => ({ ...all, [item.id]: status }));
    setFailure(null);
    try {
      // The service takes every change, even one made on a view of yesterday.
      const present = await readList();
      // What has come in since pushes the oldest to the next page.
      if (!holds(present, item) && !holds(await readList(listLimit), item)) {
        // The page just read replaces the outdated one, so the message below stands over a list
        // that already shows the present state.
        list.change(() => present);
        setFailure('这条反馈刚被别人处理过，列表已更新。');
        return;
      }
      // The note that the record already has is sent along with the status, an absent one as an
      // empty string.
      const updated = await api.adminUpdateFeedback(item.id, status, item.handle_note ?? '');
      showToast('已更新');
      // Under NEW, a record set to HANDLING leaves the list; under ALL it stays, whatever its
      // status.
      const leaves = filter !== 'ALL' && filter !== status;
      // Has to come before the list changes: the neighbours of the card can be found only while it
      // is still in its place.
      const goOn = wayOn(cards.current, item.id, status);
      // React would otherwise render later, and goOn would still find the old card in the document
      // and focus a button that is about to vanish.
      flushSync(() => {
        list.change((page) => (leaves ? without(page, item) : withUpdated(page, updated)));
        endRunning(item);
      });
      goOn();
      // Taking out one record leaves a full page of 50 with 49; reading again brings up the next
      // one from behind.
      if (leaves) list.reload();
    } catch (reason) {
      setFailure(apiErrorMessage(reason));
    } finally {
      // Needed for the early return and for a failure. After a success it merely repeats what was
      // done above.
      endRunning(item);
    }
  }

  function endRunning({ id }: FeedbackRecord) {
    setRunning((all) => ({ ...all, [id]: undefined }));
  }

  return (
    <>
      <div className="pv-admin__bar">
        <SegmentedTabs
          ariaLabel="状态"
          value={filter}
          onChange={(value) => {
            // The failure isn't bound to the filter, so it would stay above the next list if it
            // weren't cleared here.
            setFailure(null);
            setFilter(value);
          }}
          tabs={filters}
        />
        {list.value && <ListTotal unit="条" total={list.value.total} shown={list.value.items.length} />}
      </div>
      {list.error && <ErrorBanner message={list.error} onRetry={list.retry} />}
      <ListState
        rows={list.value?.items}
        loading={list.loading}
        emptyTitle="这里没有反馈"
        emptyHint={filter === 'NEW' ? '待处理的都清完了' : '换个筛选看看'}
      >
        <ul ref={cards} className="pv-admin__cards" onKeyDown={moveBetweenCards}>
          {list.value?.items.map((item) => (
            <FeedbackCard
              key={item.id}
              item={item}
              running={running[item.id]}
              onUpdate={(chosen, status) => void update(chosen, status)}
            />
          ))}
        </ul>
      </ListState>
    </>
  );
}

/** In the state in which it is shown. */
function holds({ items }: FeedbackPage, { id, status, handled_at }: FeedbackRecord): boolean {
  // The same status with another handled_at counts as changed, too.
  return items.some((other) => other.id === id && other.status === status && other.handled_at === handled_at);
}

function without({ items, total }: FeedbackPage, { id }: FeedbackRecord): FeedbackPage {
  // The total counts beyond this page, so 50 shown of 120 become 49 of 119.
  return { items: items.filter((other) => other.id !== id), total: total - 1 };
}

function withUpdated({ items, total }: FeedbackPage, updated: FeedbackRecord): FeedbackPage {
  return { items: items.map((other) => (other.id === updated.id ? updated : other)), total };
}
