import type { TimelineDraft, TimelineEdit, VisualChoice } from '../edits.ts'
import { isValidShotLength, MAX_SHOT_SECONDS, MIN_MOVIE_SECONDS } from './shotLength.ts'

interface VisualChoiceDetails {
  label: string
  /** The kind of shot that results from this choice. */
  kind: TimelineEdit['kind']
  /** The type of file that the user has to select. */
  requiredFileType?: 'image' | 'video'
}

export const VISUAL_CHOICES: Readonly<Record<VisualChoice, VisualChoiceDetails>> = {
  animate: { label: 'Animate an image', kind: 'generated', requiredFileType: 'image' },
  generate: { label: 'Generate a new scene', kind: 'generated' },
  image: { label: 'Use an image · still', kind: 'image', requiredFileType: 'image' },
  video: { label: 'Use an existing video', kind: 'reuse', requiredFileType: 'video' },
  title: { label: 'Title card', kind: 'title' },
}

/** Creates the draft of a timeline edit, with the shot's current picture or video selected. */
export function createTimelineDraft(edit: TimelineEdit): TimelineDraft {
  const { asset_file_id, kind } = edit
  const mime = kind === 'reuse' ? 'video/mp4' : 'image/png'
  return {
    ...edit,
    visualChoice: getInitialVisualChoice(edit),
    visualFile: asset_file_id ? { id: asset_file_id, name: 'Current visual', mime } : null,
  }
}

/** Returns which choice is selected when the user starts to edit a shot. */
function getInitialVisualChoice({ kind, source_file_id }: TimelineEdit): VisualChoice {
  if (kind === 'image') return 'image'
  if (kind === 'reuse') return 'video'
  // Users who replace a title card are first offered an image instead. They can still choose "Title
  // card."
  if (kind === 'title') return 'animate'
  return source_file_id ? 'animate' : 'generate'
}

/**
 * Returns whether a new shot is inserted before or after the existing `shot`. The new one gets the
 * number `position`, so it comes before the shot that has this number now.
 */
export const getInsertionPlace = ({
  position,
  shot,
}: Pick<TimelineEdit, 'position' | 'shot'>): 'before' | 'after' =>
  position === shot ? 'before' : 'after'

export const addsOrReplacesShot = (action: TimelineEdit['action']): boolean =>
  action === 'insert' || action === 'replace'

export const needsNewFootage = (draft: TimelineDraft): boolean =>
  addsOrReplacesShot(draft.action) && VISUAL_CHOICES[draft.visualChoice].kind === 'generated'

/**
 * Returns whether the user has to review the new clip before it becomes part of the movie. This
 * applies to replaced shots with new footage.
 */
export const needsClipReview = (draft: TimelineDraft): boolean =>
  draft.action === 'replace' && needsNewFootage(draft)

/** Converts the draft of a timeline edit to the data that is sent to the service. */
export function toTimelineEdit(draft: TimelineDraft): TimelineEdit {
  const { visualChoice, visualFile, ...edit } = draft
  if (!addsOrReplacesShot(edit.action)) return edit
  const { kind, requiredFileType } = VISUAL_CHOICES[visualChoice]
  const fileId = requiredFileType && visualFile ? visualFile.id : null
  const isStartingFrame = visualChoice === 'animate'
  return {
    ...edit,
    kind,
    // Footage is generated from `source_file_id`. The file `asset_file_id` is shown as it is.
    source_file_id: isStartingFrame ? fileId : null,
    asset_file_id: isStartingFrame ? null : fileId,
  }
}

/** The lengths and limits that determine whether the timeline can be edited. */
export interface TimelineLimits {
  /** The shot's current length, in seconds. */
  shotSeconds: number
  movieSeconds: number
  maxMovieSeconds: number
  /** Number of shots in the movie. */
  shotCount: number
  maxShots: number
}

export function getMovieSecondsAfterEdit(
  { action, seconds }: Pick<TimelineEdit, 'action' | 'seconds'>,
  { movieSeconds, shotSeconds }: Pick<TimelineLimits, 'movieSeconds' | 'shotSeconds'>,
): number {
  const changes = { insert: seconds, replace: seconds - shotSeconds, remove: -shotSeconds, move: 0 }
  return movieSeconds + changes[action]
}

/** Returns why the movie's timeline can't be edited like this, or null if it can. */
export function getTimelineEditError(draft: TimelineDraft, limits: TimelineLimits): string | null {
  const { action, position, prompt, seconds, shot, visualChoice, visualFile } = draft
  const { shotCount, maxMovieSeconds, maxShots } = limits
  if (addsOrReplacesShot(action) && !isValidShotLength(seconds))
    return `Use 1–${MAX_SHOT_SECONDS} whole seconds for this shot.`
  if (addsOrReplacesShot(action) && VISUAL_CHOICES[visualChoice].requiredFileType && !visualFile)
    return 'Choose the image or video first.'
  if (needsNewFootage(draft) && !prompt.trim()) return 'Describe the motion or scene first.'
  const newMovieSeconds = getMovieSecondsAfterEdit(draft, limits)
  if (newMovieSeconds < MIN_MOVIE_SECONDS || newMovieSeconds > maxMovieSeconds)
    return `The movie must be between ${MIN_MOVIE_SECONDS} and ${maxMovieSeconds} seconds. Adjust this shot’s duration.`
  if (action === 'insert' && shotCount >= maxShots)
    return `This movie already has ${maxShots} shots. Replace or remove a shot first.`
  if (action === 'remove' && shotCount <= 1) return 'Keep at least one shot.'
  if (action === 'move' && (position ?? shot) === shot) return 'Choose a different position.'
  return null
}

/** Returns why a file can't be used as the picture or video of a shot, or null if it can. */
export function getShotVisualError(
  { id, mime }: { id: number; mime: string },
  visualChoice: VisualChoice,
): string | null {
  const isId = Number.isInteger(id) && id >= 1
  if (VISUAL_CHOICES[visualChoice].requiredFileType === 'video')
    return isId && mime.startsWith('video/') ? null : 'Choose a readable video.'
  return isId && /^image\/(png|jpeg|webp)$/.test(mime) ? null : 'Choose a PNG, JPEG or WebP image.'
}
