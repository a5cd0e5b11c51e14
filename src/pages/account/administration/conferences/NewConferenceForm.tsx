/*
 * Creates a conference and assigns its organiser. All fields live in one state object, which is
 * checked on submit and sent with an empty description. The request and the reload after it run as
 * one task of the list the parent passes in, so the form is locked together with the rest of the
 * tab.
 */
import { useState, type FormEvent } from 'react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import { isPrivateAddress } from '../../../../core/conference/organiserName';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { userTimeZone } from '../../../../core/time/zones';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { TextField } from '../../../../core/ui/TextField';
import { TimeZoneField } from '../../../../core/ui/TimeZoneField';
import { useToast } from '../../../../core/ui/toast';
import { keepComposing } from '../../../../core/util/keys';
import { readSlug, slugFault, slugLabel } from './conferenceAddress';
import { OrganizerPicker } from './OrganizerPicker';
import type { ConferenceList } from './useConferenceList';

/**
 * A function, so that each reset yields a new object and asks for the user's time zone again.
 */
const emptyForm = () => ({
  slug: '',
  name: '',
  timeZone: userTimeZone(),
  organizer: null as AdminUserRecord | null,
  signature: '',
});

/** All else about a conference is written by its organiser. */
export function NewConferenceForm({ task, whileBusy, reload }: ConferenceList) {
  const showToast = useToast();
  const [form, setForm] = useState(emptyForm);

  // Suggests the username as the public signature, replacing whatever was typed there. A username
  // that counts as a private address is not suggested, since the signature is shown as the
  // organiser's name; clearing the organiser clears the signature too.
  function choose(organizer: AdminUserRecord | null) {
    const name = organizer?.username ?? '';
    setForm({ ...form, organizer, signature: isPrivateAddress(name) ? '' : name });
  }

  async function create(event: FormEvent) {
    event.preventDefault();
    // `whileBusy` does not turn a second task away, it only counts it, so a creation during other
    // work has to be stopped here.
    if (task) return;
    const slug = readSlug(form.slug);
    const name = form.name.trim();
    // Held in a constant so that the null check below still counts inside the async callback.
    const { organizer } = form;
    // Comes before the slug check, so that a blank field is reported as missing and not as
    // malformed. A name of spaces only is empty after trimming and counts as missing.
    if (!slug || !name || !organizer) {
      showToast('会议标识、名称与主办方必填', 'error');
      return;
    }
    if (slugFault(slug)) {
      showToast(slugFault(slug), 'error');
      return;
    }
    await whileBusy('create', async () => {
      try {
        await api.adminCreateConference({
          slug,
          name,
          description: '',
          time_zone: form.timeZone,
          organizer_user_id: organizer.id,
          organizer_display_name: form.signature.trim(),
        });
        showToast('会议已创建；资料、日程与发布由主办方在会议站点维护');
        // Reached only after the service accepted the conference; a refused one leaves all entries
        // in place for another try.
        setForm(emptyForm());
        // Awaited within the task, so the button stays in its loading state until the list is
        // replaced. `reload` catches its own failure, so the catch below does not report a created
        // conference as failed.
        await reload();
      } catch (failure) {
        // The failure ends here, unlike in the ownership dialog: nobody waits for `create`, so
        // passing it on would leave an unhandled rejection.
        showToast(apiErrorMessage(failure), 'error');
      }
    });
  }

  return (
    <Card>
      <form className="pv-stack" onSubmit={(event) => void create(event)} onKeyDown={keepComposing}>
        <h3 className="pv-h2">新建会议</h3>
        <div className="pv-admin__fields">
          <TextField
            label={slugLabel}
            placeholder="weekly-sync"
            autoComplete="off"
            autoCapitalize="none"
            spellCheck={false}
            value={form.slug}
            onChange={({ target }) => setForm({ ...form, slug: target.value })}
          />
          <TextField
            label="会议名称"
            autoComplete="off"
            value={form.name}
            onChange={({ target }) => setForm({ ...form, name: target.value })}
          />
          <TimeZoneField
            label="时区"
            value={form.timeZone}
            onChange={(timeZone) => setForm({ ...form, timeZone })}
          />
          <OrganizerPicker id="conference-organizer" value={form.organizer} onChange={choose} />
          <TextField
            label="主办方署名"
            autoComplete="off"
            value={form.signature}
            onChange={({ target }) => setForm({ ...form, signature: target.value })}
          />
        </div>
        <div className="pv-admin__submit">
          <Button type="submit" loading={task === 'create'} disabled={task !== null}>
            创建并指派
          </Button>
        </div>
      </form>
    </Card>
  );
}
