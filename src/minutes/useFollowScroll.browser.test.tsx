import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useFollowScroll } from './useFollowScroll';

function Lines({ count, firstHeight = 40 }: { count: number; firstHeight?: number }) {
  const scroller = useRef<HTMLDivElement>(null);
  const follow = useFollowScroll(scroller, count === 0);
  return (
    <>
      <div
        ref={scroller}
        data-testid="scroller"
        style={{ height: 200, overflow: 'auto' }}
        onScroll={follow.onScroll}
        onWheelCapture={follow.onWheelCapture}
      >
        {Array.from({ length: count }, (_, index) => (
          <div key={index} style={{ height: index === 0 ? firstHeight : 40 }} />
        ))}
      </div>
      <button onClick={follow.stop}>Jump</button>
    </>
  );
}

const nextFrames = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

test('follows until the user looks back, and again from the end', async () => {
  const view = await render(<Lines count={20} />);
  const scroller = view.getByTestId('scroller').element();
  const toEnd = () => scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight;
  await view.rerender(<Lines count={21} />);
  expect(toEnd()).toBe(0);

  // A jump begins right after a line has come: what following did last is reported only now.
  (view.getByRole('button').element() as HTMLElement).click();
  await nextFrames();
  scroller.scrollTop -= 10;
  await nextFrames();
  await view.rerender(<Lines count={22} />);
  expect(toEnd()).toBe(50);

  scroller.scrollTop -= 300;
  await nextFrames();
  // The next line comes in the very moment in which the user is back at the end.
  scroller.scrollTop = scroller.scrollHeight;
  await view.rerender(<Lines count={23} />);
  expect(toEnd()).toBe(0);

  // The phone is turned, and nobody speaks.
  (scroller as HTMLElement).style.height = '90px';
  await nextFrames();
  expect(toEnd()).toBe(0);
});

test('goes on when a line above gets shorter in the moment in which others come', async () => {
  const view = await render(<Lines count={20} firstHeight={120} />);
  const scroller = view.getByTestId('scroller').element();
  await nextFrames();
  await view.rerender(<Lines count={25} />);
  expect(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight).toBe(0);

  // Whoever looks back keeps in view what he reads.
  scroller.scrollTop -= 300;
  await nextFrames();
  const { scrollTop } = scroller;
  await view.rerender(<Lines count={30} firstHeight={100} />);
  await nextFrames();
  expect(scroller.scrollTop).toBe(scrollTop + 60);
});
