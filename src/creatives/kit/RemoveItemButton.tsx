import { useActionRunner } from '../../kit/data/index.ts'
import { Button, confirmAction } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { useStudio } from '../panel/useStudio.ts'

interface RemoveItemProps {
  name: string
  /** Removes the item. Resolves when it no longer appears in any list. */
  onRemove: () => Promise<unknown>
}

/** Button that deletes a saved item, such as a brand kit, after a confirmation. */
export function RemoveItemButton({ name, onRemove }: RemoveItemProps) {
  const { busy, toast } = useStudio()
  const action = useActionRunner()
  const confirmAndRemoveItem = () => {
    const question = `Remove “${name}” from your workspace? Saved designs and original Files remain.`
    if (!confirmAction(question)) return
    void action.run('remove', () =>
      onRemove().catch((failure: unknown) => {
        toast(`${name}: ${getErrorMessage(failure)}`, 'error')
        // `hidesRow` hides the row during the removal. After an error, it has to reappear.
        throw failure
      }),
    )
  }
  return (
    <Button
      tone="quiet"
      size="small"
      className="qv-remove-item"
      aria-label={`Remove ${name}`}
      hidesRow
      busy={action.busy}
      disabled={busy}
      onClick={confirmAndRemoveItem}
    >
      Remove
    </Button>
  )
}
