import { useState } from 'react'
import { showBelow } from '../../../kit/motion/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  EmptyState,
  Facts,
  List,
  Notice,
  Row,
  SelectField,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { describeRow, PRICE_ROLES, type CatalogReview, type CatalogRow } from './catalog.ts'
import type { CatalogImportState } from './useCatalogImport.ts'

interface ImportReviewProps {
  state: CatalogImportState
  review: CatalogReview
}

/** Lets the user select which of the extracted items to import. */
export function ImportReview({ state, review }: ImportReviewProps) {
  const { running, chosen, target, confirmed, change } = state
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
    <fieldset ref={showBelow} className="qv-catalog-review" disabled={running !== null}>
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
          value={target}
          onChange={(kind) => change({ target: kind })}
        />
      </div>
      <List>
        {rows.map((row) => (
          <Item
            key={row.row_id}
            row={row}
            isChosen={chosen.includes(row.row_id)}
            onToggle={() => state.toggle(row.row_id)}
          />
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
            onChange={(isUsd) => change({ confirmed: { ...confirmed, isUsd } })}
          />
          <CheckboxField
            label="Use the selected supplier or unknown prices as my customer selling prices, without markup."
            value={confirmed.isPrice}
            onChange={(isPrice) => change({ confirmed: { ...confirmed, isPrice } })}
          />
        </Notice>
      )}
      <div className="qv-company-bar">
        <span>{chosen.length} selected · duplicates will be skipped</span>
        <Button
          tone="primary"
          busy={running === 'commit'}
          disabled={chosen.length === 0}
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
  isChosen: boolean
  onToggle: () => void
}

function Item({ row, isChosen, onToggle }: ItemProps) {
  const [isOpen, setOpen] = useState(false)
  const { name, price_role, description, quote, notes } = row
  return (
    <Row
      lead={
        <input
          type="checkbox"
          aria-label={`Select ${name}`}
          checked={isChosen}
          onChange={onToggle}
        />
      }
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
