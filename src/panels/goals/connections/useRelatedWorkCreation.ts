import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { anyId, list, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import type { GoalOutput, GoalStep } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'

export interface Selection {
  plan: boolean
  /** Ids of the goal's steps that become daily tasks, in the order in which they were selected. */
  steps: GoalStep['id'][]
}

const once = createIdempotentClient(goalsRequest, 'client_request_id')
const runOnce = createIdempotentClient(goalsRequest)

/**
 * Creates a plan and daily tasks from a goal. Each item is created separately, so a failure doesn't
 * stop the others.
 */
export function useRelatedWorkCreation({
  goal,
  enqueue,
  reload,
  unsavedForms,
  saveInBackground,
}: OpenGoal) {
  const action = useActionRunner()
  const [failures, setFailures] = useState('')

  async function createQueuedPlanAndTasks(outputIds: readonly GoalOutput['id'][]) {
    const failed: string[] = []
    for (const outputId of outputIds) {
      try {
        // Create the items one after the other.
        // oxlint-disable-next-line no-await-in-loop
        await runOnce.create(path`/${goal.id}/outputs/${outputId}/run`)
      } catch (failure) {
        failed.push(getErrorMessage(failure))
      }
    }
    setFailures(failed.join(' '))
  }

  const queuePlanAndTasks = async (selection: Selection, revision: number) => {
    const { output_ids } = await once.create(path`/${goal.id}/outputs`, {
      json: { revision, ...selection },
      identity: selection,
      read: object({ output_ids: list(anyId) }),
    })
    return output_ids
  }

  /**
   * Runs `work`, which changes the goal, after earlier changes have been saved. Then reloads the
   * goal, even after a failure. `submittedForm` is the name of the form whose input is saved, if any.
   */
  const runChangeAndReloadGoal = (
    work: (revision: number) => Promise<void>,
    submittedForm?: string,
  ) =>
    unsavedForms.saveAndDiscardOtherForms(
      () =>
        enqueue(async ({ revision }) => {
          setFailures('')
          try {
            await work(revision)
          } finally {
            await reload()
          }
        }),
      { submittedForm },
    )

  return {
    failures: failures || action.error,
    busy: action.busy,
    createRelatedWork: (selection: Selection) =>
      runChangeAndReloadGoal(
        async (revision) => createQueuedPlanAndTasks(await queuePlanAndTasks(selection, revision)),
        'related work',
      ),
    retryOutput: (outputId: GoalOutput['id']) =>
      void action.run('retry', () =>
        saveInBackground(() => runChangeAndReloadGoal(() => createQueuedPlanAndTasks([outputId]))),
      ),
  }
}

export type RelatedWorkState = ReturnType<typeof useRelatedWorkCreation>
