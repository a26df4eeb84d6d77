import { useState } from 'react'
import { scrollRecordDetailsIntoView } from '../../../kit/motion/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  EmptyState,
  DetailList,
  List,
  Notice,
  Row,
  SelectField,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  formatCatalogItemDetails,
  PRICE_ROLES,
  type CatalogReview,
  type CatalogRow,
} from './catalog.ts'
import type { CatalogImportState } from './useCatalogImport.ts'

interface ImportReviewProps {
  catalogImport: CatalogImportState
  review: CatalogReview
}

/**
 * Lets the user select which of the products and services found in a file or connected service are
 * imported.
 */
export function CatalogImportReview({ catalogImport, review }: ImportReviewProps) {
  const { runningStep, selectedIds, targetKind, confirmations, change } = catalogImport
  const { rows } = review
  if (rows.length === 0)
    return (
      <EmptyState
        icon="search"
        title="No insertable items were extracted."
        text="See review notes below or try a clearer source."
      />
    )
  return (
    <fieldset
      ref={scrollRecordDetailsIntoView}
      className="qv-catalog-review"
      disabled={runningStep !== null}
    >
      <div className="qv-company-bar">
        <h4>Review {formatCountWithNoun(rows.length, 'extracted item')}</h4>
        <SelectField
          label="Save as"
          assistantFieldName="target_kind"
          options={[
            { value: 'as_detected', label: 'Detected products / services' },
            { value: 'product', label: 'Products' },
            { value: 'service', label: 'Services' },
          ]}
          value={targetKind}
          onChange={(kind) => change({ targetKind: kind })}
        />
      </div>
      <List>
        {rows.map((row) => (
          <CatalogItemRow
            key={row.row_id}
            row={row}
            isSelected={selectedIds.includes(row.row_id)}
            onToggle={() => catalogImport.toggle(row.row_id)}
          />
        ))}
      </List>
      {catalogImport.needsConfirmation && (
        <Notice tone="warning">
          <strong>Some prices need confirmation</strong>
          <p>
            Without confirmation, those items are added without prices. Foreign currencies are not
            converted.
          </p>
          <CheckboxField
            label="I confirm any unspecified currency is USD."
            value={confirmations.isUsd}
            onChange={(isUsd) => change({ confirmations: { ...confirmations, isUsd } })}
          />
          <CheckboxField
            label="Use the selected supplier or unknown prices as my customer selling prices, without markup."
            value={confirmations.areSellingPrices}
            onChange={(areSellingPrices) =>
              change({ confirmations: { ...confirmations, areSellingPrices } })
            }
          />
        </Notice>
      )}
      <div className="qv-company-bar">
        <span>{selectedIds.length} selected · duplicates will be skipped</span>
        <Button
          tone="primary"
          busy={runningStep === 'import'}
          disabled={selectedIds.length === 0}
          onClick={() => void catalogImport.importSelectedItems()}
        >
          Add selected items
        </Button>
      </div>
    </fieldset>
  )
}

interface ItemProps {
  row: CatalogRow
  isSelected: boolean
  onToggle: () => void
}

function CatalogItemRow({ row, isSelected, onToggle }: ItemProps) {
  const [isOpen, setOpen] = useState(false)
  const { name, price_role, description, quote, notes } = row
  return (
    <Row
      startContent={
        <input
          type="checkbox"
          aria-label={`Select ${name}`}
          checked={isSelected}
          onChange={onToggle}
        />
      }
      title={name}
      note={formatCatalogItemDetails(row)}
      endContent={
        <Badge tone={price_role === 'selling' ? 'neutral' : 'warning'}>
          {PRICE_ROLES[price_role] ?? 'Selling price'}
        </Badge>
      }
      onOpen={() => setOpen(!isOpen)}
      isExpandable
      below={
        isOpen && (
          <DetailList
            details={[
              ['Description', description],
              ['Source', quote],
              ['Notes', notes.join(' ')],
            ]}
          />
        )
      }
    />
  )
}
