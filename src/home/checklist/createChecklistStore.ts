import { createStore } from 'zustand/vanilla'
import { onAppEvent } from '../../lib/events.ts'
import { createHttpClient } from '../../lib/http.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { flag, list, number, object, text, textId, type Read } from '../../lib/read.ts'

const readStep = object({
  id: textId,
  title: text,
  /**
   * Menu path that leads to the step, and a note, for example "Dashboard > Help Guide - when
   * needed".
   */
  desc: text,
  icon: text,
  /**
   * What a click on the step does: "chat" asks the assistant, and "link" opens a place in the app.
   * All other steps have to be marked as done by the user.
   */
  action: text,
  prompt: text,
  url: text,
  completed: flag,
})

const readGroup = object({
  id: textId,
  label: text,
  icon: text,
  completed: number,
  total: number,
  steps: list(readStep),
})

const readStatus = object({
  groups: list(readGroup),
  completed: number,
  total: number,
  dismissed: flag,
})

export type GettingStartedStatus = Read<typeof readStatus>
export type GettingStartedGroup = Read<typeof readGroup>
export type GettingStartedStep = Read<typeof readStep>

export interface ChecklistState {
  /**
   * The checklist's steps and which of them are completed. Null until they have loaded, and if
   * loading has failed.
   */
  status: GettingStartedStatus | null
  isLoading: boolean
  /**
   * True once the user has asked for the checklist. It is then shown even if the start page has no
   * modules.
   */
  isRequested: boolean
  /** Phase of the message that is shown after the last step has been completed, or null. */
  ending: 'celebrating' | 'fading' | null
}

export type Checklist = ReturnType<typeof createChecklistStore>

const request = createHttpClient({ fallbackMessage: 'The setup’s progress could not be read.' })

const CELEBRATING_MS = 2500
const FADING_MS = 400

const isChecklistDone = ({ completed, total }: Pick<GettingStartedStatus, 'completed' | 'total'>) =>
  completed >= total

/** Store for the setup checklist of new users, which the start page and the header show. */
export function createChecklistStore() {
  const store = createStore<ChecklistState>(() => ({
    status: null,
    isLoading: true,
    isRequested: false,
    ending: null,
  }))
  const loadRequests = createLatestRequestTracker()
  let timer: ReturnType<typeof setTimeout> | undefined

  function setEndingAndScheduleNext(ending: ChecklistState['ending']) {
    clearTimeout(timer)
    store.setState({ ending })
    if (ending === 'celebrating')
      timer = setTimeout(() => setEndingAndScheduleNext('fading'), CELEBRATING_MS)
    if (ending === 'fading') timer = setTimeout(() => setEndingAndScheduleNext(null), FADING_MS)
  }

  function setChecklistStatus(status: GettingStartedStatus) {
    // Ignore the responses to pending requests, because they may be older than this status.
    loadRequests.invalidate()
    const previousStatus = store.getState().status
    const wasUnfinished = previousStatus !== null && previousStatus.completed < status.total
    store.setState({ status, isLoading: false })
    if (wasUnfinished && isChecklistDone(status)) setEndingAndScheduleNext('celebrating')
  }

  async function loadChecklistStatus() {
    const isNewest = loadRequests.start()
    try {
      const status = await request('/api/getting-started', { timeoutMs: 15_000, read: readStatus })
      if (isNewest()) setChecklistStatus(status)
    } catch {
      // If loading has failed, keep the checklist that is already displayed.
      if (isNewest()) store.setState({ isLoading: false })
    }
  }

  /**
   * Reloads the checklist, because loading may have failed or the user may have completed steps in
   * another tab. Does nothing once it is completed or dismissed.
   */
  function reloadUnfinishedChecklist() {
    const state = store.getState()
    if (!state.isLoading && (state.status === null || hasRemainingChecklistSteps(state)))
      void loadChecklistStatus()
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    setStatus: setChecklistStatus,
    markRequested: () => store.setState({ isRequested: true }),
    reloadIfUnfinished: reloadUnfinishedChecklist,
    start() {
      void loadChecklistStatus()
      const cleanups = [
        onAppEvent('quorvin:getting-started-changed', () => {
          setEndingAndScheduleNext(null)
          store.setState({ isRequested: true })
          void loadChecklistStatus()
        }),
        onAppEvent('quorvin:user-returned', reloadUnfinishedChecklist),
      ]
      return () => {
        cleanups.forEach((stop) => stop())
        loadRequests.invalidate()
        clearTimeout(timer)
      }
    },
  }
}

/** Returns whether there are steps left and the user hasn't dismissed the checklist. */
export const hasRemainingChecklistSteps = ({ status, ending }: ChecklistState): boolean =>
  status !== null && !status.dismissed && !isChecklistDone(status) && ending === null

/** Returns whether there are steps to show, or the message after the last one was completed. */
export const hasChecklistContent = (state: ChecklistState): boolean =>
  hasRemainingChecklistSteps(state) || state.ending === 'celebrating'
