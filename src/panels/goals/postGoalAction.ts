import { object, text } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { goalsRequest } from './goals.ts'
import { readGoal, type Goal } from './records.ts'

const idempotentRequest = createIdempotentClient(goalsRequest, 'client_request_id')

/** Actions that add something. Repeating them after a lost response must not add it twice. */
const CREATING_ACTIONS = ['create', 'note', 'progress', 'add_step', 'source']

/**
 * Sends an action, which is a change that the service knows by its name, such as "add_step". Returns
 * the changed goal and a message for the user. Only "create" has no `currentGoal`.
 */
export async function postGoalAction(action: string, fields: object, currentGoal?: Goal) {
  const send = CREATING_ACTIONS.includes(action)
    ? idempotentRequest.create
    : idempotentRequest.update
  const data = { goal_id: currentGoal?.id, ...fields }
  const { goal, message } = await send('/actions', {
    changedItem: currentGoal?.id,
    json: { action, data: { ...data, revision: currentGoal?.revision } },
    // Leave out the revision. If the response is lost, the goal is reloaded and can have a new
    // revision, but trying again still has to repeat the same request.
    identity: [action, data],
    read: object({ goal: readGoal, message: text }),
  })
  // If a request is repeated, the service returns its original response, whose goal can be older
  // than the current one.
  const isResponseOutdated = currentGoal !== undefined && currentGoal.revision > goal.revision
  return { goal: isResponseOutdated ? currentGoal : goal, message }
}
