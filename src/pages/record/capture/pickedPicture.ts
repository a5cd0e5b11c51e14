// The picture that somebody wants to write a note on. It waits in this page until it is saved or taken away, whatever else he
// does meanwhile: a photo taken for it may exist nowhere else.
import { create } from 'zustand';
import { onSessionReset } from '../../../core/session/generation';

export const usePickedPicture = create<{ picture?: File }>()(() => ({}));

export const pickPicture = (picture: File) => usePickedPicture.setState({ picture });

/** Unless another one has taken its place. */
export function forgetPicture(saved: File): void {
  if (usePickedPicture.getState().picture === saved) usePickedPicture.setState({ picture: undefined });
}

onSessionReset(() => usePickedPicture.setState({ picture: undefined }));
