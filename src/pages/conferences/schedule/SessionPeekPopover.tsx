/*
 * Shows a session card in one of two forms: a bottom sheet on screens up to 639px wide, or a
 * non-modal dialog beside the element that stands for the session. It is open as long as session
 * is set, so closing means calling onClose and leaving it to the parent to clear the session. In
 * the anchored form the overlay, presence and placement hooks share one ref to the card.
 */
import { useEffectEvent, useLayoutEffect, type RefObject } from 'react';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { BottomSheet } from '../../../core/ui/BottomSheet';
import { Portal } from '../../../core/ui/Portal';
import { useMediaQuery } from '../../../core/ui/useMediaQuery';
import { useOverlay } from '../../../core/ui/useOverlay';
import { Frozen, usePresence } from '../../../core/ui/usePresence';
import { usePressOutside } from '../../../core/ui/usePressOutside';
import { peekSide, placePeek } from './peekPlacement';
import { SessionPeekCard } from './SessionPeekCard';

interface SessionPeekPopoverProps {
  slug: string;
  /** Open while there is one. */
  session?: ConferenceSessionRecord;
  timeZone: string;
  /** The element that stands for the session; it may be drawn anew while the card is open. */
  findAnchor: (sessionId: number) => HTMLElement | null | undefined;
  onClose: () => void;
}

/** A session in a few words: beside what was pressed, or on a phone within reach of the thumb. */
export function SessionPeekPopover(props: SessionPeekPopoverProps) {
  const { slug, session, timeZone, onClose } = props;
  const isPhone = useMediaQuery('(max-width: 639px)');
  if (!isPhone) return <AnchoredPeek {...props} />;
  return (
    <BottomSheet open={session !== undefined} onClose={onClose} ariaLabel={session?.title}>
      {session && <SessionPeekCard slug={slug} session={session} timeZone={timeZone} onNavigate={onClose} />}
    </BottomSheet>
  );
}

function AnchoredPeek({ slug, session, timeZone, findAnchor, onClose }: SessionPeekPopoverProps) {
  const open = session !== undefined;
  const anchor = () => (session ? findAnchor(session.session_id) : undefined);
  const card = useOverlay<HTMLDivElement>({
    open,
    modal: false,
    onClose() {
      anchor()?.focus({ preventScroll: true });
      onClose();
    },
  });
  // This can still be true when open is false: the card then stays mounted, inert and marked as
  // leaving. Frozen wraps the content because session is already undefined by then.
  const present = usePresence(open, card);
  usePlacement(card, session?.session_id, findAnchor);

  // A press on the anchor closes the card by itself.
  usePressOutside(card, open, (target) => {
    // If onClose ran for the anchor too, the click that follows would find nothing peeked in
    // ScheduleCalendarView and open the card again.
    if (!anchor()?.contains(target)) onClose();
  });

  if (!present) return null;
  return (
    <Portal>
      <div
        ref={card}
        role="dialog"
        aria-label={session?.title}
        tabIndex={-1}
        inert={!open}
        className={`pv-notice pv-session-peek ${open ? '' : 'is-leaving'}`}
      >
        <Frozen frozen={!open}>
          {session && (
            <SessionPeekCard slug={slug} session={session} timeZone={timeZone} onNavigate={onClose} />
          )}
        </Frozen>
      </div>
    </Portal>
  );
}

/** Keeps the card at its anchor, on the side that was chosen when it opened. */
function usePlacement(
  card: RefObject<HTMLElement | null>,
  sessionId: number | undefined,
  findAnchor: SessionPeekPopoverProps['findAnchor'],
): void {
  // As an effect event it sees the newest findAnchor without being a dependency. The calendar
  // passes a new function at each render, which would otherwise rerun the effect, choose the side
  // again and pull focus back to the card.
  const anchorBox = useEffectEvent((id: number) => findAnchor(id)?.getBoundingClientRect());

  // Runs before the browser paints, so the card is not seen at a place it has yet to leave.
  useLayoutEffect(() => {
    const element = card.current;
    const opening = sessionId === undefined ? undefined : anchorBox(sessionId);
    if (!element || !opening || sessionId === undefined) return;
    const side = peekSide(opening, element.offsetHeight, innerHeight);
    let frame = 0;

    function place() {
      frame = 0;
      const anchor = anchorBox(sessionId!);
      // With the anchor gone for the moment, the card keeps its last position.
      if (!anchor) return;
      const { offsetWidth: width, offsetHeight: height } = element!;
      const { top, left } = placePeek(
        anchor,
        side,
        { width, height },
        { width: innerWidth, height: innerHeight },
      );
      Object.assign(element!.style, { top: `${top}px`, left: `${left}px` });
    }
    const placeSoon = () => {
      // A burst of events asks for one frame only, since frame stays non-zero until place resets
      // it.
      frame ||= requestAnimationFrame(place);
    };

    place();
    element.focus({ preventScroll: true });
    const size = new ResizeObserver(placeSoon);
    size.observe(element);
    // Scroll events of inner elements do not bubble to the window; capture lets it hear them, such
    // as those of the time grid.
    window.addEventListener('scroll', placeSoon, { capture: true, passive: true });
    window.addEventListener('resize', placeSoon);
    return () => {
      // A frame still waiting would place the card by the old session's anchor.
      cancelAnimationFrame(frame);
      size.disconnect();
      window.removeEventListener('scroll', placeSoon, { capture: true });
      window.removeEventListener('resize', placeSoon);
    };
  }, [card, sessionId]);
}
