/*
 * Shows the user's hotwords and lets him add, change and delete them. The list is held by
 * useAccountList in HotwordSettings; the parts below get it as props and alter it through change
 * only after the service has answered. Changes and deletions carry the etag of the record shown,
 * so that one which is out of date is noticed and the list loaded again. Words can also arrive
 * from the recommendations, by the same merging step as those typed in.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState, type FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { HotwordRecord } from '../../../api/records/hotword';
import {
  apiErrorCode,
  apiErrorMessage,
  apiErrorStatus,
  isNotFoundError,
} from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { IconButton } from '../../../core/ui/IconButton';
import { Skeleton } from '../../../core/ui/Skeleton';
import { TextField } from '../../../core/ui/TextField';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import { createKey } from '../../../core/util/createKey';
import { keepComposing } from '../../../core/util/keys';
import { HotwordRecommendations } from './HotwordRecommendations';
import { mergeHotwordsByPhrase, mostHotwords } from './hotwordList';
import { SettingsSection } from './SettingsSection';
import { TextEditor } from './TextEditor';
import { useAccountList } from './useAccountList';

/**
 * Holds for adding and for editing, in characters of the text field.
 */
const longestHotword = 128;

/** Names and terms that the transcription is to spell as the user does. */
export function HotwordSettings() {
  const { t } = useTranslation();
  const { items: hotwords, failure, reload, change } = useAccountList(api.listHotwords);
  // Counts as zero until the list is there, so the field for a new word is not locked while it
  // loads.
  const count = hotwords?.length ?? 0;
  // Works on the list as it stands when the update is applied, so that words which arrive by
  // typing and by import do not overwrite each other. Merging goes by phrase.
  const addToList = (created: readonly HotwordRecord[]) =>
    change((list) => mergeHotwordsByPhrase(list, created));

  // A service that knows no hotwords.
  if ([404, 501].includes(apiErrorStatus(failure) ?? 0)) return null;
  // A failure without a status counted as 0 above and so gets here, to be shown with a way to
  // retry. A list that is already there stays visible under the banner, but the count and the
  // recommendations are left out, as both rely on a list that is up to date.
  return (
    <SettingsSection title={t('settings.hotwords')}>
      <div className="pv-settings__lead">
        <p className="pv-muted">{t('settings.hotwordsHint')}</p>
        {failure === undefined && (
          <span className="pv-clock pv-muted">
            {t('settings.hotwordCount', { n: count, max: mostHotwords })}
          </span>
        )}
      </div>
      <AddHotword count={count} onAdded={(hotword) => addToList([hotword])} />
      {hotwords && failure === undefined && (
        <HotwordRecommendations hotwords={hotwords} onCreated={addToList} />
      )}
      {failure !== undefined && <ErrorBanner message={apiErrorMessage(failure)} onRetry={reload} />}
      {hotwords ? (
        <HotwordList hotwords={hotwords} change={change} reload={reload} />
      ) : (
        <Skeleton className="pv-settings__placeholder" />
      )}
    </SettingsSection>
  );
}

function AddHotword({ count, onAdded }: { count: number; onAdded: (hotword: HotwordRecord) => void }) {
  const { t } = useTranslation();
  const showToast = useToast();
  // Made once for the life of the form. It is renewed only after a word was created, so a retry
  // after a failure asks the same key object again.
  const [key] = useState(createKey);
  const [text, setText] = useState('');
  const [error, setError] = useState('');
  const [adding, setAdding] = useState(false);
  const phrase = text.trim();
  const isFull = count >= mostHotwords;

  async function add(event: FormEvent) {
    event.preventDefault();
    // Stops blank text, and a second submit while the first is still under way.
    if (!phrase || adding) return;
    setAdding(true);
    setError('');
    try {
      // The parent gets the record that the service returned, not the typed phrase, since the list
      // needs its id and etag. If the call fails, the lines up to the catch are skipped: the key
      // and the text stay for another try.
      onAdded(await api.createHotword(phrase, key.keyFor(phrase)));
      key.renew();
      // Somebody may have gone on typing.
      setText((now) => (now === text ? '' : now));
      showToast(t('common.saved'));
    } catch (failure) {
      setError(apiErrorMessage(failure));
    } finally {
      setAdding(false);
    }
  }

  return (
    <form className="pv-settings__editor" onSubmit={(event) => void add(event)} onKeyDown={keepComposing}>
      <TextField
        aria-label={t('settings.hotwordPlaceholder')}
        placeholder={t('settings.hotwordPlaceholder')}
        autoComplete="off"
        maxLength={longestHotword}
        disabled={isFull}
        value={text}
        error={error}
        onChange={({ target }) => {
          setText(target.value);
          // The message was about the text as it stood before this edit.
          setError('');
        }}
      />
      <Button loading={adding} disabled={!phrase || isFull}>
        {t('common.add')}
      </Button>
    </form>
  );
}

interface HotwordListProps {
  hotwords: readonly HotwordRecord[];
  change: (update: (list: readonly HotwordRecord[]) => readonly HotwordRecord[]) => void;
  reload: () => void;
}

function HotwordList({ hotwords, change, reload }: HotwordListProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [confirm, confirmDialog] = useConfirm();
  // Keeps the id of the row after its editor has closed. That row then draws its edit button with
  // autoFocus, and the keyboard focus returns to where the editing began instead of getting lost
  // with the field.
  const [edited, setEdited] = useState<{ id: string; open: boolean }>();
  const list = useRef<HTMLUListElement>(null);

  // A new one stands at the end, and may be out of sight there.
  const count = hotwords.length;
  // Starts with the count at mount, so the first showing does not scroll. From 5 to 6 words the
  // list scrolls to its end; from 6 to 5 only the number is noted, so that the next addition is
  // recognized again.
  const shownCount = useRef(count);
  useEffect(() => {
    if (count > shownCount.current) list.current?.scrollTo({ top: list.current.scrollHeight });
    shownCount.current = count;
  }, [count]);

  /** A hotword that was changed or deleted elsewhere meanwhile is shown as it is now, and the change is off. */
  async function unlessChangedElsewhere(action: () => Promise<void>): Promise<void> {
    // Every other failure is thrown on, because the callers show it differently: the editor at its
    // field, remove as a toast.
    try {
      await action();
    } catch (failure) {
      // Either the etag no longer fits, as the word was changed, or the word is gone altogether.
      const isStale = apiErrorCode(failure) === 'USER_HOTWORD_ETAG_MISMATCH' || isNotFoundError(failure);
      if (!isStale) throw failure;
      showToast(t('settings.hotwordConflict'), 'info');
      // The promise resolves after this, so for the editor a conflict looks like a finished save
      // and it closes, with the new state coming from the reload.
      reload();
    }
  }

  // The saved record takes the place of the old one as a whole, and with it comes the etag that
  // the next change of this word has to send.
  const save = ({ hotword_id, etag }: HotwordRecord, phrase: string) =>
    unlessChangedElsewhere(async () => {
      const saved = await api.updateHotword(hotword_id, phrase, etag);
      change((all) => all.map((one) => (one.hotword_id === hotword_id ? saved : one)));
      showToast(t('common.saved'));
    });

  // The row goes only once the service has deleted the word, so a failed deletion leaves the list
  // as it was. After a conflict the focus moves to the list as well, since the reload may take the
  // row away.
  async function remove({ hotword_id, phrase, etag }: HotwordRecord) {
    const isSure = await confirm({
      title: t('settings.hotwordDeleteConfirm', { phrase }),
      confirmLabel: t('common.delete'),
      danger: true,
    });
    if (!isSure) return;
    try {
      await unlessChangedElsewhere(async () => {
        await api.deleteHotword(hotword_id, etag);
        change((all) => all.filter((one) => one.hotword_id !== hotword_id));
      });
      // The button that was pressed goes with its row.
      list.current?.focus({ preventScroll: true });
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    }
  }

  return (
    <>
      <ul
        ref={list}
        className="pv-settings__words pv-settings__words--own"
        tabIndex={-1}
        aria-label={t('settings.hotwords')}
      >
        {hotwords.map((hotword) => {
          const { hotword_id: id, phrase } = hotword;
          // True for the row last edited even when its editor is closed; whether the editor shows
          // depends on open.
          const isEdited = edited?.id === id;
          return (
            <li key={id} className="pv-settings__word">
              {isEdited && edited.open ? (
                <TextEditor
                  label={t('settings.hotwordPlaceholder')}
                  text={phrase}
                  maxLength={longestHotword}
                  onSave={(text) => save(hotword, text)}
                  onClose={() => setEdited({ id, open: false })}
                />
              ) : (
                <>
                  <span className="pv-truncate" title={phrase}>
                    {phrase}
                  </span>
                  <IconButton
                    aria-description={phrase}
                    label={t('common.edit')}
                    autoFocus={isEdited}
                    onClick={() => setEdited({ id, open: true })}
                  >
                    <Pencil size={15} aria-hidden="true" />
                  </IconButton>
                  <IconButton
                    aria-description={phrase}
                    label={t('common.delete')}
                    onClick={() => void remove(hotword)}
                  >
                    <Trash2 size={15} aria-hidden="true" />
                  </IconButton>
                </>
              )}
            </li>
          );
        })}
      </ul>
      {confirmDialog}
    </>
  );
}
