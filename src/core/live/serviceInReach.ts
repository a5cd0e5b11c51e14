import { isThisMachine } from '../util/thisMachine';
import { webSocketUrl } from './openApiWebSocket';

/** Whether calling the service makes sense: without a network only one on this machine answers. */
export function isServiceInReach(): boolean {
  return navigator.onLine || isThisMachine(webSocketUrl('').hostname);
}
