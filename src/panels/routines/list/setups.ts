/*
 * Sends retry and dismiss requests for a routine's setup, and tells from its state whether it is
 * still running.
 */
import { object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../request.ts'
import type { RoutineSetup } from '../routines.ts'

const RUNNING_STATES = new Set(['queued', 'extracting', 'planning', 'saving'])

/**
 * A state outside the set, such as “failed”, counts as not running.
 */
export const isRoutineSetupRunning = ({ state }: RoutineSetup) => RUNNING_STATES.has(state)

/**
 * A 404 is accepted for a dismissal only: a setup that is already gone needs no dismissing, but it
 * can't be retried.
 */
const sendRoutineSetupAction = ({ build_id }: RoutineSetup, action: string, actionLabel: string) =>
  request(`${path`/conformance/build/${build_id}`}/${action}`, {
    method: 'POST',
    treats404AsSuccess: action === 'dismiss',
    // A response without `success` passes; only an explicit false fails.
    isSuccess: ({ success }) => success !== false,
    read: object({ status: text }),
    fallbackMessage: (status) => `${actionLabel} failed (HTTP ${status})`,
  })

/** Restarts the setup of a routine after it has failed, and returns a message for the user. */
export async function retryRoutineSetup(setup: RoutineSetup): Promise<string> {
  const { status } = await sendRoutineSetupAction(setup, 'retry', 'Retry')
  return status === 'done' ? 'The routine is ready.' : 'Routine setup restarted.'
}

export const dismissFailedRoutineSetup = (setup: RoutineSetup) =>
  sendRoutineSetupAction(setup, 'dismiss', 'Dismiss')
