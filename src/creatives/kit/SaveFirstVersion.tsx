import { EmptyState } from '../../kit/ui/index.ts'
import { saveDesign } from '../designs/session/saving.ts'
import { useStudio } from '../panel/useStudio.ts'
import { SaveButton } from './SaveButton.tsx'

const TEXTS = {
  Review: 'Save a version so feedback stays tied to the artwork you are reviewing.',
  Compare: 'Save this design so you can compare it with another design or an earlier version.',
  Connections: 'Save your design before preparing a copy for another workspace.',
  Versions:
    'Your first save starts the history. Each later save gives you another version to revisit.',
}

/**
 * Asks the user to save the design. Displayed instead of sections that only work with a saved
 * design, such as "Review".
 */
export function SaveFirstVersion({ section }: { section: keyof typeof TEXTS }) {
  const { busy, core } = useStudio()
  return (
    <EmptyState
      icon="save"
      title="Save your first version"
      text={TEXTS[section]}
      action={
        <SaveButton busy={busy} onClick={() => void saveDesign(core)}>
          {busy ? 'Saving…' : 'Save design to continue'}
        </SaveButton>
      }
    />
  )
}
