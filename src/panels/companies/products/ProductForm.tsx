/*
 * Edits, saves and removes a single product of the row store. Input and saving go through
 * `useRowForm`, while removal calls the store directly; both report success through `onDone`, so
 * that the parent can close the form. Errors of the row are displayed above the buttons.
 */
import {
  Button,
  FieldGrid,
  HintText,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { capitalize, replaceUnderscoresWithSpaces, type CompanyProduct } from '../company.ts'
import { getPriceProps } from '../rows/getPriceProps.ts'
import type { RowKey } from '../rows/rowState.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { RowError } from '../rows/EditableRowsTable.tsx'
import { useRowForm } from '../rows/useRowForm.ts'
import { PRODUCT_STATUSES, QUOTING_PERMISSIONS } from './products.ts'

interface ProductFormProps {
  rows: EditableRows<CompanyProduct>
  rowKey: RowKey
  /** Called when the form can close, with a message such as "Product saved." */
  onDone: (message: string) => void
}

/** Form for one product, on phones. */
export function ProductForm({ rows, rowKey, onDone }: ProductFormProps) {
  const form = useRowForm(rows, rowKey, 'product')
  // Without form state for this key there is nothing to edit, so nothing is rendered.
  if (!form) return null
  const { field, values, isNew, saving, removing } = form
  const removeProduct = async () => {
    // `onDone` runs only if the removal succeeded; otherwise the form stays open. `isNew` comes
    // from the render in which the button was clicked, so the message is still right after the row
    // is gone.
    if (await rows.remove(rowKey)) onDone(isNew ? 'Product discarded.' : 'Product deleted.')
  }
  // `noValidate` turns off the browser's own checks, so `required` and `min` don't stop a submit
  // by themselves. The price fields pass through `getPriceProps`, as a price can be free text that
  // a number input can't show. `data-row-field` combines the row key and the field name, which
  // keeps it distinct between several open forms. The status is locked for a new product, and an
  // empty source is displayed as "manual".
  return (
    <form
      className="qv-company-card qv-shape-container"
      noValidate
      onSubmit={form.createSubmitHandler(() => onDone('Product saved.'))}
    >
      <TextField
        label="Product name"
        required
        data-row-field={`${rowKey}.name`}
        {...field('name')}
      />
      <TextAreaField label="Description" {...field('description')} />
      <FieldGrid columns={2}>
        <TextField label="Category" {...field('category')} />
        <TextField label="SKU" {...field('sku')} />
      </FieldGrid>
      <Section title="Pricing & quoting" hidesTitleFromAssistant>
        <FieldGrid columns={2}>
          <NumberField label="Fixed price" step="any" min={0} {...getPriceProps(field('price'))} />
          <NumberField
            label="Minimum price"
            step="any"
            min={0}
            {...getPriceProps(field('price_range_min'))}
          />
          <NumberField
            label="Maximum price"
            step="any"
            min={0}
            {...getPriceProps(field('price_range_max'))}
          />
          <TextField label="Unit" {...field('unit')} />
        </FieldGrid>
        <SelectField
          label="AI quoting permission"
          options={QUOTING_PERMISSIONS.map(({ value }) => ({
            value,
            label: capitalize(replaceUnderscoresWithSpaces(value)),
          }))}
          {...field('quoting_permission')}
        />
      </Section>
      <SelectField
        label="Status"
        options={PRODUCT_STATUSES}
        disabled={isNew}
        help={isNew && 'New products start active.'}
        {...field('status')}
      />
      <HintText>Source: {replaceUnderscoresWithSpaces(values.source || 'manual')}</HintText>
      <RowError rows={rows} rowKey={rowKey} />
      <div className="qv-company-bar">
        <Button tone="danger" busy={removing} onClick={() => void removeProduct()}>
          {isNew ? 'Discard new product' : 'Delete product'}
        </Button>
        <Button type="submit" tone="primary" busy={saving}>
          {saving ? 'Working…' : 'Save product'}
        </Button>
      </div>
    </form>
  )
}
