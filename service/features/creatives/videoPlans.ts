/*
 * Builds and edits the shot list of a video as plain data, without storing anything. A brief
 * becomes a first plan, and later edits take a plan and return a new one, leaving the one they
 * were given as it was. Edits that can change the length or order of shots end in the same
 * renumbering step, which keeps numbers, start times and the total consistent. Picture numbers
 * stand in for footage, so a different number is how a changed shot becomes visible.
 */
import type { VideoProject } from '../../../src/creatives/video/project.ts'

export interface Shot {
  index: number
  start: number
  seconds: number
  kind: 'generated' | 'reuse' | 'image' | 'title'
  prompt?: string
  caption?: string
  voiceover?: string
  font_style?: string
  text_color?: string
  voice_persona?: string
  asset_file_id?: number | null
  source_file_id?: number | null
  reference_file_id?: number | null
  scene_index?: number | null
  speaker_visible?: boolean
  /** Number of the sample picture that the shot shows. */
  picture: number
}

export interface Plan {
  shots: Shot[]
  seconds: number
  audio_reference: boolean
  sample: boolean
  lip_sync_redo: boolean
  settings: Record<string, unknown>
  source_file_id: number | null
  /**
   * Set when only one changed shot is to be rendered for watching; finishing such a render
   * delivers that clip instead of a movie.
   */
  clip_review?: { shot: number; source_render_id: number }
  timeline_source?: { render_id: number; revision: number }
  warnings: string[]
}

export interface ShotChange {
  shot: number
  /**
   * Without a value, or with 0, the shot keeps its length.
   */
  seconds?: number
  direction: string
  caption: string
  voiceover: string
  font_style: string
  text_color: string
  voice_persona: string
}

/**
 * The length is optional for a shot edit but required here, because an inserted or replaced shot
 * has no earlier length to fall back on.
 */
export interface TimelineChange extends Omit<ShotChange, 'direction' | 'seconds'> {
  seconds: number
  action: 'insert' | 'replace' | 'remove' | 'move'
  position?: number
  kind: Shot['kind']
  prompt: string
  asset_file_id?: number | null
  source_file_id?: number | null
}

const SHOT_SECONDS = 4
/**
 * Limits the number of planned shots and also the picture numbers, which run from 1 to 12. An
 * alternative picture is five further on, wrapping around: 3 becomes 8, 9 becomes 2, and 7 becomes
 * 12 because a remainder of 0 is turned into 12. The result always differs from the number it
 * started from.
 */
const PICTURES = 12

/**
 * Plans the shots of a video. Their number depends on the duration in the brief, and the script is
 * spread over them.
 */
export function createPlan(brief: VideoProject, isSample: boolean): Plan {
  const seconds = isSample ? 8 : brief.duration
  // A sample is one shot of 8 seconds. Otherwise 30 seconds give ceil(30 / 4) = 8 shots, and 60
  // seconds would give 15 but are held at 12.
  const count = isSample ? 1 : Math.min(PICTURES, Math.max(1, Math.ceil(seconds / SHOT_SECONDS)))
  // Sentences are matched to shots by position, and a shot without a sentence gets an empty
  // voiceover.
  const lines = splitSentences(brief.script)
  const shots = Array.from({ length: count }, (_, index): Omit<Shot, 'index' | 'start'> => {
    // Spreads the scenes evenly over the shots in their order. With 3 scenes and 8 shots, shots 1
    // to 3 get the first scene, 4 to 6 the second, and 7 and 8 the third. Without scenes this is
    // undefined, and the prompt falls back to the brief or the title.
    const scene = brief.scenes[Math.floor((index * brief.scenes.length) / count)]
    // Shots last whole seconds, and the last one takes the remainder so that the sum equals the
    // requested duration: 30 seconds in 8 shots become seven of 3 seconds and one of 9.
    return {
      seconds:
        index < count - 1
          ? Math.floor(seconds / count)
          : seconds - Math.floor(seconds / count) * (count - 1),
      kind: 'generated',
      prompt: scene?.visual || brief.brief || brief.title,
      caption: scene?.copy ?? '',
      voiceover: brief.production.narration === 'voice' ? (lines[index] ?? '') : '',
      source_file_id: index === 0 ? brief.source_file_id : null,
      scene_index: scene ? brief.scenes.indexOf(scene) + 1 : null,
      speaker_visible: brief.production.lip_sync && index === 0,
      picture: index + 1,
    }
  })
  return {
    ...renumberAndRetimeShots(shots),
    audio_reference: brief.production.video_model === 'portrait-speech',
    sample: isSample,
    lip_sync_redo: false,
    settings: { ...brief.production },
    source_file_id: brief.source_file_id,
    warnings:
      brief.production.website || brief.production.logo_file_id
        ? []
        : ['No end card: production.logo_file_id and website are empty.'],
  }
}

/** Renumbers the shots of a video, and calculates when each one starts. */
export function renumberAndRetimeShots(shots: readonly Omit<Shot, 'index' | 'start'>[]) {
  let start = 0
  const placed = shots.map((shot, index): Shot => {
    // Remembers the start before the shot's own length is added. Lengths of 4, 4 and 2 start at 0,
    // 4 and 8, and the total is 10.
    const at = start
    start += shot.seconds
    return { ...shot, index: index + 1, start: at }
  })
  return { shots: placed, seconds: start }
}

/** Applies the user's changes to one shot of a video's plan. */
export function applyShotChange(plan: Plan, change: ShotChange): Plan {
  // An empty direction keeps the old prompt, but the caption, voiceover and styles are overwritten
  // even with empty text, so callers must send their complete values.
  const shots = plan.shots.map((shot) =>
    shot.index === change.shot
      ? {
          ...shot,
          ...(change.seconds && { seconds: change.seconds }),
          prompt: change.direction || (shot.prompt ?? ''),
          caption: change.caption,
          voiceover: change.voiceover,
          font_style: change.font_style,
          text_color: change.text_color,
          voice_persona: change.voice_persona,
        }
      : shot,
  )
  // A new length shifts the start of each later shot and the total, so everything is retimed.
  return { ...plan, ...renumberAndRetimeShots(shots) }
}

/** Replaces the images of some shots, as if they were generated again. */
export const replaceShotPictures = (plan: Plan, shotNumbers: readonly number[]): Plan => ({
  ...plan,
  shots: plan.shots.map((shot) =>
    shotNumbers.includes(shot.index)
      ? { ...shot, picture: getAlternativePictureNumber(shot.picture) }
      : shot,
  ),
})

/** Adds, replaces, removes or moves a shot on the timeline of a video. */
export function applyTimelineChange(plan: Plan, change: TimelineChange): Plan {
  // Without a position, the action happens at the place of the given shot. What remains in looks
  // becomes the content of a new shot.
  const { action, shot, position = shot, ...looks } = change
  // Works on a copy, because splice would otherwise change the plan of the earlier render.
  const shots: Shot[] = [...plan.shots]
  const place = shots.findIndex(({ index }) => index === shot)
  const before = shots[place]
  // The index and start are placeholders that the renumbering at the end overwrites. The picture
  // is derived from the shot at that place, so a replacement looks different.
  const newShot: Shot = {
    ...looks,
    index: 0,
    start: 0,
    picture: getAlternativePictureNumber(before?.picture ?? shots.length),
  }
  if (action === 'remove') shots.splice(place, 1)
  if (action === 'replace') shots.splice(place, 1, newShot)
  // Positions count from 1: position 3 puts the new shot before the current third one.
  if (action === 'insert') shots.splice(position - 1, 0, newShot)
  // The shot is taken out first, so the position is its final number. Moving A in A B C D to
  // position 3 leaves B C D and then gives B C A D.
  if (action === 'move' && before) {
    shots.splice(place, 1)
    shots.splice(position - 1, 0, before)
  }
  return { ...plan, ...renumberAndRetimeShots(shots) }
}

/** Returns the number of another sample picture, so that users can see that a shot has changed. */
const getAlternativePictureNumber = (pictureNumber: number) =>
  (pictureNumber + 5) % PICTURES || PICTURES

/**
 * Splits after each full stop, exclamation mark or question mark, and keeps the mark with its
 * sentence. A last sentence without a mark counts too, and an empty script yields an empty list.
 */
const splitSentences = (script: string) =>
  script.match(/[^.!?]+[.!?]?/g)?.map((line) => line.trim()) ?? []
