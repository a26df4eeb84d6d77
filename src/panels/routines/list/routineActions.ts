import type { Action } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import {
  CANCEL_QUESTION,
  cancelRun,
  deleteRoutine,
  RUN_QUESTION,
  startRun,
  type InFlightRun,
  type Routine,
  type RoutinePreparation,
} from '../routines.ts'
import { dismissSetup, retrySetup } from './setups.ts'

interface RoutineActionOptions {
  action: Action
  toast: (text: string) => void
  reload: () => Promise<boolean>
  personaName: string
}

/**
 * Creates the actions for the routines in the list. Each pending action has a name such as "run
 * 12", by which `isBusy` finds it.
 */
export function createRoutineActions({ action, toast, reload, personaName }: RoutineActionOptions) {
  const runAndReload = (name: string, record: string, work: () => Promise<string | null>) =>
    void action.run(name, record, async () => {
      try {
        const message = await work()
        if (message) toast(message)
      } finally {
        // Reload after an error, too: the service may have refused because of a run that isn't in the list yet.
        await reload()
      }
    })
  return {
    run(routine: Routine, isDry: boolean) {
      if (!isDry && !confirmAction(RUN_QUESTION)) return
      runAndReload(`${isDry ? 'test' : 'run'} ${routine.id}`, routine.name, () =>
        startRun(routine.id, isDry, routine.runs),
      )
    },
    cancel({ id }: InFlightRun, name: string) {
      if (!confirmAction(CANCEL_QUESTION)) return
      runAndReload(`cancel ${id}`, name, async () => {
        await cancelRun(id)
        return null
      })
    },
    remove(routine: Routine) {
      if (confirmAction(getDeleteQuestion(routine, personaName)))
        runAndReload(`delete ${routine.id}`, routine.name, () => deleteRoutine(routine))
    },
    retry: (setup: RoutinePreparation) =>
      runAndReload(`setup ${setup.build_id}`, setup.name, () => retrySetup(setup)),
    dismiss: (setup: RoutinePreparation) =>
      runAndReload(`dismiss ${setup.build_id}`, setup.name, async () => {
        await dismissSetup(setup)
        return null
      }),
  }
}

const getDeleteQuestion = ({ name, steps }: Routine, personaName: string): string =>
  steps.length > 0
    ? `Delete '${name}' and its ${plural(steps.length, 'associated step')}? Steps shared with another routine will be kept.`
    : `Delete '${name}'? This routine will be hidden from your list. If a multi-step parent uses it, ${personaName} will explain what must be disassociated first.`
