/*
 * Fills a conversation in which nothing was said yet. Below the picture stands either the loading
 * sign alone, or one of two headings chosen by hasMemories, followed by the suggestions if there
 * are any. A suggestion that is pressed goes to onPick as its full text; the component keeps no
 * state of its own.
 */
import { ArrowUpRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { SkinBrandMark } from '../../../core/ui/BrandMark';
import { SkinSlot } from '../../../core/ui/SkinSlot';
import { Spinner } from '../../../core/ui/Spinner';
import './chatEmptyState.css';

interface ChatEmptyStateProps {
  /**
   * Each text is also the React key of its row, so no two may be alike. An empty list leaves out
   * the whole section, heading included.
   */
  suggestions: string[];
  onPick: (text: string) => void;
  /**
   * Goes before all else: while it is true, no heading and no suggestion is drawn, so a memory
   * still being read is not greeted as an empty one.
   */
  loading: boolean;
  hasMemories: boolean;
  username: string;
}

/** Invites to ask: with what the memory could tell, or by saying how it comes to know something. */
export function ChatEmptyState({ suggestions, onPick, loading, hasMemories, username }: ChatEmptyStateProps) {
  const { t } = useTranslation();
  // A name of nothing but blanks counts as none and gets the greeting without a name.
  const name = username.trim();
  return (
    <div className="pv-chat-welcome">
      <div aria-hidden="true">
        <SkinSlot
          name="empty.chat"
          size={120}
          fallback={
            <span className="pv-chat-welcome__mark">
              <SkinBrandMark size={64} />
            </span>
          }
        />
      </div>
      {loading && (
        <p role="status">
          <Spinner />
          <span className="pv-sr-only">{t('common.loading')}</span>
        </p>
      )}
      {!loading && hasMemories && <h2 className="pv-h1">{t('chat.heroTitle')}</h2>}
      {!loading && !hasMemories && (
        <>
          <h2 className="pv-display">
            {name ? t('chat.emptyWelcomeNamed', { name }) : t('chat.emptyWelcome')}
          </h2>
          <p className="pv-muted">{t('chat.emptyHint')}</p>
        </>
      )}
      {!loading && suggestions.length > 0 && (
        <section className="pv-chat-welcome__questions" aria-labelledby="chat-try-asking">
          <h3 id="chat-try-asking" className="pv-kicker">
            {t('chat.tryAsking')}
          </h3>
          <ul>
            {suggestions.map((text) => (
              <li key={text}>
                <button type="button" onClick={() => onPick(text)}>
                  {text}
                  <ArrowUpRight size={16} aria-hidden="true" />
                </button>
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}
