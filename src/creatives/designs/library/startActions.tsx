import { Button } from '../../../kit/ui/index.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import { useStudio } from '../../panel/useStudio.ts'

const PLAN =
  'Help me plan a design for my business. Ask what I need to make and who it is for before creating anything.'

/**
 * Buttons for starting a new design, with their labels and click handlers. The first one is
 * recommended.
 */
export function useNewDesignActions() {
  const { prefillChat, busy, showTab, startEditableLayout } = useStudio()
  const startBlankDesign = () => void startEditableLayout(newCreativeDocument(), '')
  return [
    { label: 'Browse templates', onClick: () => showTab('Templates'), disabled: false },
    { label: 'Start a blank design', onClick: startBlankDesign, disabled: busy },
    { label: 'Plan with Quorvin', onClick: () => prefillChat(PLAN), disabled: false },
  ]
}

/** The actions of `useNewDesignActions` as buttons for the toolbar above the list of designs. */
export const StartButtons = () =>
  useNewDesignActions().map(({ label, onClick, disabled }, index) => (
    <Button
      key={label}
      size="small"
      tone={index === 0 ? 'primary' : 'secondary'}
      disabled={disabled}
      onClick={onClick}
    >
      {label}
    </Button>
  ))
