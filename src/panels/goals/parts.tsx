import { useState, type ComponentProps, type ReactNode } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { DictatedField, HelpTrigger } from '../../kit/ui/index.ts'

/** What the panel asks before typed text goes. */
export const DISCARD = 'Discard your unsaved goal edits?'

interface GoalLongFieldProps extends Omit<ComponentProps<typeof DictatedField>, 'dictation'> {
  /** While somebody speaks, what is written can't be saved. */
  onBusy?: (busy: boolean) => void
}

/** A long text that can also be spoken; leaving in mid-sentence asks as for typed text. */
export function GoalLongField({ onBusy, ...area }: GoalLongFieldProps) {
  const [isSpeaking, setSpeaking] = useState(false)
  useUnsaved(isSpeaking)
  const dictation = {
    label: `Dictate ${area.label.toLowerCase()}`,
    fileName: 'goal-note',
    onBusy(busy: boolean) {
      setSpeaking(busy)
      onBusy?.(busy)
    },
  }
  return <DictatedField {...area} dictation={dictation} />
}

interface HeadingProps {
  /** Names the explanation behind its "?". */
  about?: string
  help?: ReactNode
  children: ReactNode
}

export const Heading = ({ about, help, children }: HeadingProps) => (
  <div className="qv-goal-heading">
    <h3>{children}</h3>
    {about && <HelpTrigger title={about}>{help}</HelpTrigger>}
  </div>
)
