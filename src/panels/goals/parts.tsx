import { useState, type ComponentProps, type ReactNode } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import { TextAreaWithDictation, HelpTrigger } from '../../kit/ui/index.ts'

/** Question that is asked before unsaved changes to a goal are discarded. */
export const DISCARD_QUESTION = 'Discard your unsaved goal edits?'

interface GoalLongFieldProps extends Omit<
  ComponentProps<typeof TextAreaWithDictation>,
  'dictation'
> {
  /** Called when dictation starts or ends. The text can't be saved in between. */
  onDictatingChange?: (busy: boolean) => void
}

/**
 * A multi-line text field with dictation. If the user leaves during a dictation, a confirmation is
 * shown.
 */
export function GoalLongField({ onDictatingChange, ...area }: GoalLongFieldProps) {
  const [isDictating, setDictating] = useState(false)
  useUnsavedWorkTracker(isDictating)
  const dictation = {
    label: `Dictate ${area.label.toLowerCase()}`,
    fileName: 'goal-note',
    onBusy(busy: boolean) {
      setDictating(busy)
      onDictatingChange?.(busy)
    },
  }
  return <TextAreaWithDictation {...area} dictation={dictation} />
}

interface HeadingProps {
  /** Title of the help text that the "?" button next to the heading opens. */
  helpTitle?: string
  help?: ReactNode
  children: ReactNode
}

export const Heading = ({ helpTitle, help, children }: HeadingProps) => (
  <div className="qv-goal-heading">
    <h3>{children}</h3>
    {helpTitle && <HelpTrigger title={helpTitle}>{help}</HelpTrigger>}
  </div>
)
