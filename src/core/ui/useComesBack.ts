import { useLocation, useNavigationType } from 'react-router';

/** Navigation state of a way back that leads forward in the history. */
export const returning = { returning: true } as const;

/** The user has been on this page before and finds it as he left it; a page that is opened anew begins at the top. */
export function useComesBack(): boolean {
  const state = useLocation().state as Partial<typeof returning> | null;
  return useNavigationType() === 'POP' || state?.returning === true;
}
