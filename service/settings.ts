// What a deployment can choose, read from the environment once.
import path from 'node:path';
import { StartError } from './core/errors';

export interface Settings {
  /** Everything that the service keeps. */
  dataFolder: string;
  /** 0 takes any free one. */
  port: number;
  accessTokenSeconds: number;
  /** New accounts need an invite code; the first one never does, or nobody could issue any. */
  inviteRequired: boolean;
  /**
   * After so long without its recorder, minutes are made of what was heard. They are made anew when the sound arrives or the recorder
   * comes back.
   */
  recorderPatienceSeconds: number;
  /** Ends the made-up e-mail addresses of accounts that have none; the client knows them by it. */
  placeholderEmailSuffix: string;
  /** Opens the control endpoint with which tests make the service fail. */
  faults: boolean;
  /** The built client. */
  clientFolder: string;
  /** Writes minutes and notes; without one, plain rules do. */
  model?: ModelSettings;
}

export interface ModelSettings {
  /** Of an endpoint with OpenAI's chat completions, for example "http://localhost:8080/v1". */
  url: string;
  name: string;
  /** Empty where none is wanted. */
  key: string;
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  return {
    dataFolder: path.resolve(env.PARLEVO_DATA || 'data'),
    port: wholeNumber(env, 'PARLEVO_PORT', 8787, 0, 65_535),
    accessTokenSeconds: wholeNumber(env, 'PARLEVO_ACCESS_TOKEN_SECONDS', 15 * 60, 1, 24 * 60 * 60),
    inviteRequired: env.PARLEVO_INVITE_REQUIRED === '1',
    recorderPatienceSeconds: wholeNumber(env, 'PARLEVO_RECORDER_PATIENCE_SECONDS', 10 * 60, 1, 24 * 60 * 60),
    placeholderEmailSuffix: env.PARLEVO_BUILD_PLACEHOLDER_EMAIL_SUFFIX || '@phone.parlevo.local',
    faults: env.PARLEVO_FAULTS === '1',
    clientFolder: path.resolve('dist'),
    model: modelIn(env),
  };
}

function modelIn(env: NodeJS.ProcessEnv): ModelSettings | undefined {
  const url = env.PARLEVO_MODEL_URL;
  if (!url) return undefined;
  // It isn't repeated here: some addresses hold a password.
  if (!/^https?:/.test(url) || !URL.canParse(url))
    throw new StartError('PARLEVO_MODEL_URL must be an address like http://localhost:8080/v1.');
  return { url, name: env.PARLEVO_MODEL || 'default', key: env.PARLEVO_MODEL_KEY || '' };
}

function wholeNumber(env: NodeJS.ProcessEnv, name: string, fallback: number, least: number, most: number) {
  const text = env[name];
  if (!text) return fallback;
  const value = Number(text);
  if (!Number.isInteger(value) || value < least || value > most)
    throw new StartError(`${name} must be a whole number from ${least} to ${most}, not "${text}".`);
  return value;
}
