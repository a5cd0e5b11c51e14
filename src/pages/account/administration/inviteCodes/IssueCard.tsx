/*
 * Issues a batch of invite codes with a common note and then shows them for handing out. The form
 * is checked here before the service is called. Failures go up to the owner through onFailure,
 * which also gets null when a new attempt begins, and onIssued tells it that its list is out of
 * date.
 */
import { useState, type FormEvent } from 'react';
import type { InviteCodeRecord } from '../../../../api/records/admin';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { TextField } from '../../../../core/ui/TextField';
import { keepComposing } from '../../../../core/util/keys';
import { IssuedCodes } from './IssuedCodes';

/** That the service issues at once. */
const mostCodes = 100;

interface IssueCardProps {
  /** With null, an earlier failure is over. */
  onFailure: (message: string | null) => void;
  onIssued: () => void;
}

export function IssueCard({ onFailure, onIssued }: IssueCardProps) {
  // Kept as text, so that the field can be empty or half typed; it becomes a number only on
  // submit.
  const [countText, setCountText] = useState('5');
  const [note, setNote] = useState('');
  const [issuing, setIssuing] = useState(false);
  // The last batch stays on show until another one succeeds, even when an attempt in between
  // fails.
  const [issued, setIssued] = useState<InviteCodeRecord[]>([]);

  async function issue(event: FormEvent) {
    // Keeps the browser from sending the form itself and loading the page anew.
    event.preventDefault();
    // Number would make 0 of a blank field, so blank is turned into NaN. "5" gives 5, while "2.5"
    // and "abc" fail the integer test below.
    const count = countText.trim() ? Number(countText) : NaN;
    if (!Number.isInteger(count) || count < 1 || count > mostCodes) {
      onFailure(`签发数量需要是 1–${mostCodes} 的整数`);
      return;
    }
    setIssuing(true);
    onFailure(null);
    try {
      setIssued(await api.adminCreateInviteCodes({ count, note: note.trim() }));
      // Only after a success: a failed attempt leaves the note for the next try. The count stays
      // in either case.
      setNote('');
      onIssued();
    } catch (failure) {
      onFailure(apiErrorMessage(failure));
    } finally {
      setIssuing(false);
    }
  }

  return (
    <Card className="pv-stack">
      <h3 className="pv-h2">签发邀请码</h3>
      <form className="pv-admin__form" onSubmit={(event) => void issue(event)} onKeyDown={keepComposing}>
        <div className="pv-admin__count">
          <TextField
            label="数量"
            inputMode="numeric"
            autoComplete="off"
            value={countText}
            onChange={({ target }) => setCountText(target.value)}
          />
        </div>
        <TextField
          label="备注（发给谁 / 什么活动）"
          maxLength={256}
          autoComplete="off"
          value={note}
          onChange={({ target }) => setNote(target.value)}
        />
        <Button type="submit" loading={issuing}>
          签发
        </Button>
      </form>
      {issued.length > 0 && <IssuedCodes codes={issued} />}
    </Card>
  );
}
