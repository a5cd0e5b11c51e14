/*
 * Lists the invite codes page by page, issues new ones through IssueCard and revokes those still
 * usable. After each of these changes the list is read again from the service instead of being
 * edited here. The number of pages shown lives in a ref that the load function reads, so it has to
 * be set before a load begins.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { useToast } from '../../../../core/ui/toast';
import { useConfirm } from '../../../../core/ui/useConfirm';
import { ListState } from '../ListState';
import { ListTotal } from '../ListTotal';
import { useAdminList } from '../useAdminList';
import { InviteCodeRow } from './InviteCodeRow';
import { IssueCard } from './IssueCard';
import './inviteCodes.css';

const pageSize = 50;

export function InviteCodesTab() {
  const { t } = useTranslation();
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  const [unusedOnly, setUnusedOnly] = useState(false);
  // A ref and not state, because raising it needs no rendering of its own: the reload that follows
  // picks it up. It never falls below 1.
  const pagesShown = useRef(1);
  // The key differs for the two positions of the checkbox, so each has a list of its own.
  const list = useAdminList(`unused only: ${unusedOnly}`, async () => {
    // Reads all pages shown so far, not just the last: with three, the offsets are 0, 50 and 100.
    // A reload after revoking thus keeps the list as long as it was. If one page fails, the whole
    // load fails.
    const pages = await Promise.all(
      Array.from({ length: pagesShown.current }, (_, page) =>
        api.adminListInviteCodes({ unusedOnly, offset: page * pageSize, limit: pageSize }),
      ),
    );
    // There is at least one page, even when it holds no codes, so the first one can give the
    // total.
    return { codes: pages.flatMap(({ codes }) => codes), total: pages[0]!.total };
  });
  const { setFailure } = list;
  // With 50 codes of 120 there is more; with 120 of 120, or before anything is read, there isn't.
  const hasMore = list.value !== null && list.value.codes.length < list.value.total;

  async function revoke(code: string) {
    const isMeant = await confirm({
      title: `吊销邀请码 ${code}？`,
      description: '吊销后不可撤销，这个码将永远无法用于注册。',
      confirmLabel: '吊销',
      danger: true,
    });
    if (!isMeant) return;
    setFailure(null);
    try {
      await api.adminRevokeInviteCode(code);
      showToast('已吊销');
      list.reload();
    } catch (reason) {
      setFailure(apiErrorMessage(reason));
    }
  }

  return (
    <>
      {confirmDialog}
      <IssueCard onFailure={setFailure} onIssued={list.reload} />
      <div className="pv-admin__bar">
        <label className="pv-check">
          <input
            type="checkbox"
            checked={unusedOnly}
            onChange={({ target }) => {
              setFailure(null);
              // A changed filter starts at its first page again. Set ahead of the state, so that
              // the load for the new key already sees it.
              pagesShown.current = 1;
              setUnusedOnly(target.checked);
            }}
          />
          只看还能用的
        </label>
        {list.value && <ListTotal unit="个" total={list.value.total} shown={list.value.codes.length} />}
      </div>
      {list.error && <ErrorBanner message={list.error} onRetry={list.retry} />}
      <ListState
        rows={list.value?.codes}
        loading={list.loading}
        emptyTitle="还没有邀请码"
        emptyHint="在上面签发一批"
      >
        <Card className="pv-admin__rows">
          <ul>
            {list.value?.codes.map((invite) => (
              <InviteCodeRow key={invite.code} invite={invite} onRevoke={(code) => void revoke(code)} />
            ))}
          </ul>
        </Card>
      </ListState>
      {hasMore && (
        <Button
          type="button"
          variant="secondary"
          className="pv-admin__more"
          disabled={list.loading}
          onClick={() => {
            // Goes first, since the reload reads as many pages as the ref says when it starts.
            pagesShown.current += 1;
            void list.reload();
          }}
        >
          {t(list.loading ? 'common.loading' : 'common.loadMore')}
        </Button>
      )}
    </>
  );
}
