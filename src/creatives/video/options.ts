import {
  flag,
  list,
  maybe,
  number,
  withDefault,
  record,
  text,
  textId,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import { MAX_REFERENCES, readReferencePolicy, type ReferencePolicy } from '../references/records.ts'
import type { VideoProject } from './project.ts'

const readModel = record({
  id: textId,
  label: text,
  available: flag,
  /** It animates a picture from the approved narration. */
  audio_reference: flag,
  /** False for one that can't take a subject's picture. */
  reference_images: withDefault(flag, true),
})

export type VideoModelOption = Read<typeof readModel>

/** A part of the studio is there when the service says 1. */
const isSupported: Reader<boolean> = (value) => number(value) === 1

/** What the service offers this account: the answer of `videos/options`. */
export const readVideoOptions = record({
  available: flag,
  generate_authorization_version: isSupported,
  panel_conversation_version: isSupported,
  speech_version: isSupported,
  lip_sync_available: flag,
  lip_sync_redo_version: isSupported,
  clip_review_version: isSupported,
  shot_duration_edit_version: isSupported,
  timeline_edit_version: isSupported,
  /** In seconds. Null where the service doesn't say: a save then allows 60, a video 900. */
  max_seconds: maybe(number),
  max_shots: withDefault(number, 12),
  max_script_characters: withDefault(number, 24_000),
  aspect_ratios: list(textId),
  voice_personas: list(textId),
  caption_fonts: list(textId),
  references: maybe(readReferencePolicy),
  video_models: list(readModel),
})

export type VideoOptions = Read<typeof readVideoOptions>

const ANY_MODEL: VideoModelOption = {
  id: 'auto',
  label: 'Auto · match my references',
  available: true,
  audio_reference: false,
  reference_images: true,
}

export const modelsOf = (options: VideoOptions | null): readonly VideoModelOption[] =>
  options?.video_models.length ? options.video_models : [ANY_MODEL]

export const voicesOf = (options: VideoOptions | null): readonly string[] =>
  options?.voice_personas.length ? options.voice_personas : ['quorvin']

export const aspectRatiosOf = (options: VideoOptions | null): readonly string[] =>
  options?.aspect_ratios.length ? options.aspect_ratios : ['16:9']

export const policyOf = (options: VideoOptions | null): ReferencePolicy | null =>
  options?.references ?? null

export const maxReferencesOf = (options: VideoOptions | null): number =>
  options?.references?.max_files ?? MAX_REFERENCES

/** Longest movie in seconds that the editors work with. */
export const maxSecondsOf = (options: VideoOptions | null): number => options?.max_seconds ?? 60

/** The generator that the brief names; undefined for one that the service no longer lists. */
export const modelOf = (
  { production }: Pick<VideoProject, 'production'>,
  options: VideoOptions | null,
): VideoModelOption | undefined => modelsOf(options).find(({ id }) => id === production.video_model)

/** Speech drives the picture: the approved recording is what the generator works from. */
export const isAudioDriven = (
  project: Pick<VideoProject, 'production'>,
  options: VideoOptions | null,
): boolean => modelOf(project, options)?.audio_reference === true

/** The generator that speech drives, where this account has one. */
export const drivenModelOf = (options: VideoOptions | null): string | undefined =>
  options?.video_models.find(({ audio_reference, available }) => audio_reference && available)?.id
