/*
 * Displays one page of rows at a time and keeps only the page number as state. The visible range,
 * the row label and the disabled buttons are all derived from it in each render.
 */
import { useState } from 'react'
import { Button } from '../../../../kit/ui/index.ts'
import type { ExportedTable } from './exportResults.ts'
import { ExportValueView } from './ExportValueView.tsx'

const PAGE_SIZE = 20

/** A table of the data that was collected from emails, divided into pages. */
export function ExportedDataTable({ columns, rows }: ExportedTable) {
  const [page, setPage] = useState(0)
  // `first` is a zero-based index and `last` is exclusive, as `slice` expects. With 45 rows, page
  // 2 gives 40 and 45, the label "Rows 41–45 of 45" and a disabled "Next" button. Without rows,
  // the label's `Math.min` gives "Rows 0–0 of 0" instead of starting at 1.
  const first = page * PAGE_SIZE
  const last = Math.min(rows.length, first + PAGE_SIZE)
  return (
    <>
      <div className="qv-export-table">
        <table>
          <thead>
            <tr>
              {columns.map((column) => (
                <th key={column}>{column}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.slice(first, last).map((row, index) => (
              <tr key={first + index}>
                {columns.map((column) => (
                  <td key={column}>
                    <ExportValueView value={row[column]} />
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <div className="qv-export-actions">
        <span aria-live="polite">
          Rows {Math.min(first + 1, last)}–{last} of {rows.length}
        </span>
        <Button size="small" disabled={page === 0} onClick={() => setPage(page - 1)}>
          Previous
        </Button>
        <Button size="small" disabled={last >= rows.length} onClick={() => setPage(page + 1)}>
          Next
        </Button>
      </div>
    </>
  )
}
