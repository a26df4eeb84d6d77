import type { CSSProperties } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog, FieldGroup, SelectField, TextField } from '../../../kit/ui/index.ts'
import { BUDGET_CATEGORIES, GENERAL_LIST, LIST_COLORS } from '../options.ts'
import { createShoppingList } from '../supplies.ts'

interface NewListProps {
  reload: () => Promise<void>
  onClose: () => void
}

const NEW_LIST = { name: '', color: '#10b981', budget: GENERAL_LIST }

export function NewShoppingListDialog({ reload, onClose }: NewListProps) {
  const form = useForm(
    NEW_LIST,
    async (list) => {
      await createShoppingList(list)
      void reload()
      return NEW_LIST
    },
    { createsRecord: true, onSaved: onClose },
  )
  // An open dialog counts as unsaved input, even if the user hasn't typed anything.
  usePanelAdapter({ dirty: true })
  return (
    <EditFormDialog
      form={form}
      title="New Shopping List"
      saveLabel={form.saving ? 'Creating…' : 'Create List'}
      canSave={form.values.name.trim() !== ''}
      size="small"
      onClose={onClose}
    >
      <TextField
        label="List Name"
        required
        autoFocus
        placeholder="e.g. Trader Joe's, Costco, Birthday Party"
        maxLength={100}
        {...form.field('name')}
        assistantFieldName="newListName"
      />
      <FieldGroup label="Color" className="qv-shopping-colors" readOnly={form.readOnly}>
        {LIST_COLORS.map(({ value, label }) => (
          <input
            key={value}
            type="radio"
            name="list-color"
            aria-label={label}
            title={value}
            style={{ '--qv-list-color': value } as CSSProperties}
            checked={form.values.color === value}
            onChange={() => form.change({ color: value })}
          />
        ))}
      </FieldGroup>
      <SelectField
        label="Budget Category (for reports)"
        options={BUDGET_CATEGORIES}
        {...form.field('budget')}
        assistantFieldName="newListBudgetCategory"
      />
    </EditFormDialog>
  )
}
