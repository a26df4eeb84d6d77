/*
 * Keeps the user's background tasks in a store and polls the service for them while someone is
 * subscribed. The first subscriber starts the polling and the last one to leave stops it. Actions
 * first merge the service's answer into the list, then restart the polling, so that the full list
 * soon replaces the merged one. A failure leaves the list as it is and only sets a message, with
 * separate fields for loading and for actions.
 */
import { createStore } from 'zustand/vanilla'
import { announce } from '../../../lib/events.ts'
import { startPoll } from '../../../lib/poll.ts'
import { session } from '../../../lib/session.ts'
import { plural } from '../../../lib/text.ts'
import {
  cancelAllWork,
  changeWork,
  isActiveWork,
  loadWork,
  withNews,
  type BackgroundWorkItem,
} from './work.ts'

export interface BackgroundWorkState {
  /** In the order of the service. */
  items: readonly BackgroundWorkItem[]
  /** Why the list may be outdated. Empty if it's current. */
  error: string
  /** Result of "Cancel all". */
  notice: string
  /** Why the last action failed. */
  actionError: string
  /** When the list was received, in milliseconds. */
  received: number
  /** IDs of tasks with a pending action. */
  busy: readonly string[]
  /**
   * Also serves as a lock: a second "Cancel all" returns at once while this is true.
   */
  isCancellingAll: boolean
  /** The user has requested an update. */
  isRefreshing: boolean
}

export type BackgroundWork = ReturnType<typeof createBackgroundWork>

const FAILED = {
  cancel: 'Could not request the stop. Please try again.',
  dismiss: 'Could not dismiss this task. Please try again.',
}

/**
 * Tasks that the service is working on for the user. They are polled as long as there are
 * subscribers.
 */
export function createBackgroundWork() {
  const { getState, setState, subscribe } = createStore<BackgroundWorkState>(() => ({
    items: [],
    error: '',
    notice: '',
    actionError: '',
    received: Date.now(),
    busy: [],
    isCancellingAll: false,
    isRefreshing: false,
  }))
  let listeners = 0
  // Does nothing until the first poll starts, so that it can be called without a check.
  let stopAsking = () => {}

  /** Requests the list now, and then more often while tasks are active. */
  const startAsking = () => {
    // Ends the previous poll first, so that restarts after actions or visibility changes don't add
    // up to several polls.
    stopAsking()
    // Actions and `refresh` end up here even without subscribers, and must not start a poll that
    // nobody would stop.
    if (listeners === 0 || !session().user) return
    // Set by each request and read when the next wait is chosen.
    let hasActive = false
    const ask = async (signal: AbortSignal) => {
      // Reset before the request, so that a failure leads to the slower pace: 15 s instead of 5 s
      // on a visible page.
      hasActive = false
      try {
        const items = await loadWork(signal)
        // A response that arrives after a restart is older than the new request, and must not
        // overwrite its result.
        if (signal.aborted) return
        hasActive = items.some(isActiveWork)
        // Must run before the new items are stored, since it compares them with the old ones. The
        // store starts empty, so the first list that contains an email review is announced too.
        if (reviewsIn(items) !== reviewsIn(getState().items))
          announce('quorvin:email-triage-updated')
        setState({ items, received: Date.now(), error: '' })
      } catch {
        // The items and `received` stay untouched, so the last list remains visible along with its
        // age.
        if (!signal.aborted) setState({ error: 'Status unavailable. Showing the last update.' })
      }
      // An aborted request leaves the flag alone, since the request that replaced it may still be
      // running.
      if (!signal.aborted) setState({ isRefreshing: false })
    }
    stopAsking = startPoll(ask, {
      // A hidden page waits 30 s even if tasks are active.
      everyMs: () => (document.hidden ? 30_000 : hasActive ? 5000 : 15_000),
      whenHidden: 'run',
    })
  }
  const onVisible = () => {
    // The list may be up to 30 s old when the page becomes visible again, so it's requested right
    // away instead of after the remaining wait.
    if (!document.hidden) startAsking()
  }

  // Replaces a task with what `change` returns: an empty array removes it, an array with one item
  // updates it in place. An unknown ID leaves the tasks as they are.
  const changed = (id: string, change: (item: BackgroundWorkItem) => BackgroundWorkItem[]) =>
    setState(({ items }) => ({
      items: items.flatMap((item) => (item.id === id ? change(item) : item)),
    }))

  return {
    getState,
    refresh() {
      setState({ isRefreshing: true })
      startAsking()
    },
    clearNotice: () => setState({ notice: '', actionError: '' }),

    subscribe(listener: () => void) {
      const leave = subscribe(listener)
      if (++listeners === 1) {
        document.addEventListener('visibilitychange', onVisible)
        startAsking()
      }
      // Call this once per subscription, since each call lowers the count that keeps the polling
      // alive.
      return () => {
        leave()
        if (--listeners > 0) return
        stopAsking()
        document.removeEventListener('visibilitychange', onVisible)
      }
    },

    async act(id: string, action: 'cancel' | 'dismiss') {
      // Ignores a second click on the same task while its first action is pending. Other tasks can
      // still be changed.
      if (getState().busy.includes(id)) return
      setState(({ busy }) => ({ busy: [...busy, id] }))
      try {
        const news = await changeWork(id, action)
        // `id` and `can_cancel` come after the service's fields and override them, so the task
        // keeps its ID and can't be canceled again until the next list says otherwise.
        changed(id, (item) =>
          action === 'dismiss' ? [] : [withNews(item, { ...news, id, can_cancel: false })],
        )
        setState({ actionError: '' })
        startAsking()
      } catch {
        setState({ actionError: FAILED[action] })
      } finally {
        // Filters the current list, not the one from before the request, because actions for other
        // tasks may have started or ended meanwhile: ["a", "b"] becomes ["b"] when "a" is done.
        setState(({ busy }) => ({ busy: busy.filter((other) => other !== id) }))
      }
    },

    async cancelAll() {
      if (getState().isCancellingAll) return
      setState({ isCancellingAll: true, notice: '', actionError: '' })
      try {
        const { items, requested, isPartial } = await cancelAllWork()
        // The fields from the service are untyped, so the ID is turned into text before it's
        // compared. Tasks that aren't in the list are skipped.
        for (const news of items) changed(String(news['id']), (item) => [withNews(item, news)])
        setState({
          notice: noticeOf(requested, isPartial),
          actionError: isPartial
            ? 'Some tasks could not be checked or stopped. Refresh and retry Cancel all.'
            : '',
        })
      } catch {
        setState({
          actionError: 'Could not confirm cancellation. Refresh to check status, then retry.',
        })
      } finally {
        // Runs after a failure too: some tasks may have been stopped even though the answer was
        // unusable, and only a new list can tell.
        setState({ isCancellingAll: false })
        startAsking()
      }
    },
  }
}

/** Status of all email reviews. The conversation that waits for one is notified of each change. */
const reviewsIn = (items: readonly BackgroundWorkItem[]) =>
  items
    .filter(({ kind }) => kind === 'email_review')
    .map(({ id, state }) => `${id}:${state}`)
    .join('|')

function noticeOf(requested: number, isPartial: boolean): string {
  // A positive count takes precedence over a partial result. With 2 requested and 1 unavailable,
  // the notice mentions the 2 tasks, and `actionError` covers the rest.
  if (requested > 0)
    return `Stop requested for ${plural(requested, 'task')}. A request already in flight may finish first.`
  return isPartial
    ? 'Cancellation could not be confirmed for every task.'
    : 'No additional active tasks to cancel.'
}
