// The desktop shell as the client sees it. A member that is missing means that its feature is off: the client then
// records, uploads and signs in the browser's way. Every accessor reads the window again, so nothing here is cached.
import type { Language } from '../language/languages';

/** Ends a listener registration. */
export type Unsubscribe = () => void;

export interface DesktopBridge {
  isDesktopShell?: boolean;
  /** Replaces the build's version where non-empty. */
  appVersion?: string;
  /** Replaces the configured site origin in share links where non-empty. */
  publicSiteOrigin?: string;
  /** The client only tests for "darwin" (macOS). */
  platform?: string;
  recordingStorage?: RecordingStorageBridge;
  momentUpload?: MomentUploadBridge;
  tray?: TrayBridge;
  lifecycle?: LifecycleBridge;
  locale?: LocaleBridge;
  transcriptWindow?: TranscriptWindowBridge;
  deepLink?: DeepLinkBridge;
  recordingPermissions?: RecordingPermissionsBridge;
  systemAudio?: SystemAudioBridge;
}

/** What is known of a recording when it ends; `occurredAt` is an ISO 8601 date-time. */
interface RecordingDetails {
  title: string;
  occurredAt: string;
  durationSec?: number;
  /** The live transcript as text. */
  sourceText?: string;
  /** The moment that the service created while the recording ran. */
  managedMomentId?: number;
}

export interface PendingRecording extends Partial<RecordingDetails> {
  id: string;
  filename: string;
  size: number;
  autoAttempts?: number;
  permanentError?: boolean;
  error?: string;
}

/** Recordings on disk: the running one ("active") and those not yet uploaded ("pending"). */
export interface RecordingStorageBridge {
  beginActive(recording: {
    filename: string;
    mimeType: string;
    title: string;
    occurredAt: string;
    ownerId: string | null;
  }): Promise<{ id: string } | null | undefined>;
  /** False when the active recording is gone. */
  appendActive(id: string, bytes: Uint8Array): Promise<boolean>;
  setManagedMoment(id: string, momentId: number): unknown;
  /** Falsy when no audio was kept. */
  finalizeActive(id: string, details: RecordingDetails): Promise<unknown>;
  discardActive(id: string): unknown;
  save(
    recording: RecordingDetails & {
      bytes: Uint8Array;
      filename: string;
      mimeType: string;
      ownerId: string | null;
    },
  ): Promise<{ id: string; filename: string; size: number } | null | undefined>;
  listPending(ownerId: string | null): Promise<PendingRecording[]>;
  markUploaded(id: string, momentId: number): Promise<unknown>;
  markRetryable(id: string, error: string, options: { manual: boolean; permanent: boolean }): unknown;
  /** False when the file could not be deleted. */
  deletePending(id: string): Promise<boolean>;
  playbackForMoment(
    momentId: number,
  ): Promise<{ url: string; filename: string; durationSec?: number } | null | undefined>;
  getSettings(): Promise<{ directory: string }>;
  /** Nothing when the choice failed. */
  chooseDirectory(): Promise<{ directory: string } | null | undefined>;
}

export type MomentUploadSource =
  | { recordingId: string }
  | { path: string; filename: string; mimeType: string }
  | { bytes: Uint8Array; filename: string; mimeType: string };

export interface OpenedUpload {
  handle: string;
  filename: string;
  mimeType: string;
  size: number;
  /** Hexadecimal. */
  sha256: string;
  durationSec?: number;
}

/** Uploads that the shell itself reads from disk and sends. */
export interface MomentUploadBridge {
  /** Empty when the file has no path on disk. */
  pathForFile(file: File): string | null | undefined;
  open(source: MomentUploadSource): Promise<OpenedUpload | null | undefined>;
  onProgress(listener: (progress: { handle: string; sent: number }) => void): Unsubscribe;
  /** `status` is null when no answer came. */
  send(
    handle: string,
    ticket: { uploadURL: string; method: string; formFields: Record<string, string> },
  ): Promise<{ ok: boolean; status: number | null; message?: string } | null | undefined>;
  cancel(handle: string): unknown;
  close(handle: string): unknown;
}

interface TrayBridge {
  updateRecordingState(state: { active: boolean }): unknown;
  onStartRecording(listener: () => void): Unsubscribe;
}

interface LifecycleBridge {
  setAuthenticated(authenticated: boolean): unknown;
  onPrepareQuit(listener: () => void): Unsubscribe;
  /** The client's answer to "prepare to quit", once no recording is running or being saved. */
  recordingSafeToQuit(): unknown;
}

interface LocaleBridge {
  setLanguage(language: Language): unknown;
}

/** What the floating transcript window shows is settled where it is filled. */
interface TranscriptWindowBridge<State = unknown> {
  update(state: State): unknown;
  /** True when the window opened. */
  open(state: State, options?: { userInitiated: true }): Promise<boolean>;
  close(): unknown;
  onAppDeactivated(listener: () => void): Unsubscribe;
  /** "done", "mode-summary", or another text, which means the transcript. */
  onAction(listener: (action: string) => void): Unsubscribe;
}

/** Links of the application's own scheme that reached the shell. */
interface DeepLinkBridge {
  takePending(): Promise<string[]>;
  onPending(listener: () => void): Unsubscribe;
}

/** "granted", "denied", "restricted" or "not-determined"; anything else counts as unknown. */
type SystemPermission = string;

interface RecordingPermissionsBridge {
  get(): Promise<{
    microphone: SystemPermission;
    systemAudio: SystemPermission;
    systemAudioSupported: boolean;
  }>;
  requestMicrophone(): Promise<boolean>;
  openSettings(kind: 'microphone' | 'system-audio'): Promise<boolean>;
}

/** Delivers mono 16-bit little-endian PCM at 16 kHz. */
export interface SystemAudioBridge {
  start(): Promise<{ started: boolean; reason?: string }>;
  onData(listener: (bytes: Uint8Array) => void): Unsubscribe;
  onError(listener: (message?: string) => void): Unsubscribe;
  stop(): Promise<unknown>;
}

declare global {
  interface Window {
    parlevoDesktop?: DesktopBridge;
  }
}

export function desktopBridge(): DesktopBridge | undefined {
  return globalThis.window?.parlevoDesktop;
}

export function isDesktopShell(): boolean {
  return desktopBridge()?.isDesktopShell === true;
}

export const recordingStorageBridge = () => desktopBridge()?.recordingStorage;
export const momentUploadBridge = () => desktopBridge()?.momentUpload;
export const trayBridge = () => desktopBridge()?.tray;
export const lifecycleBridge = () => desktopBridge()?.lifecycle;
export const localeBridge = () => desktopBridge()?.locale;
export const transcriptWindowBridge = () => desktopBridge()?.transcriptWindow;
export const deepLinkBridge = () => desktopBridge()?.deepLink;
export const recordingPermissionsBridge = () => macBridge()?.recordingPermissions;
export const systemAudioBridge = () => macBridge()?.systemAudio;

/** Only macOS asks for recording permissions of its own and lets the shell capture what the computer plays. */
function macBridge(): DesktopBridge | undefined {
  const bridge = desktopBridge();
  return bridge?.platform === 'darwin' ? bridge : undefined;
}
