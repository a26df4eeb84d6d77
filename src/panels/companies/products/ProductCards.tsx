/*
 * Renders products as expandable rows, each of which can hold an edit form. The row store supplies
 * the products and their order, the parent names the keys of the current page, and this component
 * remembers which rows are open. Saving or deleting in a form reports back through `onDone`, which
 * closes the row and shows a message.
 */
import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { List, ListOrStatus, Row, useToast } from '../../../kit/ui/index.ts'
import { replaceUnderscoresWithSpaces, type CompanyProduct } from '../company.ts'
import { formatPrice } from '../prices.ts'
import type { RowKey } from '../rows/rowState.ts'
import { isNewOrEdited } from '../rows/unsavedInput.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { RowError } from '../rows/EditableRowsTable.tsx'
import { useRowState } from '../rows/useEditableRows.ts'
import { ProductForm } from './ProductForm.tsx'
import { PRODUCT_STATUSES } from './products.ts'

interface ProductCardsProps {
  rows: EditableRows<CompanyProduct>
  /** Keys of the products on the current page of the list. */
  pageKeys: readonly RowKey[]
}

/**
 * List of products for phones. Products that are expanded or have unsaved changes stay visible when
 * the search, filter or page changes.
 */
export function ProductCards({ rows, pageKeys }: ProductCardsProps) {
  // Kept here and not in the cards, because the open keys also decide which cards are listed at
  // all.
  const [openKeys, setOpenKeys] = useState<readonly RowKey[]>([])
  const toast = useToast()
  // Filters the store's keys, not `pageKeys`, so extra products appear at their place in the
  // store's order. Keys without a row are skipped.
  const visibleKeys = useStore(rows, (state) =>
    state.keys.filter((key) => {
      const row = state.rows.get(key)
      return row && (pageKeys.includes(key) || openKeys.includes(key) || isNewOrEdited(row))
    }),
  )
  // Works on the current state, since it is also called after a save or deletion has finished,
  // when `openKeys` from the earlier render may be outdated.
  const closeProduct = (key: RowKey) =>
    setOpenKeys((current) => current.filter((other) => other !== key))
  return (
    <ListOrStatus
      count={visibleKeys.length}
      empty={{
        title: 'No products to show.',
        text: 'Add a product, import a list, or adjust your filters.',
      }}
    >
      <List>
        {visibleKeys.map((key) => (
          <ProductCard
            key={key}
            rows={rows}
            rowKey={key}
            isOpen={openKeys.includes(key)}
            onToggle={() =>
              openKeys.includes(key) ? closeProduct(key) : setOpenKeys([...openKeys, key])
            }
            onDone={(message) => {
              // Once closed and saved, a product that isn't on the current page leaves the list,
              // so the message is what confirms the result.
              closeProduct(key)
              toast(message)
            }}
          />
        ))}
      </List>
    </ListOrStatus>
  )
}

interface ProductCardProps {
  rows: EditableRows<CompanyProduct>
  rowKey: RowKey
  isOpen: boolean
  onToggle: () => void
  onDone: (message: string) => void
}

function ProductCard({ rows, rowKey, isOpen, onToggle, onDone }: ProductCardProps) {
  // The summary shows the `saved` values. Edits in progress appear in the form and are marked here
  // only as "Unsaved".
  const product = useRowState(rows, rowKey, ({ saved }) => saved)
  const hasUnsavedChanges = useRowState(rows, rowKey, isNewOrEdited)
  const hasFailed = useRowState(rows, rowKey, ({ error }) => error !== null)
  if (!product) return null
  const { id, name, sku, category, status, price, unit, quoting_permission } = product
  const isNew = !id
  const amount = formatPrice(price)
  // A price of 12.5 with unit "box" reads "$12.50 / box". Without a price the unit is dropped too.
  const cost = amount ? [amount, unit].filter(Boolean).join(' / ') : 'No fixed price'
  // A status that isn't in the list is displayed as it is.
  const statusLabel = PRODUCT_STATUSES.find(({ value }) => value === status)?.label ?? status
  const facts = [sku, category, statusLabel, hasUnsavedChanges && 'Unsaved']
  // The error is placed below the row only while it's collapsed, because the open form has its own
  // `RowError`.
  return (
    <Row
      title={name || 'New product'}
      note={
        <>
          {facts.filter(Boolean).join(' · ')}
          <br />
          {`${cost} · ${replaceUnderscoresWithSpaces(quoting_permission)}`}
        </>
      }
      // The user can't collapse a new product until it is saved or discarded.
      onOpen={isNew ? undefined : onToggle}
      isExpandable={!isNew}
      below={
        isOpen || isNew ? (
          <ProductForm rows={rows} rowKey={rowKey} onDone={onDone} />
        ) : (
          hasFailed && <RowError rows={rows} rowKey={rowKey} />
        )
      }
    />
  )
}
