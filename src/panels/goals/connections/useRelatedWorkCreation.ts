import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { anyId, list, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import type { GoalOutput, GoalStep } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import type { SaveOptions } from '../useUnsavedGoalForms.ts'

export interface Selection {
  plan: boolean
  /** Ids of the goal's steps that become daily tasks, in the order in which they were selected. */
  steps: GoalStep['id'][]
}

// The service expects the request id in the body of one request, and in a header of the other.
const outputsClient = createIdempotentClient(goalsRequest, 'client_request_id')
const runClient = createIdempotentClient(goalsRequest)

/**
 * Creates a plan and daily tasks from a goal, which the service calls its outputs. The first
 * request registers them. Then a separate request creates each of them, so a failure doesn't stop
 * the others.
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
      async (revision) => createOutputs(await registerOutputs(selection, revision)),
      { submittedForm: 'related work' },
    )

  const retryOutput = (outputId: GoalOutput['id']) =>
    void action.run('retry', () =>
      // `createRelatedWork` doesn't need this, because its form counts as unsaved until it ends.
      saveInBackground(() => runChangeAndReloadGoal(() => createOutputs([outputId]))),
    )

  /**
   * Runs `change` after earlier changes to the goal have been saved. Then reloads the goal, even
   * after a failure.
   */
  function runChangeAndReloadGoal(
    change: (revision: number) => Promise<void>,
    options?: SaveOptions,
  ) {
    const runChangeInOrder = () =>
      enqueue(async ({ revision }) => {
        setFailures('')
        try {
          await change(revision)
        } finally {
          await reload()
        }
      })
    return unsavedForms.saveAndDiscardOtherForms(runChangeInOrder, options)
  }

  async function registerOutputs(selection: Selection, revision: number) {
    const { output_ids } = await outputsClient.create(path`/${goal.id}/outputs`, {
      json: { revision, ...selection },
      identity: selection,
      read: object({ output_ids: list(anyId) }),
    })
    return output_ids
  }

  async function createOutputs(outputIds: readonly GoalOutput['id'][]) {
    const failed: string[] = []
    for (const outputId of outputIds) {
      try {
        // Create the outputs one after the other.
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
