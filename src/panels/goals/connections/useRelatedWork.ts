import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import { number } from '../records.ts'
import type { OpenGoal } from '../useOpenGoal.ts'

export interface Selection {
  plan: boolean
  /** The steps that become tasks of the day, in the order in which they were chosen. */
  steps: number[]
}

const once = createOnce(goalsRequest, 'client_request_id')
const run = createOnce(goalsRequest)

/** Makes a plan and tasks from a goal. Each is made by itself: one that fails holds back no other. */
export function useRelatedWork({ goal, inTurn, reload, write }: OpenGoal) {
  const action = useAction()
  const [failures, setFailures] = useState('')

  async function make(ids: readonly number[]) {
    const failed: string[] = []
    for (const id of ids) {
      try {
        // One after the other.
        // oxlint-disable-next-line no-await-in-loop
        await run(path`/${goal.id}/outputs/${id}/run`)
      } catch (failure) {
        failed.push(messageOf(failure))
      }
    }
    setFailures(failed.join(' '))
  }

  const list = async (selection: Selection, revision: number) => {
    const { output_ids } = await once(path`/${goal.id}/outputs`, {
      json: { revision, ...selection },
      about: selection,
    })
    return Array.isArray(output_ids) ? output_ids.flatMap((id) => number(id) ?? []) : []
  }

  /** Other writes wait, and whether or not all went well, what has become of it shows. */
  const finish = (work: (revision: number) => Promise<void>, saves?: string) =>
    write(
      () =>
        inTurn(async ({ revision }) => {
          setFailures('')
          try {
            await work(revision)
          } finally {
            await reload()
          }
        }),
      saves,
    )

  return {
    failures: failures || action.error,
    busy: action.busy,
    create: (selection: Selection) =>
      finish(async (revision) => make(await list(selection, revision)), 'related work'),
    retry: (id: number) => void action.run('retry', () => finish(() => make([id]))),
  }
}

export type RelatedRun = ReturnType<typeof useRelatedWork>
