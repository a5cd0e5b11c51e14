// Drops the reply of a load that a newer load has overtaken. A view keeps the counter with `useRef(0)`:
//
//   const request = nextRequestId(counter);
//   const page = await api.listUsers(query);
//   if (isLatestRequest(counter, request)) show(page);

interface RequestCounter {
  current: number;
}

export function nextRequestId(counter: RequestCounter): number {
  counter.current += 1;
  return counter.current;
}

export function isLatestRequest(counter: RequestCounter, id: number): boolean {
  return counter.current === id;
}
