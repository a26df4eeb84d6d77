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

interface Around {
  action: Action
  toast: (text: string) => void
  reload: () => Promise<boolean>
  personaName: string
}

/** What can be done with the routines of the list. Each action has the name of what it is done to. */
export function createRoutineActions({ action, toast, reload, personaName }: Around) {
  const act = (name: string, record: string, work: () => Promise<string | null>) =>
    void action.run(name, record, async () => {
      try {
        const news = await work()
        if (news) toast(news)
      } finally {
        // A refusal may tell of a run that isn't in the list yet.
        await reload()
      }
    })
  return {
    run(routine: Routine, isDry: boolean) {
      if (!isDry && !confirmAction(RUN_QUESTION)) return
      act(`${isDry ? 'test' : 'run'} ${routine.id}`, routine.name, () =>
        startRun(routine.id, isDry, routine.runs),
      )
    },
    cancel({ id }: InFlightRun, name: string) {
      if (!confirmAction(CANCEL_QUESTION)) return
      act(`cancel ${id}`, name, async () => {
        await cancelRun(id)
        return null
      })
    },
    remove(routine: Routine) {
      if (confirmAction(deletionOf(routine, personaName)))
        act(`delete ${routine.id}`, routine.name, () => deleteRoutine(routine))
    },
    retry: (setup: RoutinePreparation) =>
      act(`setup ${setup.build_id}`, setup.name, () => retrySetup(setup)),
    dismiss: (setup: RoutinePreparation) =>
      act(`dismiss ${setup.build_id}`, setup.name, async () => {
        await dismissSetup(setup)
        return null
      }),
  }
}

const deletionOf = ({ name, steps }: Routine, personaName: string): string =>
  steps.length > 0
    ? `Delete '${name}' and its ${plural(steps.length, 'associated step')}? Steps shared with another routine will be kept.`
    : `Delete '${name}'? This routine will be hidden from your list. If a multi-step parent uses it, ${personaName} will explain what must be disassociated first.`
