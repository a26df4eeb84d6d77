/*
 * Turns clicks in the routine list into requests to the service. Each action asks for confirmation
 * where needed, then goes through one shared helper that registers it by name, shows the resulting
 * message and reloads the list. A declined confirmation ends the action before anything is
 * registered or sent.
 */
import type { Action } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  deleteRoutine,
  type InFlightRun,
  type Routine,
  type RoutinePreparation,
} from '../routines.ts'
import { CANCEL_QUESTION, cancelRun, RUN_QUESTION, startRoutineRun } from '../runRequests.ts'
import { dismissFailedRoutineSetup, retryRoutineSetup } from './preparations.ts'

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
  /** `work` returns a message for a toast, or null. */
  const runActionAndReloadRoutines = (
    name: string,
    record: string,
    work: () => Promise<string | null>,
  ) =>
    void action.run(name, record, async () => {
      // There is no catch, so an error still reaches `action.run`, but only after the reload.
      try {
        const message = await work()
        if (message) toast(message)
      } finally {
        // Reload after an error, too: the service may have refused because of a run that isn't in
        // the list yet.
        await reload()
      }
    })
  return {
    run(routine: Routine, { isDryRun = false } = {}) {
      // Only a real run needs consent, since a dry test doesn't deliver anything.
      if (!isDryRun && !confirmAction(RUN_QUESTION)) return
      // For routine 12 the name is “run 12” or “test 12”, so that only the clicked button is busy.
      // The run count is the one the list showed at the click.
      runActionAndReloadRoutines(`${isDryRun ? 'test' : 'run'} ${routine.id}`, routine.name, () =>
        startRoutineRun(routine.id, { isDryRun, knownRunCount: routine.runs }),
      )
    },
    // This id is that of the run; `name` is the routine's.
    cancel({ id }: InFlightRun, name: string) {
      if (!confirmAction(CANCEL_QUESTION)) return
      runActionAndReloadRoutines(`cancel ${id}`, name, async () => {
        await cancelRun(id)
        return null
      })
    },
    remove(routine: Routine) {
      if (confirmAction(getDeleteRoutineQuestion(routine, personaName)))
        runActionAndReloadRoutines(`delete ${routine.id}`, routine.name, () =>
          deleteRoutine(routine),
        )
    },
    // The name starts with “setup”, not “retry”. The list item looks for it to mark Retry as busy
    // and to disable Dismiss meanwhile.
    retry: (preparation: RoutinePreparation) =>
      runActionAndReloadRoutines(`setup ${preparation.build_id}`, preparation.name, () =>
        retryRoutineSetup(preparation),
      ),
    dismiss: (preparation: RoutinePreparation) =>
      runActionAndReloadRoutines(`dismiss ${preparation.build_id}`, preparation.name, async () => {
        await dismissFailedRoutineSetup(preparation)
        return null
      }),
  }
}

/**
 * The question depends on whether there are steps, because deleting a routine can then affect more
 * than the routine itself.
 */
const getDeleteRoutineQuestion = ({ name, steps }: Routine, personaName: string): string =>
  steps.length > 0
    ? `Delete '${name}' and its ${formatCountWithNoun(steps.length, 'associated step')}? Steps shared with another routine will be kept.`
    : `Delete '${name}'? This routine will be hidden from your list. If a multi-step parent uses it, ${personaName} will explain what must be disassociated first.`
