import type { SavedItem } from '../../items/records.ts'
import type { ShotEdit, StillPreview, TimelineDraft } from '../edits.ts'
import type { SoundtrackMix } from '../soundtrack/soundtrackMix.ts'
import type { VideoOptions } from '../options.ts'
import type { VideoProject } from '../project.ts'
import type { VideoRender } from '../renderRecords.ts'
import { NO_SPEECH, type SpeechPreparation } from '../speech.ts'

type VideoView = 'home' | 'sessions' | 'assets' | 'editor'
export type VideoSection = 'Brief' | 'Storyboard' | 'Renders'
export type SavedVideo = SavedItem<VideoProject>

/** A value that is being edited, together with its original. */
export interface Edited<Value> {
  original: Value
  current: Value
}

/**
 * A question that the assistant asks about the video brief. The user answers it in the conversation
 * `threadId`.
 */
export interface Question {
  threadId: number
  text: string
}

interface ShotOfMovie {
  /** The ID of the movie. */
  renderId: number
  /** The number of the shot. */
  shot: number
}

/** What the player on the tab "Generated videos" shows. */
interface PlayerState {
  /**
   * The ID of the version that the user has selected. It stays selected when newer versions arrive.
   * If it is null, the newest version is displayed.
   */
  selectedRenderId: number | null
  /**
   * The number of the selected shot, or null for the first one. The timeline shows its details, even
   * while the player shows the whole movie.
   */
  selectedShotNumber: number | null
  /** Whether the player plays only the selected shot instead of the whole movie. */
  playsOnlyShot: boolean
  /**
   * The shot whose saved clip the user has selected instead of the movie. The clip has its original
   * sound and no captions.
   */
  selectedSavedClip: ShotOfMovie | null
  /** A single shot that is being generated again. The player shows it as soon as it is ready. */
  awaitedShot: ShotOfMovie | null
}

/** The user's changes to finished movies that haven't been submitted yet. */
interface MovieEdits {
  shotEdit: Edited<ShotEdit> | null
  /** The generated image that previews the edited shot. */
  stillPreview: StillPreview | null
  timelineEdit: Edited<TimelineDraft> | null
  /** The user's soundtrack settings for each version of the movie, by version ID. */
  mixes: Readonly<Record<number, Edited<SoundtrackMix>>>
}

/** State that belongs to the open video brief. It is reset when another brief is opened. */
interface BriefState extends PlayerState, MovieEdits {
  section: VideoSection
  /** Whether the storyboard shows the shots of the finished movie or the planned scenes. */
  storyboard: 'video' | 'plan'
  /**
   * The versions of the video that were planned or generated from the saved brief, newest first.
   */
  renders: readonly VideoRender[]
  /** Whether the versions in `renders` have been loaded at least once. */
  rendersLoaded: boolean
  /** Why the versions of the video couldn't be loaded the last time, or null. */
  rendersError: string | null
  /** When a plan for the video was requested, or null if no such request is running. */
  preparingSince: number | null
  /** A question that the user has to answer before the video can be planned. */
  question: Question | null
  /** The ID of the media file that is displayed in large size. */
  expandedFileId: number | null
  /**
   * The ID of the file in My Files to which the brief was exported. It is reset when the brief
   * changes.
   */
  exportedFileId: number | null
  /**
   * The generated still that shows the look of the whole video, and the message that is shown after
   * the user has selected it.
   */
  lookFrame: { fileId: number | null; message: string }
  /** The recording of the script that the user is preparing, until it is approved. */
  speech: SpeechPreparation
  /**
   * Counts the clicks on "Review audio". With each click, the sound section of the brief expands and
   * scrolls into view.
   */
  openSoundClickCount: number
  /** The same for "Add image or sample to Brief" and the references section. */
  openReferencesClickCount: number
}

export interface VideoState extends BriefState {
  /**
   * Increases each time a video brief is opened or created, so that components notice the change.
   */
  briefOpenCount: number
  view: VideoView
  /** Whether an action is running. No other action can start, but fields can still be edited. */
  busy: boolean
  /**
   * The ID of the video brief that is being loaded. Editing is disabled in the meantime, because
   * the changes would be lost.
   */
  openingVideoId: number | null
  /**
   * The video features and limits that are available to the account, or null until they have
   * loaded.
   */
  options: VideoOptions | null
  optionsError: string | null
}

/** Makes the player play a whole movie from its beginning. */
export const STATE_TO_PLAY_MOVIE = {
  selectedShotNumber: null,
  playsOnlyShot: false,
  selectedSavedClip: null,
  awaitedShot: null,
} satisfies Partial<PlayerState>

/** Makes the player play only one shot of a movie. */
export const getStateToPlayShot = (shot: number) =>
  ({
    selectedShotNumber: shot,
    playsOnlyShot: true,
    selectedSavedClip: null,
  }) satisfies Partial<PlayerState>

/** Makes the player play only one shot of a movie, and wait for its new footage. */
export const getStateToAwaitShot = (renderId: number, shot: number) =>
  ({
    ...getStateToPlayShot(shot),
    awaitedShot: { renderId, shot },
  }) satisfies Partial<PlayerState>

export const EMPTY_BRIEF_STATE: BriefState = {
  ...STATE_TO_PLAY_MOVIE,
  selectedRenderId: null,
  shotEdit: null,
  stillPreview: null,
  timelineEdit: null,
  mixes: {},
  section: 'Brief',
  storyboard: 'video',
  renders: [],
  rendersLoaded: false,
  rendersError: null,
  preparingSince: null,
  question: null,
  expandedFileId: null,
  exportedFileId: null,
  lookFrame: { fileId: null, message: '' },
  speech: NO_SPEECH,
  openSoundClickCount: 0,
  openReferencesClickCount: 0,
}
