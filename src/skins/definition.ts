import type { CopyOverlay } from '../core/language/overlay';
import type { SkinId } from '../core/ui/skinIds';
import type { ResolvedAppearance, SkinSlotSet } from '../core/ui/SkinSlot';

/** What a skin's folder says about itself. */
export interface Skin {
  /** What its styles define; the first is used where another is asked for. */
  readonly appearances: readonly ResolvedAppearance[];
  /** Its drawings, fetched when the skin is chosen. */
  readonly loadSlots: () => Promise<SkinSlotSet>;
  /** Letters that only this skin uses. */
  readonly loadFonts?: () => Promise<void>;
  /** Interface texts of its own. */
  readonly loadCopy?: () => Promise<CopyOverlay>;
}

export interface SkinDefinition extends Skin {
  readonly id: SkinId;
  /** Keys of its name and its one-line description in the dictionaries. */
  readonly labelKey: `skin.${SkinId}`;
  readonly descKey: `skin.${SkinId}Desc`;
}
