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
import { createRequestIdStore } from '../../requestIds.ts'
import { createRetryableWriteClient } from '../../writes.ts'
import { createCreativeItemEditor } from '../../items/createCreativeItemEditor.ts'
import { normalizeVideoProject, SAVED_TOGETHER, type VideoProject } from '../project.ts'
import { adjustSettingsToVideoModel } from '../projectRecording.ts'
import { type VideoState, EMPTY_BRIEF_STATE } from './videoState.ts'

type ToastDuration = Parameters<ShowToast>[2]

/** How long notices about successful actions are shown, in milliseconds. */
export const SHORT_DURATION_MS = 4800

/** Values and functions that the panel and the app provide to the video tab. */
export interface VideoEnvironment {
  threadId: number | null
  model: string
  deliver: (event: CreativeChatEvent) => void
  /** Inserts a text into the message field of the conversation. */
  ask: (text: string) => void
  /**
   * Shows a message as a toast. By default, it stays until the next click or toast. With
   * `SHORT_DURATION_MS`, it disappears sooner, and with `until-dismissed`, only the user can dismiss
   * it.
   */
  showNotice: (text: string, tone?: NoticeTone, duration?: ToastDuration) => void
  setTabStatus: (facts: { busy?: boolean; unsaved?: boolean }) => void
}

interface VideoStudioOptions {
  scope: string
  environment: VideoEnvironment
  request?: CreativesRequest
  /** Where drafts and request IDs are stored in the browser. */
  storage?: KeyValueStorage
}

export type VideoStudioCore = ReturnType<typeof createVideoStudio>

/**
 * Creates the state of the video tab, independent of React. It has three parts:
 * - `brief`: the open video brief, with the user's draft and the saved revision
 * - `getState` and `set`: everything else that is displayed, such as the versions of the video
 * - `getEnvironment`: what the panel provides, such as the open conversation
 *
 * The other functions in this folder are the user's actions. They get this state as `studio`, and
 * use `runExclusive`, because only one action can run at a time.
 */
export function createVideoStudio({
  scope,
  environment,
  request = creativesApi,
  storage = sessionStore,
}: VideoStudioOptions) {
  const brief = createCreativeItemEditor<VideoProject>({
    kind: 'video',
    scope,
    request,
    store: storage,
    read: normalizeVideoProject,
    fieldsSavedTogether: SAVED_TOGETHER,
    unreadableMessage: 'The saved video could not be verified. Try opening it again.',
    unsavedMessage: 'No saved video brief was verified. Reload before retrying.',
  })
  const state = createStore<VideoState>(() => ({
    ...EMPTY_BRIEF_STATE,
    briefOpenCount: 0,
    view: 'home',
    busy: false,
    openingVideoId: null,
    options: null,
    optionsError: null,
  }))
  let currentEnvironment = environment

  brief.store.subscribe(({ dirty, saved }, before) => {
    if (dirty !== before.dirty) currentEnvironment.setTabStatus({ unsaved: dirty })
    // Forget the exported file when the video brief changes, because the file no longer matches it.
    if (dirty || saved?.revision !== before.saved?.revision)
      state.setState({ exportedFileId: null })
  })

  const saveQueue = createSaveQueue(() => state.getState().busy)
  // A save that waits for another action starts as soon as `busy` is false.
  state.subscribe(saveQueue.resume)

  /**
   * Changes the draft of the video brief. All changes have to use this function, because it also
   * adapts the settings to the selected video model.
   */
  function changeDraft(update: Partial<VideoProject> | ((project: VideoProject) => VideoProject)) {
    const { draft } = brief.store.getState()
    if (!draft) return
    const changed = typeof update === 'function' ? update(draft) : { ...draft, ...update }
    const next = adjustSettingsToVideoModel(changed, draft, state.getState().options)
    if (!sameJsonContent(next, draft)) brief.change(() => next)
  }

  /** Resets everything that belongs to the previously opened video brief. */
  function resetBriefState(changes: Partial<VideoState> = {}) {
    const { briefOpenCount } = state.getState()
    state.setState({ ...EMPTY_BRIEF_STATE, briefOpenCount: briefOpenCount + 1, ...changes })
  }

  function setBusy(busy: boolean) {
    state.setState({ busy })
    currentEnvironment.setTabStatus({ busy })
  }

  /**
   * Runs an action unless another one is running. If the action fails, the error is shown and
   * undefined is returned. `work` receives a function that returns whether the same video brief is
   * still open.
   */
  async function runExclusive<Result>(
    work: (isSameBrief: () => boolean) => Promise<Result>,
    formatError: (message: string) => string = (message) => message,
  ): Promise<Result | undefined> {
    if (state.getState().busy) return undefined
    setBusy(true)
    try {
      return await work(brief.createSameItemCheck())
    } catch (failure) {
      await reloadAfterNotFoundOrConflict(failure)
      const message = getErrorMessage(failure)
      // If a quota of the account is used up, a retry wouldn't help, so the message doesn't suggest
      // one.
      const reason = isQuotaExceededError(failure) ? message : formatError(message)
      // If a save is waiting, its message "Saved" must not replace this error. In that case, the
      // error stays until the user dismisses it.
      currentEnvironment.showNotice(reason, 'error', ...saveQueue.getErrorToastOptions())
      return undefined
    } finally {
      setBusy(false)
    }
  }

  return {
    brief,
    changeDraft,

    getState: state.getState,
    subscribe: state.subscribe,
    setState: state.setState,
    resetBriefState,

    getEnvironment: () => currentEnvironment,
    setEnvironment(newEnvironment: VideoEnvironment) {
      currentEnvironment = newEnvironment
    },
    showNotice: (...notice: Parameters<VideoEnvironment['showNotice']>) =>
      currentEnvironment.showNotice(...notice),

    runExclusive,
    /** For work that doesn't use `runExclusive`. */
    setBusy,
    /** Clicks on "Save" during another action. They save as soon as that action has ended. */
    saveQueue,

    request,
    /**
     * Sends requests for footage and sound, which cost money. A retry uses the same request ID,
     * even after the panel was reopened or the page was reloaded, so that nothing is bought twice.
     */
    paidRequests: createRetryableWriteClient(request, {
      neverExpires: true,
      store: storage,
      storageKey: `qv_creative_video_orders_${scope}`,
    }),
    /**
     * The IDs of requests for still images and recordings. They stay valid after the response, so
     * that clicking again doesn't buy the same file twice.
     */
    requestIds: createRequestIdStore(scope, { store: storage }),
    /**
     * Identifies the latest request for the video's versions, so that late responses to earlier
     * ones are ignored.
     */
    rendersRequestTracker: createLatestRequestTracker(),

    scope,
    storage,
  }
}
