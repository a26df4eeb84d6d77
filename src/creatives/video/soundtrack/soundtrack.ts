import {
  anyId,
  id,
  list,
  optional,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { fileDetailsStore } from '../../references/fileDetails.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import type { SoundtrackMix, TimedEffect } from './soundtrackMix.ts'

const readItem = object({
  id: anyId,
  kind: oneOf('sfx', 'music', 'mix'),
  status: oneOf('queued', 'running', 'ready', 'failed'),
  /** The AI model that generated the audio. */
  model: text,
  message: text,
  file_id: optional(id),
})

/**
 * Music or a sound effect that was generated for a video, or a version of its movie with another
 * soundtrack.
 */
export type SoundtrackItem = Read<typeof readItem>

const readSoundtrack = object({
  items: list(readItem),
  music_models: list(object({ id: textId, name: text })),
})

export type Soundtrack = Read<typeof readSoundtrack>

export const loadSoundtrack = (studio: VideoStudioCore, videoId: number, signal: AbortSignal) =>
  studio.request(path`videos/${videoId}/soundtrack`, null, {
    read: readSoundtrack,
    signal,
    fallbackMessage: 'Soundtrack status could not be loaded.',
  })

export const isSoundtrackItemPending = ({ status }: SoundtrackItem): boolean =>
  status === 'queued' || status === 'running'

const KINDS = { mix: 'Movie with soundtrack', music: 'Music', sfx: 'Sound effect' } as const

export const getSoundtrackItemKindLabel = ({ kind }: SoundtrackItem): string => KINDS[kind]

/** The soundtrack settings before the user has selected anything. */
export const NO_MIX: SoundtrackMix = {
  musicPrompt: '',
  musicModelId: 'auto',
  music_file_id: null,
  music_volume: 0.2,
  effects: [],
  native_shots: [],
  suggestedEffectPrompt: '',
}

export const MAX_EFFECTS = 8
/** How long before the end of the movie the last sound effect can start, in seconds. */
const BEFORE_END_S = 0.1

export const getMovieLengthInSeconds = ({ delivered_seconds, preview }: VideoRender): number =>
  delivered_seconds || preview.seconds || 8

/** Returns the latest time in the movie at which a sound effect can start, in seconds. */
export const getMaxSoundEffectStartTime = (render: VideoRender): number =>
  Math.max(0, Math.round((getMovieLengthInSeconds(render) - BEFORE_END_S) * 10) / 10)

/** Returns how long newly generated music for a movie should be, in seconds. */
export const getMusicLengthForMovie = (render: VideoRender): number =>
  Math.max(3, Math.min(60, Math.round(getMovieLengthInSeconds(render))))

export const buildTimedSoundEffect = (
  file_id: number,
  startSeconds: number,
  render: VideoRender,
): TimedEffect => ({
  file_id,
  at: Math.max(0, Math.min(Math.round(startSeconds * 10) / 10, getMaxSoundEffectStartTime(render))),
  volume: 0.35,
})

/**
 * Returns whether the soundtrack settings can be saved: they have to include any sound, and all
 * effects have to start before the movie ends.
 */
export function canSaveSoundtrackMix(mix: SoundtrackMix, render: VideoRender): boolean {
  const { music_file_id, effects, native_shots } = mix
  const hasSound = music_file_id !== null || effects.length + native_shots.length > 0
  const seconds = getMovieLengthInSeconds(render)
  return (
    render.file_id !== null &&
    hasSound &&
    effects.every(({ file_id, at }) => file_id > 0 && at >= 0 && at < seconds)
  )
}

/** Returns the request for a version of the movie with these soundtrack settings. */
export const getMixRequestBody = (
  { music_file_id, music_volume, effects, native_shots }: SoundtrackMix,
  renderId: number,
) => ({ kind: 'mix', render_id: renderId, music_file_id, music_volume, effects, native_shots })

/**
 * Returns whether the original music is a permanent part of the movie, so that it remains audible
 * with a new soundtrack.
 */
export function hasPermanentMusic(render: VideoRender): boolean {
  const hasMusic = Boolean(getRenderPlan(render)?.settings.music_file_id)
  // The service needs this file to replace the music.
  const canReplaceMusic = Boolean(render.production?.mix_master_relative_path)
  return hasMusic && !canReplaceMusic
}

export interface AudioChoice {
  id: number
  name: string
}

/**
 * Returns all audio that can be used in a movie: the user's audio files first, then the audio that
 * was generated for the video.
 */
export function getSoundtrackAudioChoices(
  files: readonly AudioChoice[],
  items: readonly SoundtrackItem[],
): AudioChoice[] {
  const generatedAudio = items.flatMap(({ file_id, kind, model, id: item }) =>
    file_id === null || kind === 'mix'
      ? []
      : [
          {
            id: file_id,
            name: `${kind === 'music' ? 'Generated music' : 'Generated effect'} · ${model || 'audio'} · #${item}`,
          },
        ],
  )
  const all = [...files, ...generatedAudio]
  return all.filter((choice, index) => all.findIndex(({ id }) => id === choice.id) === index)
}

/**
 * Adds the selected audio to the choices if it is missing. It may be on a page that hasn't loaded,
 * or may have been removed from the generated audio.
 */
export function getAudioChoicesWithSelected(
  choices: readonly AudioChoice[],
  selectedId: number | null,
): readonly AudioChoice[] {
  if (selectedId === null || choices.some(({ id }) => id === selectedId)) return choices
  return [
    { id: selectedId, name: fileDetailsStore.getState()[selectedId]?.name ?? 'Audio' },
    ...choices,
  ]
}
