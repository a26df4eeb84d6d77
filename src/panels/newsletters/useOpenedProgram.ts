import { useConfirmLeave, useViewNavigation } from '../../kit/context/index.ts'
import { NEWSLETTER_PROGRAMS, usePublishingProgram } from '../../publishing/index.ts'

/**
 * Loads the opened program, which is a recurring series of newsletters. It replaces all views of the
 * panel.
 */
export function useOpenedProgram() {
  const { view: id, show, leave } = useViewNavigation<number | null>(null)
  const confirmLeave = useConfirmLeave()
  return {
    /** Null if no program is open. */
    id,
    load: usePublishingProgram(NEWSLETTER_PROGRAMS, id),
    /** Opens a program. First asks about all unsaved input in the panel. */
    open: (programId: number) => confirmLeave(() => show(programId)),
    /** Closes the program. It has no forms, so this asks nothing. */
    close: () => leave(null),
  }
}
