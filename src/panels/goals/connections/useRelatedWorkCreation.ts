import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { anyId, list, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { goalsRequest } from '../goals.ts'
import type { Goal, GoalOutput, GoalStep } from '../records.ts'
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

  const createRelatedWork = (selection: Selection) =>
    unsavedForms.confirmAndSave(
      () =>
        createOutputsAndReloadGoal((revision) =>
          registerOutputs(goal.id, { revision, ...selection }),
        ),
      RELATED_WORK_FORM,
    )

  const retryOutput = (outputId: GoalOutput['id']) =>
    void action.run('retry', () =>
      // The panel has to know that a save is running. `createRelatedWork` doesn't need this, because
      // its form already counts as unsaved until it ends.
      saveInBackground(() =>
        unsavedForms.confirmAndSave(() => createOutputsAndReloadGoal(() => [outputId])),
      ),
    )

  /** `getOutputIds` is called once earlier changes to the goal are saved. */
  const createOutputsAndReloadGoal = (
    getOutputIds: (revision: number) => OutputIds | Promise<OutputIds>,
  ) =>
    runAfterEarlierChanges(async ({ revision }) => {
      setFailures('')
      try {
        const messages = await createOutputs(goal.id, await getOutputIds(revision))
        setFailures(messages.join(' '))
      } finally {
        // Even if an error has occurred, some outputs may exist.
        await reload()
      }
    })

  return {
    failures: failures || action.error,
    isRetrying: action.busy,
    createRelatedWork,
    retryOutput,
  }
}

type OutputIds = readonly GoalOutput['id'][]

async function registerOutputs(
  goalId: Goal['id'],
  { revision, ...selection }: Selection & { revision: number },
): Promise<OutputIds> {
  const { output_ids } = await registrationClient.create(path`/${goalId}/outputs`, {
    json: { revision, ...selection },
    identity: selection,
    read: object({ output_ids: list(anyId) }),
  })
  return output_ids
}

/** Creates the outputs one after the other, and returns the error messages of those that failed. */
async function createOutputs(goalId: Goal['id'], outputIds: OutputIds): Promise<string[]> {
  const messages: string[] = []
  for (const outputId of outputIds) {
    try {
      // oxlint-disable-next-line no-await-in-loop
      await creationClient.create(path`/${goalId}/outputs/${outputId}/run`)
    } catch (failure) {
      messages.push(getErrorMessage(failure))
    }
  }
  return messages
}

export type RelatedWorkState = ReturnType<typeof useRelatedWorkCreation>
