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

// The service expects the request id in the body of one request, and in a header of the other.
const queueClient = createIdempotentClient(goalsRequest, 'client_request_id')
const runClient = createIdempotentClient(goalsRequest)

/**
 * Creates a plan and daily tasks from a goal. The service first adds them to a queue, and then
 * creates each of them with a separate request, so a failure doesn't stop the others.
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

  const createRelatedWork = (selection: Selection) =>
    runChangeAndReloadGoal(
      async (revision) => createQueuedWork(await addWorkToQueue(selection, revision)),
      'related work',
    )

  const retryOutput = (outputId: GoalOutput['id']) =>
    void action.run('retry', () =>
      // `createRelatedWork` doesn't need this, because its form counts as unsaved until it ends.
      saveInBackground(() => runChangeAndReloadGoal(() => createQueuedWork([outputId]))),
    )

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

  async function addWorkToQueue(selection: Selection, revision: number) {
    const { output_ids } = await queueClient.create(path`/${goal.id}/outputs`, {
      json: { revision, ...selection },
      identity: selection,
      read: object({ output_ids: list(anyId) }),
    })
    return output_ids
  }

  async function createQueuedWork(outputIds: readonly GoalOutput['id'][]) {
    const failed: string[] = []
    for (const outputId of outputIds) {
      try {
        // Create the items one after the other.
        // oxlint-disable-next-line no-await-in-loop
        await runClient.create(path`/${goal.id}/outputs/${outputId}/run`)
      } catch (failure) {
        failed.push(getErrorMessage(failure))
      }
    }
    setFailures(failed.join(' '))
  }

  return {
    failures: failures || action.error,
    isRetrying: action.busy,
    createRelatedWork,
    retryOutput,
  }
}

export type RelatedWorkState = ReturnType<typeof useRelatedWorkCreation>
