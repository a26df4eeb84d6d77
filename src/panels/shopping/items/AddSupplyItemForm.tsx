import { usePanelAdapter, type KeptForm } from '../../../kit/context/index.ts'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  FormFooter,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { NEW_ITEM } from '../itemForms.ts'
import { getShoppingListOptions, PRIORITIES } from '../options.ts'
import { addSupplyItem, roundToThreeDecimals, type ShoppingList } from '../supplies.ts'

interface AddItemProps {
  /** Keeps the input until the item is added. */
  keptForm: KeptForm
  lists: readonly ShoppingList[]
  /** Called after each item. The user may already be typing the next one. */
  onAdded: () => Promise<void>
  /** Called once everything that the user has entered is saved. */
  onAllSaved: () => void
  onCancel: () => void
}

export function AddSupplyItemForm(props: AddItemProps) {
  const { keptForm, lists, onAdded, onAllSaved, onCancel } = props
  const form = useQuickAddForm(
    NEW_ITEM,
    'title',
    async (item) => {
      await addSupplyItem(item)
      await onAdded()
    },
    { keptForm, onSaved: onAllSaved },
  )
  const { values } = form
  usePanelAdapter({ draft: { title: values.title, quantity: values.quantity } })
  const normalizeQuantity = () => {
    const quantity = roundToThreeDecimals(values.quantity ?? 1)
    form.change({ quantity: quantity > 0 ? quantity : 1 })
  }

  return (
    <form aria-label="New item" className="qv-shopping-form" onSubmit={form.submit}>
      <FieldGrid columns={2}>
        <TextField
          className="qv-field-wide"
          label="Item Name"
          required
          autoFocus
          placeholder="e.g. HP LaserJet Toner 206A"
          maxLength={255}
          {...form.field('title')}
          assistantFieldName="newTitle"
        />
        <NumberField
          label="Quantity"
          min={0.001}
          step={0.001}
          {...form.field('quantity')}
          assistantFieldName="newQuantity"
          onBlur={normalizeQuantity}
          // Enter submits the form. Round the quantity before that, because a later change would
          // count as new input.
          onKeyDown={({ key }) => {
            if (key === 'Enter') normalizeQuantity()
          }}
        />
        <SelectField
          label="Priority"
          options={PRIORITIES}
          {...form.field('priority')}
          assistantFieldName="newPriority"
        />
      </FieldGrid>
      <Section title="Category, cost & other details" isCollapsedOnPhone toolGroup="sales">
        <FieldGrid columns={2}>
          <SelectField
            label="Category"
            options={getShoppingListOptions(lists, { withVendor: true })}
            {...form.field('category')}
            assistantFieldName="newCategory"
            onChange={(category) => {
              const vendor = lists.find(({ name }) => name === category)?.default_vendor ?? ''
              form.change({ category, vendor })
            }}
          />
          <NumberField
            label="Est. Cost ($)"
            min={0}
            step={0.01}
            placeholder="0.00"
            {...form.field('cost')}
            assistantFieldName="newCost"
          />
          <TextField
            label="Vendor / Store"
            placeholder="e.g. Amazon"
            {...form.field('vendor')}
            assistantFieldName="newVendor"
          />
          <TextField
            label="Project"
            placeholder="e.g. GRX"
            {...form.field('project')}
            assistantFieldName="newProject"
          />
          <TextAreaField
            className="qv-field-wide"
            label="Notes"
            placeholder="Optional notes..."
            {...form.field('notes')}
            assistantFieldName="newNotes"
          />
        </FieldGrid>
      </Section>
      <FormFooter
        form={form}
        // While an item is being added, the user can already enter and add the next one.
        saveLabel={form.isAdding && !form.canAdd ? 'Adding...' : 'Add to Supply List'}
        onCancel={onCancel}
      />
    </form>
  )
}
