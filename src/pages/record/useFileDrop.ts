import { useState, type DragEvent } from 'react';

/** Lets files be dropped on an element; without a taker, the browser does as it likes. */
export function useFileDrop(onFile: ((file: File) => void) | undefined) {
  const [isOver, setIsOver] = useState(false);
  const takes = ({ dataTransfer }: DragEvent) => onFile && dataTransfer.types.includes('Files');
  return {
    isOver: isOver && onFile !== undefined,
    handlers: {
      onDragOver(event: DragEvent) {
        if (!takes(event)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
        setIsOver(true);
      },
      onDragLeave(event: DragEvent) {
        // Also told when the pointer only moves onto something inside.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsOver(false);
      },
      onDrop(event: DragEvent) {
        setIsOver(false);
        if (!takes(event)) return;
        event.preventDefault();
        const file = event.dataTransfer.files[0];
        if (file) onFile!(file);
      },
    },
  };
}
