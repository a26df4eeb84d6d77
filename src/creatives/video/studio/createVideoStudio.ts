import { createStore } from 'zustand/vanilla'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import type { CreativeChatEvent } from '../../../kit/panels/index.ts'
import type { NoticeTone, ShowToast } from '../../../kit/ui/index.ts'
import { isQuotaExceededError } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { sessionStore, type KeyValueStorage } from '../../../lib/storage.ts'
import { creativesApi, type CreativesRequest } from '../../api.ts'
import { createSaveQueue } from '../../saveQueue.ts'
import { createRetryableWriteClient } from '../../writes.ts'
import { createCreativeItemEditor } from '../../items/createCreativeItemEditor.ts'
import type { SavedItem } from '../../items/records.ts'
import type { ShotEdit, SoundtrackMix, StillPreview, TimelineDraft } from '../edits.ts'
import type { VideoOptions } from '../options.ts'
import { normalizeVideoProject, SAVED_TOGETHER, type VideoProject } from '../project.ts'
import { adjustSettingsToVideoModel } from '../projectSound.ts'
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

/** State that belongs to the open video brief. It is reset when another brief is opened. */
interface BriefState {
  section: VideoSection
  storyboard: 'video' | 'plan'
  /**
   * The versions of the video that were planned or generated from the saved brief, newest first.
   */
  renders: readonly VideoRender[]
  /** Whether the versions in `renders` have been loaded at least once. */
  rendersLoaded: boolean
  /** Why the versions of the video couldn't be loaded the last time, or null. */
  rendersError: string | null
  /**
   * The ID of the version that the user has selected. It stays selected when newer versions arrive.
   * If it is null, the newest version is displayed.
   */
  selected: number | null
  /** The number of the selected shot of the movie, or null for the first one. */
  shot: number | null
  /** Whether the player only plays the selected shot instead of the whole movie. */
  clipOnly: boolean
  /** The shot whose saved clip is played instead of the finished movie. */
  sourceClip: { render: number; shot: number } | null
  /** A single shot that is being generated again. It is shown as soon as it is ready. */
  awaitedClip: { render: number; shot: number } | null
  /** When a plan for the video was requested, or null if no such request is running. */
  preparingSince: number | null
  /** A question that the user has to answer before the video can be planned. */
  question: Question | null
  /** The ID of the media file that is displayed in large size. */
  expanded: number | null
  /**
   * The ID of the file in My Files to which the brief was exported. It is reset when the brief
   * changes.
   */
  exported: number | null
  /**
   * The generated still that shows the look of the video, and the message that is shown after the
   * user has selected it.
   */
  look: { file: number | null; message: string }
  /** The recording of the script that the user is preparing, until it is approved. */
  speech: SpeechWork
  shotEdit: Edited<ShotEdit> | null
  /** The generated image that previews the edited shot. */
  still: StillPreview | null
  timelineEdit: Edited<TimelineDraft> | null
  /** The user's soundtrack settings for each version of the movie, by version ID. */
  mixes: Readonly<Record<number, Edited<SoundtrackMix>>>
  /** Increases with each click on "Review audio", which opens the sound section of the brief. */
  soundOpenRequests: number
  /**
   * Increases each time the user wants to add references from a scene, which opens the references
   * section of the brief.
   */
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
  opening: number | null
  /**
   * The video features and limits that are available to the account, or null until they have
   * loaded.
   */
  options: VideoOptions | null
  optionsError: string | null
}

/** Values and functions that the panel and the app provide to the video tab. */
export interface VideoEnvironment {
  threadId: number | null
  model: string
  deliver: (event: CreativeChatEvent) => void
  /** Inserts a text into the message field of the conversation. */
  ask: (text: string) => void
  showNotice: (text: string, tone?: NoticeTone, duration?: Parameters<ShowToast>[2]) => void
  report: (facts: { busy?: boolean; unsaved?: boolean }) => void
}

interface VideoStudioOptions {
  scope: string
  environment: VideoEnvironment
  request?: CreativesRequest
  store?: KeyValueStorage
}

export type VideoStudioCore = ReturnType<typeof createVideoStudio>

/** How long notices about successful actions are shown, in milliseconds. */
export const SHORT_DURATION_MS = 4800

const EMPTY_BRIEF_STATE: BriefState = {
  section: 'Brief',
  storyboard: 'video',
  renders: [],
  rendersLoaded: false,
  rendersError: null,
  selected: null,
  shot: null,
  clipOnly: false,
  sourceClip: null,
  awaitedClip: null,
  preparingSince: null,
  question: null,
  expanded: null,
  exported: null,
  look: { file: null, message: '' },
  speech: NO_SPEECH,
  shotEdit: null,
  still: null,
  timelineEdit: null,
  mixes: {},
  soundOpenRequests: 0,
  referenceOpenRequests: 0,
}

/**
 * Creates the state of the video tab, independent of React: the open brief, its versions and the
 * running action. The other functions in this folder work with this state. Only one action can run
 * at a time, so functions that start an action use `runExclusive`.
 */
export function createVideoStudio(options: VideoStudioOptions) {
  const { scope, request = creativesApi, store: storage = sessionStore } = options
  let currentEnvironment = options.environment
  const getStudioEnvironment = () => currentEnvironment
  const store = createStore<VideoState>(() => ({
    ...EMPTY_BRIEF_STATE,
    openCount: 0,
    view: 'dash',
    busy: false,
    opening: null,
    options: null,
    optionsError: null,
  }))
  const brief = createCreativeItemEditor<VideoProject>({
    kind: 'video',
    scope,
    request,
    store: storage,
    read: normalizeVideoProject,
    groups: SAVED_TOGETHER,
    unreadableMessage: 'The saved video could not be verified. Try opening it again.',
    unsavedMessage: 'No saved video brief was verified. Reload before retrying.',
  })

  const studio = {
    getState: store.getState,
    subscribe: store.subscribe,
    set: store.setState,
    scope,
    storage,
    request,
    getEnvironment: getStudioEnvironment,
    /**
     * Replaces the values and functions that the panel provides, such as the open conversation and
     * the selected model.
     */
    setEnvironment(newEnvironment: VideoEnvironment) {
      currentEnvironment = newEnvironment
    },
    /** The editor for the video brief, with the user's draft and the saved revision. */
    brief,
    /**
     * Identifies the latest request for the video's versions, so that late responses to earlier
     * ones are ignored.
     */
    latestRenders: createLatestRequestTracker(),

    /**
     * Changes the draft of the video brief. All changes have to use this function, because it also
     * adapts the settings to the selected video model.
     */
    changeDraft(update: Partial<VideoProject> | ((project: VideoProject) => VideoProject)) {
      const { draft } = brief.store.getState()
      if (!draft) return
      const changed = typeof update === 'function' ? update(draft) : { ...draft, ...update }
      const next = adjustSettingsToVideoModel(changed, draft, store.getState().options)
      if (sameJsonContent(next, draft)) return
      brief.change(() => next)
    },

    /**
     * Shows a message as a toast. The toast stays until the user dismisses it, unless `duration` is
     * set, for example to `SHORT_DURATION_MS`.
     */
    showNotice(
      notice: string,
      tone: NoticeTone = 'info',
      duration: Parameters<ShowToast>[2] = Infinity,
    ) {
      getStudioEnvironment().showNotice(notice, tone, duration)
    },

    /** Resets everything that belongs to the previously opened video brief. */
    resetBriefState(changes: Partial<VideoState> = {}) {
      const { openCount } = store.getState()
      store.setState({ ...EMPTY_BRIEF_STATE, openCount: openCount + 1, ...changes })
    },

    /**
     * Runs an action unless another one is running. If the action fails, the error is shown and
     * undefined is returned. `work` receives a function that returns whether the same video brief
     * is still open.
     */
    async runExclusive<Result>(
      work: (isSameBrief: () => boolean) => Promise<Result>,
      formatError: (message: string) => string = (message) => message,
    ): Promise<Result | undefined> {
      if (store.getState().busy) return undefined
      const setAndReportBusy = (busy: boolean) => {
        store.setState({ busy })
        getStudioEnvironment().report({ busy })
      }
      setAndReportBusy(true)
      try {
        return await work(brief.createSameItemCheck())
      } catch (failure) {
        await reloadAfterNotFoundOrConflict(failure)
        const message = getErrorMessage(failure)
        // If a quota of the account is used up, a retry wouldn't help, so the message doesn't
        // suggest one.
        const reason = isQuotaExceededError(failure) ? message : formatError(message)
        studio.showNotice(reason, 'error', ...studio.saveQueue.getErrorToastOptions())
        return undefined
      } finally {
        setAndReportBusy(false)
      }
    },

    saveQueue: createSaveQueue(() => store.getState().busy),
    /**
     * Sends requests for footage and sound, which cost money. A retry uses the same request ID,
     * even after the panel was reopened or the page was reloaded, so that nothing is bought twice.
     */
    once: createRetryableWriteClient(request, {
      neverExpires: true,
      store: storage,
      key: `qv_creative_video_orders_${scope}`,
    }),
  }
  store.subscribe(studio.saveQueue.resume)
  brief.store.subscribe(({ dirty, saved }, before) => {
    if (dirty !== before.dirty) getStudioEnvironment().report({ unsaved: dirty })
    // Forget the exported file when the video brief changes, because the file no longer matches it.
    if (dirty || saved?.revision !== before.saved?.revision) store.setState({ exported: null })
  })
  return studio
}
