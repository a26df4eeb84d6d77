import { useState } from 'react'
import {
  Badge,
  Button,
  CheckboxField,
  EmptyState,
  Facts,
  List,
  Notice,
  Row,
  SelectBox,
  SelectField,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { describeRow, PRICE_ROLES, type CatalogReview, type CatalogRow } from './catalog.ts'
import type { CatalogImportState } from './useCatalogImport.ts'

interface ImportReviewProps {
  state: CatalogImportState
  review: CatalogReview
}

/** The items of a list, of which the user takes what is wanted. */
export function ImportReview({ state, review }: ImportReviewProps) {
  const { action, selection, confirmed, setConfirmed } = state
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
    <fieldset className="qv-catalog-review" disabled={action.busy}>
      <div className="qv-company-bar">
        <h4>Review {plural(rows.length, 'extracted item')}</h4>
        <SelectField
          label="Save as"
          field="target_kind"
          options={[
            { value: 'as_detected', label: 'Detected products / services' },
            { value: 'product', label: 'Products' },
            { value: 'service', label: 'Services' },
          ]}
          value={state.target}
          onChange={state.setTarget}
        />
      </div>
      <List>
        {rows.map((row) => (
          <Item key={row.row_id} row={row} selection={selection} />
        ))}
      </List>
      {state.needsConfirmation && (
        <Notice tone="warning">
          <strong>Some prices need confirmation</strong>
          <p>
            Without confirmation, those items are added without prices. Foreign currencies are not
            converted.
          </p>
          <CheckboxField
            label="I confirm any unspecified currency is USD."
            value={confirmed.isUsd}
            onChange={(isUsd) => setConfirmed({ ...confirmed, isUsd })}
          />
          <CheckboxField
            label="Use the selected supplier or unknown prices as my customer selling prices, without markup."
            value={confirmed.isPrice}
            onChange={(isPrice) => setConfirmed({ ...confirmed, isPrice })}
          />
        </Notice>
      )}
      <div className="qv-company-bar">
        <span>{selection.ids.length} selected · duplicates will be skipped</span>
        <Button
          tone="primary"
          busy={action.isBusy('commit')}
          disabled={selection.ids.length === 0}
          onClick={() => void state.commit()}
        >
          Add selected items
        </Button>
      </div>
    </fieldset>
  )
}

interface ItemProps {
  row: CatalogRow
  selection: CatalogImportState['selection']
}

function Item({ row, selection }: ItemProps) {
  const [isOpen, setOpen] = useState(false)
  const { row_id, name, price_role, description, quote, notes } = row
  return (
    <Row
      lead={<SelectBox selection={selection} id={row_id} label={`Select ${name}`} />}
      title={name}
      note={describeRow(row)}
      end={
        <Badge tone={price_role === 'selling' ? 'neutral' : 'warning'}>
          {PRICE_ROLES[price_role] ?? 'Selling price'}
        </Badge>
      }
      onOpen={() => setOpen(!isOpen)}
      unfolds
      below={
        isOpen && (
          <Facts
            facts={[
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
