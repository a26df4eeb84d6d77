import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { additionsOf, hasAnswer, isRunning } from './runs.ts'

/**
 * What requests leave behind when they end is in the history: an answer that was written again for
 * the additions, or one that never arrived here.
 */
export function createEndings(openChat: () => ChatStore) {
  const known = new Set<string>()
  /** Only the history tells of their answers, and had perhaps their beginnings. */
  const unfinished = new Set<string>()

  /** This page receives the answer itself, or has stopped it. */
  function isOwn(runId: string) {
    const { messages } = openChat().getState()
    const turn = messages.filter(({ clientRequestId }) => clientRequestId === runId)
    return (
      turn.some(({ locallySubmittedAt }) => locallySubmittedAt) &&
      !turn.some(({ hasFailed }) => hasFailed)
    )
  }

  const isAnswered = (runId: string) =>
    !unfinished.has(runId) && hasAnswer(openChat().getState().messages, runId)

  const isNews = (run: FollowupRun) =>
    !isRunning(run) &&
    !known.has(keyOf(run)) &&
    (additionsOf(run).length > 0 ||
      unfinished.has(run.run_id) ||
      (run.status !== 'stopped' && !isAnswered(run.run_id)))

  return {
    /** Whether the list has the whole answer. */
    isAnswered,

    /** The messages on their way into the list are as new as these. */
    note(runs: readonly FollowupRun[]) {
      for (const run of runs) {
        unfinished.delete(run.run_id)
        if (!isRunning(run)) known.add(keyOf(run))
        else if (!isOwn(run.run_id)) unfinished.add(run.run_id)
      }
    },

    /** Reads the history once for what has ended; after a failure again with the next change. */
    async read(runs: readonly FollowupRun[]) {
      const { isSending, historyLoading } = openChat().getState()
      const ended = isSending || historyLoading ? [] : runs.filter(isNews)
      if (ended.length === 0) return
      for (const run of ended) known.add(keyOf(run))
      if (await openChat().refresh()) return
      for (const run of ended) known.delete(keyOf(run))
    },
  }
}

const keyOf = ({ run_id, status }: FollowupRun) => `${run_id}:${status}`
