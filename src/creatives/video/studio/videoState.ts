import type { SavedItem } from '../../items/records.ts'
import type { ShotEdit, SoundtrackMix, StillPreview, TimelineDraft } from '../edits.ts'
import type { VideoOptions } from '../options.ts'
import type { VideoProject } from '../project.ts'
import type { VideoRender } from '../renderRecords.ts'
import { NO_SPEECH, type SpeechWork } from '../speech.ts'

type VideoView = 'dash' | 'sessions' | 'assets' | 'editor'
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

/** A shot of a movie. `render` is the ID of the movie, and `shot` the number of the shot. */
interface ShotOfMovie {
  render: number
  shot: number
}

/**
 * What the player on the tab "Generated videos" shows:
 * - the whole movie: `clipOnly` is false, and `sourceClip` is null
 * - one shot of the movie: `clipOnly` is true, and `sourceClip` is null
 * - the original footage of one shot: `clipOnly` is true, and `sourceClip` is set
 */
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
  /** Whether the player only plays the selected shot instead of the whole movie. */
  clipOnly: boolean
  /**
   * The shot whose original footage is played, without the movie's sound and captions. Null for the
   * finished movie.
   */
  sourceClip: ShotOfMovie | null
  /** A single shot that is being generated again. The player shows it as soon as it is ready. */
  awaitedClip: ShotOfMovie | null
}

/** The user's changes to finished movies that haven't been submitted yet. */
interface MovieEdits {
  shotEdit: Edited<ShotEdit> | null
  /** The generated image that previews the edited shot. */
  still: StillPreview | null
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
  lookFrame: { file: number | null; message: string }
  /** The recording of the script that the user is preparing, until it is approved. */
  speech: SpeechWork
  /**
   * Increases with each click on "Review audio". The sound section of the brief then expands and
   * scrolls into view.
   */
  soundOpenRequests: number
  /** Does the same for the references section, when the user adds references from a scene. */
  referenceOpenRequests: number
}

export interface VideoState extends BriefState {
  /**
   * Increases each time a video brief is opened or created, so that components notice the change.
   */
  openCount: number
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

/** Makes the player show a movie from its beginning. */
export const WHOLE_MOVIE = {
  selectedShotNumber: null,
  clipOnly: false,
  sourceClip: null,
  awaitedClip: null,
} satisfies Partial<PlayerState>

/** Makes the player show only one shot of a movie, and wait for its new footage. */
export const getStateToAwaitShot = (render: number, shot: number) =>
  ({
    selectedShotNumber: shot,
    clipOnly: true,
    sourceClip: null,
    awaitedClip: { render, shot },
  }) satisfies Partial<PlayerState>

export const EMPTY_BRIEF_STATE: BriefState = {
  ...WHOLE_MOVIE,
  selectedRenderId: null,
  shotEdit: null,
  still: null,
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
  lookFrame: { file: null, message: '' },
  speech: NO_SPEECH,
  soundOpenRequests: 0,
  referenceOpenRequests: 0,
}
