import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { createRetryIds } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import { number } from '../records.ts'
import type { OpenGoal } from '../useOpenGoal.ts'

export interface Selection {
  plan: boolean
  /** The steps that become tasks of the day, in the order in which they were chosen. */
  steps: number[]
}

/** Makes a plan and tasks from a goal. Each is made by itself: one that fails holds back no other. */
export function useRelatedWork({ goal, inTurn, reload, write }: OpenGoal) {
  const action = useAction()
  const [failures, setFailures] = useState('')
  const [retries] = useState(createRetryIds)

  async function make(ids: readonly number[]) {
    const failed: string[] = []
    for (const id of ids) {
      try {
        // One after the other.
        // oxlint-disable-next-line no-await-in-loop
        await goalsRequest(path`/${goal.id}/outputs/${id}/run`, { method: 'POST' })
      } catch (failure) {
        failed.push(messageOf(failure))
      }
    }
    setFailures(failed.join(' '))
  }

  const list = (selection: Selection) =>
    inTurn(({ revision }) =>
      retries.send(`outputs of ${goal.id}`, selection, async (client_request_id) => {
        const { output_ids } = await goalsRequest(path`/${goal.id}/outputs`, {
          method: 'POST',
          json: { revision, ...selection, client_request_id },
        })
        return Array.isArray(output_ids) ? output_ids.flatMap((id) => number(id) ?? []) : []
      }),
    )

  /** Shows what has become of it, whether or not all went well. */
  const finish = (work: () => Promise<void>, saves?: string) =>
    write(async () => {
      setFailures('')
      try {
        await work()
      } finally {
        await reload()
      }
    }, saves)

  return {
    failures: failures || action.error,
    busy: action.busy,
    create: (selection: Selection) =>
      finish(async () => make(await list(selection)), 'related work'),
    retry: (id: number) => void action.run('retry', () => finish(() => make([id]))),
  }
}

export type RelatedRun = ReturnType<typeof useRelatedWork>
