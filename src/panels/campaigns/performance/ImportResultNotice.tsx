/*
 * Turns the outcome of an import into one notice: an error if there is one, the summary line of
 * counts, then the overlapping and rejected rows with their reasons. The parts are independent, so
 * an error can appear together with row details.
 */
import type { ReactNode } from 'react'
import { Notice, PlainList } from '../../../kit/ui/index.ts'
import { getImportSummary, type ImportResult } from './performance.ts'

interface ImportOutcomeProps {
  result: ImportResult
  onDismiss: () => void
}

/** Shows the result of importing an ad report, with the rows that need attention. */
export function ImportResultNotice({ result, onDismiss }: ImportOutcomeProps) {
  // These two are lists of rows. The result also has the counts `overlap` and `rejected`, which
  // only the summary line uses.
  const { error, overlap_rows: overlaps, rejected_rows: rejected } = result
  // When the response was lost, the summary is left out, because its counts would claim to know
  // what was imported.
  return (
    <Notice
      tone={error ? 'error' : 'success'}
      onDismiss={onDismiss}
      dismissLabel="Dismiss import result"
      className="qv-campaigns-outcome"
    >
      {error && <strong>{error}</strong>}
      {!result.isUnknown && <p>{getImportSummary(result)}</p>}
      {overlaps.length > 0 && (
        <>
          <RowList title="Overlap review — nothing was imported">
            {overlaps.map((row) => (
              <li key={`${row.row} ${row.existing_record_id}`}>
                Row {row.row}
                {row.date && ` · ${row.date}`}
                {row.existing_record_id !== null && ` · existing record #${row.existing_record_id}`}
                <small>{row.reason}</small>
              </li>
            ))}
          </RowList>
          <p>
            Review the existing data and the source file before changing either one. The panel did
            not replace any performance rows.
          </p>
        </>
      )}
      {rejected.length > 0 && (
        <RowList title="Rejected row details">
          {rejected.map((row) => (
            <li key={`${row.row} ${row.reason}`}>
              Row {row.row}
              {row.date && ` · ${row.date}`}
              <small>{row.reason}</small>
            </li>
          ))}
        </RowList>
      )}
    </Notice>
  )
}

/**
 * The title is both the visible heading and the accessible name of the section.
 */
const RowList = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title}>
    <h4>{title}</h4>
    <PlainList>{children}</PlainList>
  </section>
)
