import { Button, confirmAction } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'

interface RemoveItemProps {
  name: string
  onRemove: () => void
}

/** Takes something out of what is saved in the workspace, after a question. */
export function RemoveItem({ name, onRemove }: RemoveItemProps) {
  const { busy } = useStudio()
  const remove = () => {
    const question = `Remove “${name}” from your workspace? Saved designs and original Files remain.`
    if (confirmAction(question)) onRemove()
  }
  return (
    <Button
      tone="quiet"
      size="small"
      aria-label={`Remove ${name}`}
      disabled={busy}
      onClick={remove}
    >
      Remove
    </Button>
  )
}
