// The rules of every skin. Only main.tsx imports them: so they end up in the one stylesheet that the page waits for, and
// the first frame and every switch show a skin whole.
import.meta.glob('./*/*.css', { eager: true });
