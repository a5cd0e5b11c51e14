import { useEffect, useState } from 'react';

/** The answer of a question that is asked once a page load, however often its view comes and goes. */
export function useOncePerPageLoad<Answer>(ask: () => Promise<Answer>): Answer | undefined {
  const [answer, setAnswer] = useState<Answer>();
  useEffect(() => {
    let shown = true;
    void askOnce(ask).then((value) => {
      if (shown) setAnswer(value);
    });
    return () => {
      shown = false;
    };
  }, [ask]);
  return answer;
}

const answers = new Map<() => Promise<unknown>, Promise<unknown>>();

function askOnce<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  let answer = answers.get(ask) as Promise<Answer> | undefined;
  if (!answer) {
    answer = ask();
    answers.set(ask, answer);
  }
  return answer;
}
