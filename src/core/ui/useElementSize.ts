import { useCallback, useState, type RefCallback } from 'react';

type MeasuredSize = [attach: RefCallback<HTMLElement>, pixels: number];

/** The width of the element that the first value is attached to as its ref; 0 while there is none. */
export function useElementWidth(): MeasuredSize {
  return useElementSize('width');
}

export function useElementHeight(): MeasuredSize {
  return useElementSize('height');
}

function useElementSize(side: 'width' | 'height'): MeasuredSize {
  const [pixels, setPixels] = useState(0);
  const attach = useCallback<RefCallback<HTMLElement>>(
    (element) => {
      if (!element) return;
      // At once, so that the first paint is right already.
      setPixels(side === 'width' ? element.clientWidth : element.clientHeight);
      const observer = new ResizeObserver(([entry]) => {
        if (entry) setPixels(entry.contentRect[side]);
      });
      observer.observe(element);
      return () => {
        observer.disconnect();
        setPixels(0);
      };
    },
    [side],
  );
  return [attach, pixels];
}
