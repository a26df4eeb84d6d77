import { object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../request.ts'
import type { RoutinePreparation } from '../routines.ts'

/** The service calls the setup of a routine a "build." */
const RUNNING_STATES = new Set(['queued', 'extracting', 'planning', 'saving'])

export const isRoutineSetupRunning = ({ state }: RoutinePreparation) => RUNNING_STATES.has(state)

const sendRoutineSetupAction = (
  { build_id }: RoutinePreparation,
  action: 'retry' | 'dismiss',
  actionLabel: string,
) =>
  request(path`/conformance/build/${build_id}/${action}`, {
    method: 'POST',
    treats404AsSuccess: action === 'dismiss',
    isSuccess: ({ success }) => success !== false,
    read: object({ status: text }),
    fallbackMessage: (status) => `${actionLabel} failed (HTTP ${status})`,
  })

/** Restarts the setup of a routine after it has failed, and returns a message for the user. */
export async function retryRoutineSetup(preparation: RoutinePreparation): Promise<string> {
  const { status } = await sendRoutineSetupAction(preparation, 'retry', 'Retry')
  return status === 'done' ? 'The routine is ready.' : 'Routine setup restarted.'
}

export const dismissFailedRoutineSetup = (preparation: RoutinePreparation) =>
  sendRoutineSetupAction(preparation, 'dismiss', 'Dismiss')
