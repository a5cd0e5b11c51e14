// Finds the speech models that ./run has fetched: the one that detects voices, and one for each language.
import fs from 'node:fs';
import path from 'node:path';

const folder = () => path.resolve(process.env.PARLEVO_SPEECH_MODELS || 'speech-models');

export const voiceDetector = () => path.join(folder(), 'voices.onnx');

export interface LanguageModel {
  encoder: string;
  decoder: string;
  tokens: string;
}

/** The languages that can be understood, English first; none before the models are there, which may be while the service runs. */
export function installedLanguages(): string[] {
  if (!fs.existsSync(voiceDetector())) return [];
  const languages = fs.readdirSync(folder()).filter((name) => modelOf(name) !== undefined);
  return languages.sort((one, other) => Number(other === 'en') - Number(one === 'en'));
}

export function modelOf(language: string): LanguageModel | undefined {
  const fileOf = (names: readonly string[]) =>
    names.map((name) => path.join(folder(), language, name)).find((file) => fs.existsSync(file));
  const encoder = fileOf(['encoder_model.onnx', 'encoder_model.ort']);
  const decoder = fileOf(['decoder_model_merged.onnx', 'decoder_model_merged.ort']);
  const tokens = fileOf(['tokens.txt']);
  return encoder && decoder && tokens ? { encoder, decoder, tokens } : undefined;
}
