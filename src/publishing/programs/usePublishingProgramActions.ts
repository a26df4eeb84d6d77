import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useRunWithAlertAfterLeaving } from '../../kit/data/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import {
  changeProgramStatus,
  deletePublishingProgram,
  type ProgramStatus,
  type PublishingProgram,
} from './programs.ts'
import type { ProgramKind } from './programKinds.ts'

interface ProgramChanges {
  /** Called when the program's status has changed. */
  onChanged: () => unknown
  /** Called when the program was removed. The user may have opened another one in the meantime. */
  onRemoved: () => unknown
}

/**
 * Returns the actions for changing or removing a program. They show a message when they have
 * finished.
 */
export function usePublishingProgramActions(
  programKind: ProgramKind,
  program: PublishingProgram,
  { onChanged, onRemoved }: ProgramChanges,
) {
  const action = useActionRunner()
  const toast = useToast(Infinity)
  const runWithAlert = useRunWithAlertAfterLeaving()
  const name = program.name || `Program #${program.id}`
  usePanelAdapter({ selected: { program_id: program.id }, dirty: action.busy })

  return {
    action,
    async changeStatus(status: ProgramStatus) {
      if (status === 'completed' && !confirmAction(programKind.getEndQuestion(program))) return
      await action.run(status, async () => {
        const { message, isPartial } = await runWithAlert(name, () =>
          changeProgramStatus(programKind.channel, program, status),
        )
        if (isPartial) toast(message, 'warning', 'until-dismissed')
        else toast(message)
        await onChanged()
      })
    },
    async remove() {
      const isRemoved = await action.run('remove', () =>
        runWithAlert(name, () => deletePublishingProgram(program)),
      )
      if (isRemoved) await onRemoved()
    },
  }
}
