import { usePanelAdapter } from '../../../kit/context/index.ts'
import { Button, HintText, Section, useIsPhone } from '../../../kit/ui/index.ts'
import { GuidedSetup } from '../../../settings/index.ts'
import type { CompanyService } from '../company.ts'
import type { TabProps } from '../editor/tabs.ts'
import { CatalogImport } from '../import/CatalogImport.tsx'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { throwIfDuplicate } from '../rows/throwIfDuplicate.ts'
import { focusRowField, EditableRowsTable, type RowColumn } from '../rows/EditableRowsTable.tsx'
import { useRowListState, useEditableRows } from '../rows/useEditableRows.ts'
import { ServiceCards } from './ServiceCards.tsx'
import { PRICE_TYPES, getCompanyServiceRowsOptions, readGivenServiceFields } from './services.ts'

const COLUMNS: readonly RowColumn<CompanyService>[] = [
  { name: 'Name', field: 'name', size: 16, kind: 'text' },
  { name: 'Pricing', field: 'price_type', size: 13, kind: 'menu', options: PRICE_TYPES },
  { name: 'Min', field: 'price_min', size: 7, kind: 'price' },
  { name: 'Max', field: 'price_max', size: 7, kind: 'price' },
  { name: 'Unit', field: 'unit', size: 8, kind: 'text' },
  { name: 'Description', field: 'description', size: 16, kind: 'text' },
  { name: 'Category', field: 'category', size: 11, kind: 'text' },
  { name: 'Active', field: 'is_active', size: 5, kind: 'checkbox', isSortable: false },
]

const DUPLICATE_MESSAGE = 'A service with this name is already listed. Edit that row instead.'

/** The services that the company offers. */
export default function ServicesTab({ detail, onSaved }: TabProps) {
  const rows = useEditableRows(
    () => getCompanyServiceRowsOptions(detail.company.id, onSaved),
    detail.services,
  )
  const isPhone = useIsPhone()
  return (
    <Section title="Services Offered" collapsible="never">
      {isPhone && <ServiceCards rows={rows} />}
      <div className="qv-company-tools">
        <CatalogImport
          companyId={detail.company.id}
          kind="service"
          onImported={({ services }) => {
            rows.append(services)
            onSaved()
          }}
        />
        <GuidedSetup
          target="services"
          compact={detail.services.length > 0}
          companyId={detail.company.id}
          onUse={({ values }) => {
            // `GuidedSetup` displays this error.
            throwIfDuplicate(rows, 'name', values['name'], DUPLICATE_MESSAGE)
            rows.add({ ...readGivenServiceFields(values), id: 0, is_active: 1 })
          }}
        />
      </div>
      {!isPhone && <EditableServicesTable rows={rows} />}
    </Section>
  )
}

function EditableServicesTable({ rows }: { rows: EditableRows<CompanyService> }) {
  // On phones, `ServiceCards` reports the view.
  usePanelAdapter({ view: 'company:services' })
  const keys = useRowListState(rows, (state) => state.keys)
  return (
    <>
      <HintText>
        What your company provides. The AI references these when asked about your services.
      </HintText>
      {keys.length > 0 && (
        <EditableRowsTable
          label="Services"
          rows={rows}
          keys={keys}
          columns={COLUMNS}
          onSort={rows.sort}
        />
      )}
      <div>
        <Button
          icon="add"
          size="small"
          data-qv-company-add=""
          onClick={() => focusRowField(rows.add(), 'name')}
        >
          Add Service
        </Button>
      </div>
    </>
  )
}
