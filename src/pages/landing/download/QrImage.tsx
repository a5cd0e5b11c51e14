/*
 * Draws a value as a QR picture in the browser and shows a skeleton of the same size until then,
 * or for good if drawing fails.
 */
import { useEffect, useState } from 'react';
import { Skeleton } from '../../../core/ui/Skeleton';

interface QrImageProps {
  value: string;
  alt: string;
  size?: number;
}

export function QrImage({ value, alt, size = 176 }: QrImageProps) {
  // Remembers which value it was drawn from, so that a changed value shows the skeleton and not
  // the old code.
  const [picture, setPicture] = useState<{ of: string; address: string }>();

  useEffect(() => {
    let isCurrent = true;
    void drawQr(value, 2 * size).then(
      (address) => isCurrent && setPicture({ of: value, address }),
      // The page can be opened without it.
      () => undefined,
    );
    // A drawing that finishes after a change or unmount is dropped.
    return () => {
      isCurrent = false;
    };
  }, [value, size]);

  return (
    <span className="pv-download__qr" style={{ width: size, height: size }}>
      {picture?.of === value ? (
        <img src={picture.address} alt={alt} width={size} height={size} />
      ) : (
        <Skeleton />
      )}
    </span>
  );
}

async function drawQr(value: string, width: number): Promise<string> {
  // Loaded on first use, apart from the page's own code.
  const { toDataURL } = await import('qrcode');
  // Black on white, whatever the skin: many cameras can't read light on dark.
  return toDataURL(value, { width, margin: 2, errorCorrectionLevel: 'M' });
}
