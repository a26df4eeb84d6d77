import {
  flag,
  list,
  optional,
  number,
  withDefault,
  object,
  text,
  textId,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import { MAX_REFERENCES, readReferencePolicy, type ReferencePolicy } from '../references/records.ts'
import type { VideoProject } from './project.ts'

const readModel = object({
  id: textId,
  label: text,
  available: flag,
  /** Whether the model generates the footage from the approved recording of the script. */
  audio_reference: flag,
  /** Whether the model can use a picture of a person or thing that should appear in the video. */
  reference_images: withDefault(flag, true),
})

export type VideoModelOption = Read<typeof readModel>

const readSupport: Reader<boolean> = (value) => number(value) === 1

const DEFAULT_MAX_SHOTS = 12

/** The video features and limits that are available to the account, from `videos/options`. */
export const readVideoOptions = object({
  available: flag,
  lip_sync_available: flag,

  // The service reports 1 for each of these features that it supports. They are read as booleans.
  /**
   * Whether the service first creates a plan, and generates the video only after the user has
   * confirmed it. Otherwise, this app can't request videos.
   */
  generate_authorization_version: readSupport,
  /** Whether the service can create a conversation for a video. Otherwise, one has to be open. */
  panel_conversation_version: readSupport,
  speech_version: readSupport,
  /** Whether the lip sync of a finished video can be repeated without new footage. */
  lip_sync_redo_version: readSupport,
  clip_review_version: readSupport,
  shot_duration_edit_version: readSupport,
  timeline_edit_version: readSupport,

  /**
   * Maximum length of a video, in seconds. If the service reports none (null), the editors allow up
   * to 60 seconds, but a video can be generated with up to 900.
   */
  max_seconds: optional(number),
  max_shots: withDefault(number, DEFAULT_MAX_SHOTS),
  max_script_characters: withDefault(number, 24_000),
  aspect_ratios: list(textId),
  voice_personas: list(textId),
  caption_fonts: list(textId),
  references: optional(readReferencePolicy),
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

export const getVideoModels = (options: VideoOptions | null): readonly VideoModelOption[] =>
  options?.video_models.length ? options.video_models : [ANY_MODEL]

export const getNarrationVoices = (options: VideoOptions | null): readonly string[] =>
  options?.voice_personas.length ? options.voice_personas : ['quorvin']

export const getAspectRatios = (options: VideoOptions | null): readonly string[] =>
  options?.aspect_ratios.length ? options.aspect_ratios : ['16:9']

export const getReferenceFilePolicy = (options: VideoOptions | null): ReferencePolicy | null =>
  options?.references ?? null

export const getMaxReferenceFiles = (options: VideoOptions | null): number =>
  options?.references?.max_files ?? MAX_REFERENCES

/** Returns the maximum length of a movie in the editors, in seconds. */
export const getMaxVideoSeconds = (options: VideoOptions | null): number =>
  options?.max_seconds ?? 60

/** Returns how many shots a movie can have. */
export const getMaxShots = (options: VideoOptions | null): number =>
  options?.max_shots ?? DEFAULT_MAX_SHOTS

/**
 * Returns the video model that is selected in the brief, or undefined if the service no longer
 * lists it.
 */
export const getSelectedVideoModel = (
  { production }: Pick<VideoProject, 'production'>,
  options: VideoOptions | null,
): VideoModelOption | undefined =>
  getVideoModels(options).find(({ id }) => id === production.video_model)

/**
 * Returns whether the brief's video model generates the footage from the approved recording of the
 * script.
 */
export const isAudioDrivenVideo = (
  project: Pick<VideoProject, 'production'>,
  options: VideoOptions | null,
): boolean => getSelectedVideoModel(project, options)?.audio_reference === true

/**
 * Returns the ID of the first available video model that generates the footage from recorded
 * speech.
 */
export const getAudioDrivenModelId = (options: VideoOptions | null): string | undefined =>
  options?.video_models.find(({ audio_reference, available }) => audio_reference && available)?.id
