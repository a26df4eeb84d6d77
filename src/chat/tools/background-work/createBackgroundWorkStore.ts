import { createStore } from 'zustand/vanilla'
import { emitAppEvent } from '../../../lib/events.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { getSession } from '../../../lib/session.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  cancelAllBackgroundTasks,
  cancelOrDismissTask,
  isActiveWork,
  loadBackgroundTasks,
  applyTaskChanges,
  type BackgroundWorkItem,
} from './work.ts'

export interface BackgroundWorkState {
  /** All listed tasks, in the order in which the service returns them. */
  items: readonly BackgroundWorkItem[]
  /** Error message if the list couldn't be updated and may be outdated. Otherwise empty. */
  error: string
  /** Message with the result of "Cancel all". */
  notice: string
  /** Why the user's last action for a task failed, such as canceling it. */
  actionError: string
  /** When the list of tasks was received, in milliseconds. */
  receivedAt: number
  /** IDs of tasks with a pending action. */
  busyIds: readonly string[]
  isCancellingAll: boolean
  /**
   * Whether the list of tasks is being reloaded at the user's request, not by the regular polling.
   */
  isRefreshing: boolean
}

export type BackgroundWork = ReturnType<typeof createBackgroundWorkStore>

const ERROR_MESSAGES = {
  cancel: 'Could not request the stop. Please try again.',
  dismiss: 'Could not dismiss this task. Please try again.',
}

/**
 * Tasks that the service is working on for the user. They are polled as long as there are
 * subscribers.
 */
export function createBackgroundWorkStore() {
  const { getState, setState, subscribe } = createStore<BackgroundWorkState>(() => ({
    items: [],
    error: '',
    notice: '',
    actionError: '',
    receivedAt: Date.now(),
    busyIds: [],
    isCancellingAll: false,
    isRefreshing: false,
  }))
  let listenerCount = 0
  let stopPolling = () => {}

  /**
   * Requests the list of tasks immediately and polls it afterwards, more often while tasks are
   * active.
   */
  const restartPolling = () => {
    stopPolling()
    if (listenerCount === 0 || !getSession().user) return
    let hasActive = false
    const pollForBackgroundTasks = async (signal: AbortSignal) => {
      hasActive = false
      try {
        const items = await loadBackgroundTasks(signal)
        if (signal.aborted) return
        hasActive = items.some(isActiveWork)
        if (getEmailReviewStatusKey(items) !== getEmailReviewStatusKey(getState().items))
          emitAppEvent('quorvin:email-triage-updated')
        setState({ items, receivedAt: Date.now(), error: '' })
      } catch {
        if (!signal.aborted) setState({ error: 'Status unavailable. Showing the last update.' })
      }
      if (!signal.aborted) setState({ isRefreshing: false })
    }
    stopPolling = pollUntilStopped(pollForBackgroundTasks, {
      everyMs: () => (document.hidden ? 30_000 : hasActive ? 5000 : 15_000),
      whenHidden: 'run',
    })
  }
  const handleVisibilityChange = () => {
    if (!document.hidden) restartPolling()
  }

  const changeOrRemoveTask = (
    id: string,
    change: (item: BackgroundWorkItem) => BackgroundWorkItem[],
  ) =>
    setState(({ items }) => ({
      items: items.flatMap((item) => (item.id === id ? change(item) : item)),
    }))

  return {
    getState,
    refresh() {
      setState({ isRefreshing: true })
      restartPolling()
    },
    clearNotice: () => setState({ notice: '', actionError: '' }),

    subscribe(listener: () => void) {
      const unsubscribe = subscribe(listener)
      if (++listenerCount === 1) {
        document.addEventListener('visibilitychange', handleVisibilityChange)
        restartPolling()
      }
      return () => {
        unsubscribe()
        if (--listenerCount > 0) return
        stopPolling()
        document.removeEventListener('visibilitychange', handleVisibilityChange)
      }
    },

    async cancelOrDismiss(id: string, action: 'cancel' | 'dismiss') {
      if (getState().busyIds.includes(id)) return
      setState(({ busyIds }) => ({ busyIds: [...busyIds, id] }))
      try {
        const changes = await cancelOrDismissTask(id, action)
        changeOrRemoveTask(id, (item) =>
          action === 'dismiss'
            ? []
            : [applyTaskChanges(item, { ...changes, id, can_cancel: false })],
        )
        setState({ actionError: '' })
        restartPolling()
      } catch {
        setState({ actionError: ERROR_MESSAGES[action] })
      } finally {
        setState(({ busyIds }) => ({ busyIds: busyIds.filter((other) => other !== id) }))
      }
    },

    async cancelAll() {
      if (getState().isCancellingAll) return
      setState({ isCancellingAll: true, notice: '', actionError: '' })
      try {
        const { items, requested, isPartial } = await cancelAllBackgroundTasks()
        for (const changes of items)
          changeOrRemoveTask(String(changes['id']), (item) => [applyTaskChanges(item, changes)])
        setState({
          notice: getCancelNotice(requested, isPartial),
          actionError: isPartial
            ? 'Some tasks could not be checked or stopped. Refresh and retry Cancel all.'
            : '',
        })
      } catch {
        setState({
          actionError: 'Could not confirm cancellation. Refresh to check status, then retry.',
        })
      } finally {
        setState({ isCancellingAll: false })
        restartPolling()
      }
    },
  }
}

/**
 * Returns the status of all email reviews as a single text, to detect changes. Each change is
 * announced with an event.
 */
const getEmailReviewStatusKey = (items: readonly BackgroundWorkItem[]) =>
  items
    .filter(({ kind }) => kind === 'email_review')
    .map(({ id, state }) => `${id}:${state}`)
    .join('|')

function getCancelNotice(requestedCount: number, isPartial: boolean): string {
  if (requestedCount > 0)
    return `Stop requested for ${formatCountWithNoun(requestedCount, 'task')}. A request already in flight may finish first.`
  return isPartial
    ? 'Cancellation could not be confirmed for every task.'
    : 'No additional active tasks to cancel.'
}
