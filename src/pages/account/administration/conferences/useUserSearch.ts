import { useEffect, useState } from 'react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';

/** Between two letters of a word that is being typed. */
const typingPauseMs = 250;
const mostUsers = 12;

interface Answer {
  text: string;
  users: AdminUserRecord[];
  error: string;
}

const nothing = { users: [], error: '' };

/** While `active`: the users that match the text. None while it is being typed, so that nobody picks one of an earlier text. */
export function useUserSearch(text: string, active: boolean) {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [activeIndex, setActiveIndex] = useState(0);

  useEffect(() => {
    if (!active) return;
    let isWanted = true;
    const show = (next: Answer) => {
      if (!isWanted) return;
      setAnswer(next);
      setActiveIndex(0);
    };
    const timer = setTimeout(() => {
      api.adminListUsers({ query: text, limit: mostUsers }).then(
        ({ users }) => show({ text, users, error: '' }),
        (failure: unknown) => show({ text, users: [], error: apiErrorMessage(failure) }),
      );
    }, typingPauseMs);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [text, active]);

  const isAnswered = answer?.text === text;
  const { users, error } = isAnswered ? answer : nothing;
  return { users, error, searching: active && !isAnswered, activeIndex, setActiveIndex };
}
