/*
 * Asks for a CSV file and an import mode, uploads both and hands the resulting products and
 * statistics to the parent. The form calls `importProductsFromCsv` on submit; `onImported`
 * receives the result, and `onClose` serves as the form's callback after saving. If the upload
 * fails, the parent gets no data.
 */
import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog, Field, SelectField } from '../../../kit/ui/index.ts'
import { list, optional, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readProduct, readProductStats } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'
import type { ProductList } from './products.ts'

interface CsvImportDialogProps {
  companyId: number
  onImported: (list: Partial<ProductList>) => void
  onClose: () => void
}

/**
 * Adding is the default, so replacing earlier imports takes a deliberate choice.
 */
const EMPTY_FORM = { file: null as File | null, mode: 'add' }

/** Imports products from a CSV file. */
export function ProductCsvImportDialog({ companyId, onImported, onClose }: CsvImportDialogProps) {
  const form = useForm(
    EMPTY_FORM,
    async ({ file, mode }) => {
      // `canSave` already requires a file; the check here also covers a submit without one, which
      // then uploads nothing.
      if (file) onImported(await importProductsFromCsv(companyId, file, mode))
      // The form's new values. The file is removed, so that it isn't imported again.
      return { file: null, mode }
    },
    { createsRecord: true, onSaved: onClose },
  )
  return (
    <EditFormDialog
      form={form}
      title="Import Products from CSV"
      saveLabel={form.saving ? 'Importing…' : 'Import'}
      canSave={form.values.file !== null}
      onClose={onClose}
    >
      <Field label="CSV File">
        {(control) => (
          <input
            {...control}
            type="file"
            accept=".csv,.txt"
            disabled={form.saving}
            onChange={({ target }) => form.change({ file: target.files?.[0] ?? null })}
          />
        )}
      </Field>
      <SelectField
        label="Import Mode"
        options={[
          { value: 'add', label: 'Add to existing products' },
          { value: 'replace', label: 'Replace all CSV-imported products' },
        ]}
        help={'"Replace" only removes previously CSV-imported items, not manually added ones.'}
        {...form.field('mode')}
      />
    </EditFormDialog>
  )
}

/**
 * Created once for the module, so it outlives the dialog and is shared by later imports.
 */
const idempotentRequest = createIdempotentClient(requestCompanies)

async function importProductsFromCsv(companyId: number, file: File, mode: string) {
  const body = new FormData()
  body.append('csv_file', file)
  body.append('import_mode', mode)
  const { products, product_stats: stats } = await idempotentRequest.create(
    path`/admin/companies/${companyId}/products/import`,
    {
      query: { as_json: 1 },
      form: body,
      fallbackMessage: 'Import failed',
      // Only a literal `true` counts as success; an answer without the field is treated as a
      // failed import.
      isSuccess: ({ success }) => success === true,
      read: object({
        products: optional(list(readProduct)),
        product_stats: optional(readProductStats),
      }),
    },
  )
  // Leaves out absent parts instead of setting them to undefined, so that the result can be spread
  // over an existing list without erasing anything. An empty product list is still passed on,
  // because an empty array is truthy.
  return { ...(products && { products }), ...(stats && { stats }) }
}
