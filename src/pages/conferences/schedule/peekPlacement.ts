// Where the card of a session stands beside what it belongs to. All in pixels of the window.

/** Kept free at every edge of the window. */
const edge = 12;
/** Between the anchor and the card. */
const gap = 8;

type Side = 'above' | 'below';
type Box = Pick<DOMRect, 'top' | 'bottom' | 'left'>;
interface Size {
  width: number;
  height: number;
}

export function peekSide(anchor: Box, cardHeight: number, windowHeight: number): Side {
  const roomBelow = windowHeight - anchor.bottom - gap - edge;
  const roomAbove = anchor.top - gap - edge;
  return cardHeight <= roomBelow || roomBelow >= roomAbove ? 'below' : 'above';
}

export function placePeek(anchor: Box, side: Side, card: Size, view: Size): { top: number; left: number } {
  const wanted = side === 'below' ? anchor.bottom + gap : anchor.top - gap - card.height;
  const lowest = Math.max(edge, view.height - edge - card.height);
  const rightmost = view.width - edge - card.width;
  return {
    top: Math.round(Math.min(Math.max(edge, wanted), lowest)),
    left: Math.round(Math.min(Math.max(edge, anchor.left), rightmost)),
  };
}
