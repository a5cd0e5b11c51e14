/**
 * Draws the product image as a square; the empty alt marks it as decoration.
 */
export function ProductImage({ size }: { size: number }) {
  return <img src="/products/parlevo.png" alt="" width={size} height={size} />;
}
