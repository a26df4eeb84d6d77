import { HintText, IconButton, SelectMenu } from '../../../kit/ui/index.ts'
import type { SupplyInput } from '../changes/requestBuilders.ts'
import type { Supply } from '../componentRecords.ts'
import { SupplyTextField } from './SupplyTextField.tsx'

interface SupplyRowProps {
  supply: Supply
  componentOptions: readonly { value: string; label: string }[]
  /** Whether the supply is being moved to another component. */
  isMoving: boolean
  /** Whether the supply is being deleted. */
  isDeleting: boolean
  /**
   * Saves a changed field. If that fails after the user has left, the error contains
   * `changeDescription`.
   */
  onChange: (field: keyof SupplyInput, text: string, changeDescription?: string) => Promise<boolean>
  onRemove: () => void
}

/** A supply of an entry. Each change is saved immediately. */
export function SupplyRow(props: SupplyRowProps) {
  const { supply, componentOptions, isMoving, isDeleting, onChange, onRemove } = props
  const { component_id, name, notes } = supply
  const isComponentDeleted = componentOptions.every(({ value }) => value !== component_id)
  const getSupplyFieldProps = (key: 'name' | 'quantity' | 'unit') => ({
    value: String(supply[key] ?? ''),
    onSave: (text: string, changeDescription: string) => onChange(key, text, changeDescription),
  })
  return (
    <li>
      <div className="qv-plan-supply-row">
        <SelectMenu
          label={`Component of ${name}`}
          hideLabel
          value={component_id}
          disabled={isMoving}
          onChange={(id) => void onChange('component_id', id)}
          options={
            isComponentDeleted
              ? [...componentOptions, { value: component_id, label: `${component_id} (orphaned)` }]
              : componentOptions
          }
        />
        <SupplyTextField label={`Name of ${name}`} required {...getSupplyFieldProps('name')} />
        <SupplyTextField
          label={`Quantity of ${name}`}
          placeholder="Qty"
          {...getSupplyFieldProps('quantity')}
        />
        <SupplyTextField
          label={`Unit of ${name}`}
          placeholder="Unit"
          {...getSupplyFieldProps('unit')}
        />
        <IconButton
          icon="delete"
          label={`Delete ${name}`}
          title="Delete"
          busy={isDeleting}
          onClick={onRemove}
        />
      </div>
      {notes && <HintText as="span">{notes}</HintText>}
    </li>
  )
}
