// The way from the session editor back to the console, which then shows the session that was edited.
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { routes } from '../../../core/routes';
import { returning } from '../../../core/ui/useComesBack';
import { useConferenceLink } from '../conferenceLinks';

interface ConsoleState {
  editedSession: number;
}

export function useConsoleReturn(slug: string) {
  const navigate = useNavigate();
  const toPage = useConferenceLink();

  function link(editedSession?: number) {
    const { to, state } = toPage(routes.conferenceManage(slug));
    return { to, state: { ...state, ...returning, ...(editedSession && { editedSession }) } };
  }
  return {
    link,
    goBack(editedSession?: number) {
      const { to, state } = link(editedSession);
      void navigate(to, { state, replace: true });
    },
  };
}

/** In the console: the session whose editor was left just now. Whoever goes back in the history finds the page where it was. */
export function useEditedSession(): number | undefined {
  const state = useLocation().state as Partial<ConsoleState> | null;
  return useNavigationType() === 'POP' ? undefined : state?.editedSession;
}
