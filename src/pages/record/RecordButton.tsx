import { Mic } from 'lucide-react';
import { motion } from 'motion/react';
import { useTranslation } from 'react-i18next';
import { SkinSlot } from '../../core/ui/SkinSlot';

interface RecordButtonProps {
  state: 'idle' | 'starting' | 'recording';
  disabled?: boolean;
  onClick: () => void;
}

/** Starts a recording and, in the live view, ends it. */
export function RecordButton({ state, disabled, onClick }: RecordButtonProps) {
  const { t } = useTranslation();
  return (
    // One button to the eye: it moves from the middle of the page to the live view's bar, and back.
    <motion.div className="pv-record-button" layoutId="record-button" transition={travel}>
      <button
        type="button"
        className={`pv-recbtn ${state === 'idle' ? '' : `is-${state}`}`}
        aria-label={t(state === 'recording' ? 'record.stopRecording' : 'record.startRecording')}
        disabled={disabled}
        onClick={onClick}
      >
        <SkinSlot
          name="record.button"
          state={state}
          fallback={
            <span className="pv-ic">
              {state === 'recording' ? (
                <span className="pv-stop-glyph" />
              ) : (
                <SkinSlot name="icon.mic" size={26} fallback={<Mic size={26} aria-hidden="true" />} />
              )}
            </span>
          }
        />
      </button>
    </motion.div>
  );
}

const travel = { duration: 0.42, ease: [0.22, 1, 0.36, 1] } as const;
