import {
  Button,
  CheckboxField,
  FieldGrid,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { CompanyService } from '../company.ts'
import type { RowKey } from '../rows/rowState.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { getPriceProps } from '../rows/getPriceProps.ts'
import { RowError } from '../rows/EditableRowsTable.tsx'
import { useRowForm } from '../rows/useRowForm.ts'
import { PRICE_TYPES } from './services.ts'

interface ServiceFormProps {
  rows: EditableRows<CompanyService>
  rowKey: RowKey
  /** Called when the form can close, with a message such as "Service saved." */
  onClose: (message: string) => void
}

/** Form for one service, on phones. */
export function CompanyServiceForm({ rows, rowKey, onClose }: ServiceFormProps) {
  const form = useRowForm(rows, rowKey, 'service')
  if (!form) return null
  const { field, values, isNew, saving, removing } = form
  const discardChangesAndClose = () => {
    rows.discardInput(rowKey)
    onClose('Changes discarded.')
  }
  const deleteService = async () => {
    if (await rows.remove(rowKey)) onClose('Service deleted.')
  }
  return (
    <form
      className="qv-company-card qv-shape-container"
      noValidate
      onSubmit={form.createSubmitHandler(() => onClose('Service saved.'))}
    >
      <h4>{isNew ? 'New service' : 'Edit service'}</h4>
      <TextField label="Service name" required autoFocus {...field('name')} />
      <TextAreaField label="Description" {...field('description')} />
      <TextField label="Category" {...field('category')} />
      <Section title={`Pricing & unit · ${values.price_type}`} hidesTitleFromAssistant>
        <SelectField label="Pricing type" options={PRICE_TYPES} {...field('price_type')} />
        <FieldGrid columns={2}>
          <NumberField
            label="Minimum / fixed price"
            step="any"
            {...getPriceProps(field('price_min'))}
          />
          <NumberField label="Maximum price" step="any" {...getPriceProps(field('price_max'))} />
        </FieldGrid>
        <TextField label="Unit" placeholder="e.g. visit, hour" {...field('unit')} />
      </Section>
      <CheckboxField
        label={isNew ? 'New services start active' : 'Active service'}
        disabled={isNew}
        assistantFieldName="service.is_active"
        value={Boolean(values.is_active)}
        // `is_active` is stored as 1 or 0.
        onChange={(isOn) => rows.change(rowKey, { is_active: isOn ? 1 : 0 })}
      />
      <RowError rows={rows} rowKey={rowKey} />
      <div className="qv-company-bar">
        <Button disabled={saving || removing} onClick={discardChangesAndClose}>
          Cancel
        </Button>
        <Button type="submit" tone="primary" busy={saving}>
          {saving ? 'Working…' : 'Save service'}
        </Button>
      </div>
      {!isNew && (
        <Button tone="danger" busy={removing} onClick={() => void deleteService()}>
          Delete service
        </Button>
      )}
    </form>
  )
}
