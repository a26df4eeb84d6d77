import { record, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request, type RoutinePreparation } from '../routines.ts'

const AT_WORK = new Set(['queued', 'extracting', 'planning', 'saving'])

export const isRunning = ({ state }: RoutinePreparation) => AT_WORK.has(state)

const act = ({ build_id }: RoutinePreparation, action: string, fallback: string) =>
  request(`${path`/conformance/build/${build_id}`}/${action}`, {
    method: 'POST',
    goneIsDone: action === 'dismiss',
    accept: ({ success }) => success !== false,
    read: record({ status: text }),
    fallback: (status) => `${fallback} failed (HTTP ${status})`,
  })

/** Makes the routine once more. Tells how it goes. */
export async function retrySetup(setup: RoutinePreparation): Promise<string> {
  const { status } = await act(setup, 'retry', 'Retry')
  return status === 'done' ? 'The routine is ready.' : 'Routine setup restarted.'
}

export const dismissSetup = (setup: RoutinePreparation) => act(setup, 'dismiss', 'Dismiss')
