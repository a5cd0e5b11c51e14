// The plugins that the Android shell offers. One that is missing or incomplete counts as absent: its feature is off.

export interface WebBundleUpdaterPlugin {
  getInfo(): Promise<{ shellVersion: string }>;
  notifyReady(): Promise<unknown>;
  install(bundle: { url: string; version: string; sha256: string }): Promise<{ path: string }>;
  activate(bundle: { path: string; version: string }): Promise<unknown>;
}

/** Keeps the process alive while a recording runs, and answers for the permissions that this needs. */
interface RecordingKeepAlivePlugin {
  start(): Promise<unknown>;
  stop(): Promise<unknown>;
  getStatus?(): Promise<{ microphone: unknown; notifications: unknown }>;
  requestMicrophone?(): Promise<unknown>;
  requestNotifications?(): Promise<unknown>;
  openSettings?(): Promise<unknown>;
}

declare global {
  interface Window {
    parlevoAndroid?: {
      Plugins?: {
        WebBundleUpdater?: Partial<WebBundleUpdaterPlugin>;
        RecordingKeepAlive?: Partial<RecordingKeepAlivePlugin>;
      };
    };
  }
}

export function webBundleUpdaterPlugin(): WebBundleUpdaterPlugin | undefined {
  const plugin = plugins()?.WebBundleUpdater;
  return offers(plugin, ['getInfo', 'notifyReady', 'install', 'activate'])
    ? (plugin as WebBundleUpdaterPlugin)
    : undefined;
}

export function keepAlivePlugin(): RecordingKeepAlivePlugin | undefined {
  const plugin = plugins()?.RecordingKeepAlive;
  return offers(plugin, ['start', 'stop']) ? (plugin as RecordingKeepAlivePlugin) : undefined;
}

function plugins() {
  return globalThis.window?.parlevoAndroid?.Plugins;
}

function offers<Plugin extends object>(plugin: Plugin | undefined, operations: (keyof Plugin)[]): boolean {
  return plugin !== undefined && operations.every((name) => typeof plugin[name] === 'function');
}
