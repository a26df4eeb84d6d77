import { usePanelAdapter } from '../../kit/context/index.ts'
import { useAction, useRecord } from '../../kit/data/index.ts'
import { confirmAction, useNotice } from '../../kit/ui/index.ts'
import {
  changeProgram,
  loadProgram,
  removeProgram,
  type ProgramStatus,
  type PublishingProgram,
} from './programs.ts'
import type { ProgramWords } from './words.ts'

interface ProgramOptions {
  /** Its status has changed: the list loads again. */
  onChanged: () => unknown
  /** It is gone: the panel shows the list, loaded anew. */
  onRemoved: () => unknown
}

/**
 * The open program of a panel, none for null, and what can be done with it. The panel reads its name
 * here and draws it with `ProgramDetail`.
 */
export function useProgram(
  words: ProgramWords,
  programId: number | null,
  { onChanged, onRemoved }: ProgramOptions,
) {
  const { channel } = words
  const load = useRecord(
    ['program', channel, programId],
    (signal) => loadProgram(channel, programId ?? 0, signal),
    { when: programId !== null },
  )
  const action = useAction()
  const { notice, tell } = useNotice(Infinity)
  usePanelAdapter({
    ...(programId !== null && { selected: { program_id: programId } }),
    dirty: action.busy,
  })
  return {
    load,
    action,
    notice,
    /** Meanwhile `useEditorialPlanChanges` rests. */
    isChanging: action.busy,
    async change(program: PublishingProgram, status: ProgramStatus) {
      if (status === 'completed' && !confirmAction(words.ending(program))) return
      tell(null)
      await action.run(status, async () => {
        const { said, isPartial } = await changeProgram(channel, program, status)
        tell(said, isPartial ? 'warning' : 'success')
        await Promise.all([load.reload(), onChanged()])
      })
    },
    async remove(program: PublishingProgram) {
      tell(null)
      if (await action.run('remove', () => removeProgram(program))) onRemoved()
    },
  }
}

export type ShownProgram = ReturnType<typeof useProgram>
