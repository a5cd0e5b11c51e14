import { createContext } from 'react';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';

/** What stands in for a page whose code is still on its way; the app's frame gives its own. */
export const LoadingView = createContext(<FullScreenSpinner />);
