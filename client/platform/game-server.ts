// Where this page finds the game server.
import { deployment } from './deployment.ts';
import { reportsNativePlatform } from './native-bridges.ts';

export const LOOPBACK_HOSTS: readonly string[] = ['localhost', '127.0.0.1', '::1', '[::1]'];

/** A page on this machine has its own. The phone app serves its page locally too, but has none there. */
export function getGameServerOrigin(): string {
  const { hostname, origin } = window.location;
  const isOwnServer = LOOPBACK_HOSTS.includes(hostname) && !isDedicatedServerNativeRuntime();
  return (isOwnServer ? origin : deployment.officialOrigin).replace(/\/+$/, '');
}

export function isDedicatedServerNativeRuntime(): boolean {
  const { veskAppRuntime, veskAppRuntimeHint } = document.documentElement.dataset;
  return reportsNativePlatform() || veskAppRuntime === 'capacitor' || veskAppRuntimeHint === 'capacitor';
}
