import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  ErrorNotices,
  ModalDialog,
  RadioField,
} from '../../../kit/ui/index.ts'
import { deleteShoppingList, type ShoppingList } from '../supplies.ts'

interface DeleteListProps {
  list: ShoppingList
  reload: () => Promise<void>
  onClose: () => void
}

const DELETE_OPTIONS = [
  {
    value: 'move',
    label: 'Move items to General list',
    help: 'Items are preserved, just moved to your default list.',
    assistantFieldName: 'move',
  },
  {
    value: 'delete',
    label: 'Delete items too',
    help: 'Items in this list will be soft-deleted along with the list.',
    assistantFieldName: 'delete',
  },
] as const

export function DeleteListDialog({ list, reload, onClose }: DeleteListProps) {
  const [itemsAction, setItemsAction] = useState<'move' | 'delete'>('move')
  const action = useActionRunner()
  usePanelAdapter({ dirty: true })
  const deleteList = () =>
    action.run('delete', list.name, async () => {
      await deleteShoppingList(list.id, itemsAction)
      onClose()
      await reload()
    })
  return (
    <ModalDialog title={`Delete "${list.name}"?`} size="small" busy={action.busy} onClose={onClose}>
      <RadioField
        label="What should happen to items currently in this list?"
        options={DELETE_OPTIONS}
        value={itemsAction}
        onChange={setItemsAction}
        disabled={action.busy}
      />
      <ErrorNotices actionRunner={action} />
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        <Button tone="danger" busy={action.busy} onClick={() => void deleteList()}>
          {action.busy ? 'Deleting…' : 'Delete List'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
