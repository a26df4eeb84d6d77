import { Children, isValidElement, useRef, type ComponentProps } from 'react'
import { List } from './Row.tsx'
import { useVirtualRows } from './useVirtualRows.ts'

/**
 * A `List` for thousands of rows, which only renders those near the window. Rows lose their state
 * when they are scrolled away, so they shouldn't contain any fields.
 */
export function VirtualList({ children, ...list }: Omit<ComponentProps<typeof List>, 'ref'>) {
  const rows = new Map(
    Children.toArray(children)
      .filter((row) => isValidElement(row))
      .map((row) => [String(row.key), row]),
  )
  const box = useRef<HTMLUListElement>(null)
  const parts = useVirtualRows([...rows.keys()], box)
  return (
    <List {...list} ref={box}>
      {parts.map((part, index) =>
        'key' in part ? (
          rows.get(String(part.key))
        ) : (
          <li key={`empty ${index}`} aria-hidden="true" style={{ height: part.emptyHeight }} />
        ),
      )}
    </List>
  )
}
