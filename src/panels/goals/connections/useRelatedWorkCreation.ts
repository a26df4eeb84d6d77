import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { anyId, list, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import type { GoalOutput, GoalStep } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'

/** Name of the form that selects what to create. */
export const RELATED_WORK_FORM = 'related work'

export interface Selection {
  plan: boolean
  /** Ids of the goal's steps that become daily tasks, in the order in which they were selected. */
  steps: GoalStep['id'][]
}

// The service expects the request id in the body when outputs are registered, and in a header when
// they are created.
const registrationClient = createIdempotentClient(goalsRequest, 'client_request_id')
const creationClient = createIdempotentClient(goalsRequest)

/**
 * Creates a plan and daily tasks from a goal, which the service calls its outputs. The first
 * request registers them. Then a separate request creates each of them, so a failure doesn't stop
 * the others.
 */
export function useRelatedWorkCreation({
  goal,
  runAfterEarlierChanges,
  reload,
  unsavedForms,
  saveInBackground,
}: OpenGoal) {
  const action = useActionRunner()
  const [failures, setFailures] = useState('')

  /**
   * Asks about unsaved input in other forms, waits until earlier changes to the goal are saved, and
   * then calls `save`. Reloads the goal even if that fails, because some outputs may exist.
   */
  const saveAndReloadGoal = (save: (revision: number) => Promise<void>, submittedForm?: string) =>
    unsavedForms.confirmAndSave(
      () =>
        runAfterEarlierChanges(async ({ revision }) => {
          setFailures('')
          try {
            await save(revision)
          } finally {
            await reload()
          }
        }),
      submittedForm,
    )

  const createRelatedWork = (selection: Selection) =>
    saveAndReloadGoal(
      async (revision) => createOutputs(await registerOutputs(selection, revision)),
      RELATED_WORK_FORM,
    )

  const retryOutput = (outputId: GoalOutput['id']) =>
    void action.run('retry', () =>
      // The panel has to know that a save is running. `createRelatedWork` doesn't need this, because
      // its form already counts as unsaved until it ends.
      saveInBackground(() => saveAndReloadGoal(() => createOutputs([outputId]))),
    )

  async function registerOutputs(selection: Selection, revision: number) {
    const { output_ids } = await registrationClient.create(path`/${goal.id}/outputs`, {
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
        await creationClient.create(path`/${goal.id}/outputs/${outputId}/run`)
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
