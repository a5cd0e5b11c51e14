// Makes a link by which anybody can read the moment, and helps to pass it on.
import { Check, Copy, Link, Share } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { api } from '../../../core/http/api';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import { useToast } from '../../../core/ui/toast';
import { useCopyText } from '../../../core/ui/useCopyText';
import { shareLinkUrl } from './shareLink';
import './shareSheet.css';

/**
 * The id is what a link is made for; the title goes only to the share dialog of the system.
 */
interface ShareSheetProps {
  open: boolean;
  onClose: () => void;
  momentId: number;
  momentTitle: string;
}

/** Every opening starts without a link. */
export function ShareSheet({ open, onClose, momentId, momentTitle }: ShareSheetProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  // Serves the copy buttons beside a finished link. The two below serve create, each with its own
  // option for a copy that worked.
  const copyText = useCopyText();
  // Not every browser allows it as long after the press as the link takes; then it waits in the sheet.
  const copyNewLink = useCopyText({ copied: t('common.copied') });
  const copyForWeChat = useCopyText({ copied: t('detail.linkCopied') });
  // What open was at the last render, so that a change can be noticed while rendering.
  const [wasOpen, setWasOpen] = useState(open);
  const [creating, setCreating] = useState(false);
  // Decides which face the sheet has: without a link the ways to make one, with a link the ways to
  // pass it on.
  const [link, setLink] = useState('');
  const [copied, setCopied] = useState(false);
  // State is set while rendering, so React renders again before anything is painted, and a sheet
  // that opens doesn't flash the former link. Noting the new value first is what ends the
  // repetition. Closing clears nothing, so the content doesn't change under somebody who is
  // leaving.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setLink('');
    if (open) setCopied(false);
  }

  // Every button of the first face comes through here; they differ only in the copy function they
  // bring.
  async function create(copyIt: typeof copyNewLink) {
    setCreating(true);
    try {
      const { token } = await api.createShare(momentId, { channel: 'wechat' });
      const address = shareLinkUrl(token);
      // Set before the copying is tried, so a browser that refuses to copy still leaves the link
      // in the sheet, with its buttons to copy it by another press.
      setLink(address);
      setCopied(false);
      // The answer decides only whether the check mark shows. As it is awaited, the finally below
      // comes after the copying too.
      if (await copyIt(address)) setCopied(true);
    } catch {
      // A request that failed has set no link, so the first face stays and the press can be
      // repeated.
      showToast(t('detail.shareFailed'), 'error');
    } finally {
      setCreating(false);
    }
  }

  // A copy that didn't work leaves the mark as it was; only a new link or a new opening takes it
  // away.
  async function copy() {
    if (await copyText(link)) setCopied(true);
  }

  async function shareBySystem() {
    // Where the browser has no share dialog, the same button copies the link instead. The dialog
    // has to follow closely on a press, so nothing is awaited before it is asked for.
    if (!('share' in navigator)) return copy();
    try {
      await navigator.share({ title: momentTitle || 'Parlevo', url: link });
    } catch (failure) {
      // Closing the dialog of the system rejects with an AbortError. That was the user's choice,
      // so it gets no error message; other failures do.
      const isCancelled = failure instanceof DOMException && failure.name === 'AbortError';
      if (!isCancelled) showToast(t('detail.shareFailed'), 'error');
    }
  }

  // One icon for both copy buttons, so they change to the check mark together.
  const CopyIcon = copied ? Check : Copy;
  // While a link is being made, the three buttons that make one are disabled, so that a second
  // press doesn't ask for another. Cancel stays usable. The link field is read-only and selects
  // all of its text on focus, ready for copying by hand.
  return (
    <BottomSheet open={open} onClose={onClose} title={link ? t('common.share') : t('detail.shareTo')}>
      {link ? (
        <div className="pv-share">
          <div className="pv-card-soft pv-share__ready">
            <span className="pv-share__mark">
              <Link size={18} aria-hidden="true" />
            </span>
            <div>
              <p className="pv-label">{t('detail.shareReady')}</p>
              <p className="pv-share__hint">{t('detail.shareReadyHint')}</p>
            </div>
          </div>
          <div className="pv-share__link">
            <input
              readOnly
              className="pv-input pv-mono"
              aria-label={t('common.share')}
              value={link}
              onFocus={({ currentTarget }) => currentTarget.select()}
            />
            <IconButton label={t('common.copy')} onClick={() => void copy()}>
              <CopyIcon size={16} aria-hidden="true" />
            </IconButton>
          </div>
          <div className="pv-share__buttons">
            <Button variant="secondary" onClick={() => void copy()}>
              <CopyIcon size={16} aria-hidden="true" /> {t(copied ? 'common.copied' : 'common.copy')}
            </Button>
            <Button onClick={() => void shareBySystem()}>
              <Share size={16} aria-hidden="true" /> {t('common.share')}
            </Button>
          </div>
          <div className="pv-share__end">
            <a className="pv-text-action" href={link} target="_blank" rel="noreferrer">
              {t('common.view')}
            </a>
            <Button size="sm" variant="ghost" onClick={onClose}>
              {t('common.done')}
            </Button>
          </div>
        </div>
      ) : (
        <div className="pv-share">
          <Button disabled={creating} onClick={() => void create(copyNewLink)}>
            <Link size={16} aria-hidden="true" /> {t('detail.copyLink')}
          </Button>
          <p className="pv-share__hint">{t('detail.shareReadyHint')}</p>
          <div className="pv-share__channels">
            <ShareChannelButton
              color="wx"
              label={t('detail.shareFriend')}
              disabled={creating}
              onClick={() => void create(copyForWeChat)}
            />
            <ShareChannelButton
              color="moments"
              label={t('detail.shareMoments')}
              disabled={creating}
              onClick={() => void create(copyForWeChat)}
            />
          </div>
          <Button variant="secondary" onClick={onClose}>
            {t('common.cancel')}
          </Button>
        </div>
      )}
    </BottomSheet>
  );
}

/**
 * The colour picks both the class of the tile and the short word on it; the label comes already
 * translated.
 */
interface ShareChannelButtonProps {
  color: 'wx' | 'moments';
  label: string;
  disabled: boolean;
  onClick: () => void;
}

/**
 * Holds no state: disabled is the creating of the sheet, so both channels and the copy button are
 * blocked together. For "wx" the tile gets the class is-wx and the text of detail.wechatShort.
 */
function ShareChannelButton({ color, label, disabled, onClick }: ShareChannelButtonProps) {
  const { t } = useTranslation();
  return (
    <button type="button" className="pv-share-channel" disabled={disabled} onClick={onClick}>
      <span className={`pv-share-channel__tile is-${color}`}>
        {t(color === 'wx' ? 'detail.wechatShort' : 'detail.momentsShort')}
      </span>
      {label}
    </button>
  );
}
