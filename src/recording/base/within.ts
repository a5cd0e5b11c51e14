/**
 * Fails with the message when the work takes longer.
 * @param late what to do with a result that comes after the limit
 */
export function within<Result>(
  milliseconds: number,
  work: Promise<Result>,
  message = '',
  late?: (result: Result) => void,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    let isOver = false;
    const timer = setTimeout(() => {
      isOver = true;
      reject(new Error(message));
    }, milliseconds);
    work
      .then((result) => (isOver ? late?.(result) : resolve(result)), reject)
      .finally(() => clearTimeout(timer));
  });
}
