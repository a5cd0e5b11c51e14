/*
 * Lets the user like, dislike or star a moment and open the sharing. The reaction is read once
 * when the bar mounts, then lives in state, and each change is written back whole. Like and
 * dislike are two values of one vote, 1 and -1, so they exclude each other, and a second click
 * returns it to 0; the star is independent of them.
 */
import { Share, Star, ThumbsUp } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../../core/ui/IconButton';
import { useToast } from '../../../core/ui/toast';
import { readMomentReaction, writeMomentReaction, type MomentReaction } from './momentReaction';
import './reactions.css';

interface ReactionBarProps {
  momentId: number;
  onShare: () => void;
}

export function ReactionBar({ momentId, onShare }: ReactionBarProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  // The initializer runs on mount only. The bar therefore has to be mounted anew for another
  // moment, or it would show the old reaction and store it under the new id.
  const [reaction, setReaction] = useState(() => readMomentReaction(momentId));
  const { vote, fav } = reaction;

  // Merges into the whole reaction: from vote 1 and fav true, a dislike stores vote -1 and fav
  // true.
  function change(changes: Partial<MomentReaction>) {
    const changed = { ...reaction, ...changes };
    setReaction(changed);
    writeMomentReaction(momentId, changed);
  }
  function toggleFavorite() {
    change({ fav: !fav });
    // fav still has its value from before the click, so true means that the star was just taken
    // away.
    showToast(t(fav ? 'detail.favRemoved' : 'detail.favAdded'));
  }
  return (
    <div className="pv-reactions">
      <ReactionButton
        label={t('detail.like')}
        active={vote === 1}
        activeClass="is-liked"
        onClick={() => change({ vote: vote === 1 ? 0 : 1 })}
      >
        <ThumbGlyph filled={vote === 1} />
      </ReactionButton>
      <ReactionButton
        label={t('detail.dislike')}
        active={vote === -1}
        activeClass="is-disliked"
        onClick={() => change({ vote: vote === -1 ? 0 : -1 })}
      >
        <ThumbGlyph filled={vote === -1} down />
      </ReactionButton>
      <ReactionButton
        label={t('detail.favorite')}
        active={fav}
        activeClass="is-favorite"
        onClick={toggleFavorite}
      >
        <Star size={15} fill={fav ? 'currentColor' : 'none'} aria-hidden="true" />
      </ReactionButton>
      <span className="pv-reactions__divider" />
      <IconButton label={t('common.share')} className="pv-reaction" onClick={onShare}>
        <Share size={15} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

interface ReactionButtonProps {
  label: string;
  active: boolean;
  activeClass: string;
  onClick: () => void;
  children: ReactNode;
}

function ReactionButton({ label, active, activeClass, onClick, children }: ReactionButtonProps) {
  return (
    <IconButton
      label={label}
      aria-pressed={active}
      className={`pv-reaction ${active ? activeClass : ''}`}
      onClick={onClick}
    >
      {children}
    </IconButton>
  );
}

/**
 * Both thumbs are the same icon; down only adds a class.
 */
function ThumbGlyph({ filled, down = false }: { filled: boolean; down?: boolean }) {
  return (
    <ThumbsUp
      size={15}
      fill={filled ? 'currentColor' : 'none'}
      className={down ? 'pv-reaction__down' : undefined}
      aria-hidden="true"
    />
  );
}
