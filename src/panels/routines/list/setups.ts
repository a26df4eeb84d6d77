import { record, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request, type RoutinePreparation } from '../routines.ts'

const RUNNING_STATES = new Set(['queued', 'extracting', 'planning', 'saving'])

export const isSetupRunning = ({ state }: RoutinePreparation) => RUNNING_STATES.has(state)

const sendSetupAction = ({ build_id }: RoutinePreparation, action: string, fallback: string) =>
  request(`${path`/conformance/build/${build_id}`}/${action}`, {
    method: 'POST',
    treats404AsSuccess: action === 'dismiss',
    isSuccess: ({ success }) => success !== false,
    read: record({ status: text }),
    fallback: (status) => `${fallback} failed (HTTP ${status})`,
  })

/** Restarts the setup of a routine after it has failed, and returns a message for the user. */
export async function retrySetup(setup: RoutinePreparation): Promise<string> {
  const { status } = await sendSetupAction(setup, 'retry', 'Retry')
  return status === 'done' ? 'The routine is ready.' : 'Routine setup restarted.'
}

export const dismissSetup = (setup: RoutinePreparation) =>
  sendSetupAction(setup, 'dismiss', 'Dismiss')
