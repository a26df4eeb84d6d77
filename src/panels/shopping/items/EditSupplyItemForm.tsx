import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  FormFooter,
  IconButton,
  NumberField,
  NewTabLink,
  SelectField,
  TextAreaField,
  TextField,
  ToggleRow,
} from '../../../kit/ui/index.ts'
import { toSupplyItemFields, toSupplyItemDraft } from '../itemForms.ts'
import { getShoppingListOptions, PRIORITIES, STATUSES } from '../options.ts'
import { parcelTrackingLink } from '../storeLinks.ts'
import { updateSupplyItem, type ShoppingList, type SupplyItem } from '../supplies.ts'

interface EditItemProps {
  item: SupplyItem
  lists: readonly ShoppingList[]
  onChanged: () => Promise<void>
  onSaved: () => void
  isDeleting: boolean
  onDelete: () => void
}

const STATUS_OPTIONS = STATUSES.map(({ value, label }) => ({ value, label }))

export function EditSupplyItemForm({
  item,
  lists,
  onChanged,
  onSaved,
  isDeleting,
  onDelete,
}: EditItemProps) {
  const [saved] = useState(() => toSupplyItemDraft(item))
  const form = useForm(
    saved,
    async (values, changed) => {
      await updateSupplyItem(item.id, toSupplyItemFields(changed))
      await onChanged()
      return values
    },
    { onSaved },
  )
  const { values } = form
  const [isActualCostEdited, setIsActualCostEdited] = useState(false)
  usePanelAdapter({ draft: { title: values.title, quantity: values.quantity } })
  // Show the estimated cost until the user enters the actual one.
  const displayedActualCost = isActualCostEdited
    ? values.actual_cost
    : (values.actual_cost ?? values.estimated_cost)
  const isReceived = values.status === 'received'
  const hasQuantity = values.quantity !== null && values.quantity > 0
  const isTracked = values.status === 'ordered' || values.tracking_number !== ''

  return (
    <form aria-label={`Edit ${item.title}`} className="qv-shopping-form" onSubmit={form.submit}>
      <FieldGrid columns={2}>
        <TextField
          className="qv-field-wide"
          label="Item Name"
          required
          maxLength={255}
          {...form.field('title')}
          assistantFieldName="editItem.title"
        />
        <NumberField
          label="Qty"
          min={0.001}
          step={0.001}
          {...form.field('quantity')}
          assistantFieldName="editQuantity"
          error={hasQuantity ? form.errors.quantity : 'Enter a quantity greater than zero.'}
        />
        <TextField
          label="Unit"
          placeholder="cup, lb, each…"
          maxLength={32}
          {...form.field('unit')}
          assistantFieldName="editItem.unit"
        />
        <SelectField
          label="Priority"
          options={PRIORITIES}
          {...form.field('priority')}
          assistantFieldName="editItem.priority"
        />
        <SelectField
          label="Status"
          options={STATUS_OPTIONS}
          {...form.field('status')}
          assistantFieldName="editItem.status"
        />
        <SelectField
          label="Category"
          options={getShoppingListOptions(lists)}
          {...form.field('category')}
          assistantFieldName="editItem.category"
          onChange={(category) => {
            const vendor = lists.find(({ name }) => name === category)?.default_vendor
            form.change({ category, ...(vendor && { vendor_preference: vendor }) })
          }}
        />
        {isReceived ? (
          <NumberField
            key="actual"
            label="Actual Cost ($)"
            min={0}
            step={0.01}
            placeholder="0.00"
            {...form.field('actual_cost')}
            value={displayedActualCost}
            onChange={(actual_cost) => {
              setIsActualCostEdited(true)
              form.change({ actual_cost })
            }}
            assistantFieldName="editItem.actual_cost"
          />
        ) : (
          <NumberField
            key="estimate"
            label="Est. Cost ($)"
            min={0}
            step={0.01}
            placeholder="0.00"
            {...form.field('estimated_cost')}
            assistantFieldName="editItem.estimated_cost"
          />
        )}
        <TextField
          label="Vendor"
          placeholder="e.g. Amazon"
          {...form.field('vendor_preference')}
          assistantFieldName="editItem.vendor_preference"
        />
        <TextField
          label="Project"
          placeholder="e.g. GRX"
          {...form.field('project_tag')}
          assistantFieldName="editItem.project_tag"
        />
        <TextAreaField
          className="qv-field-wide"
          label="Notes"
          placeholder="Optional notes..."
          {...form.field('notes')}
          assistantFieldName="editItem.notes"
        />
        {isTracked && (
          <>
            <TextField
              label="Tracking Number"
              placeholder="e.g. 1Z999AA1..."
              {...form.field('tracking_number')}
              assistantFieldName="editItem.tracking_number"
            />
            <TextField
              label="Expected Delivery"
              type="date"
              {...form.field('expected_delivery')}
              assistantFieldName="editItem.expected_delivery"
            />
          </>
        )}
      </FieldGrid>
      {values.tracking_number && (
        <NewTabLink href={parcelTrackingLink(values.tracking_number)}>Track Package →</NewTabLink>
      )}
      <ToggleRow
        label="Recurring Reorder"
        help="Auto-remind when it's time to reorder"
        {...form.field('is_recurring')}
        assistantFieldName="editItem.is_recurring"
        onChange={(is_recurring) =>
          form.change({
            is_recurring,
            reorder_interval_days: is_recurring ? (values.reorder_interval_days ?? 30) : null,
          })
        }
      />
      {values.is_recurring && (
        <NumberField
          label="Reorder Every (days)"
          min={1}
          {...form.field('reorder_interval_days')}
          assistantFieldName="editItem.reorder_interval_days"
          onBlur={() => {
            const days = values.reorder_interval_days
            form.change({ reorder_interval_days: days ? Math.max(1, Math.trunc(days)) : 30 })
          }}
        />
      )}
      <FormFooter form={form} saveLabel="Save Changes" canSave={hasQuantity && !isDeleting}>
        <IconButton
          icon="delete"
          label="Delete"
          data-qv-row-action=""
          busy={isDeleting}
          disabled={form.saving}
          onClick={onDelete}
        />
      </FormFooter>
    </form>
  )
}
