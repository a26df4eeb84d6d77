/*
 * Lets the user pick from the rows of an import preview and saves the picked ones in small
 * batches. The selection and the results received so far are the two pieces of state, and the
 * batches still to send are derived from both on each render. Saving adds the results of one batch
 * at a time, which locks the rows concerned and shortens the remaining work, so pressing the
 * button again after an error continues where it stopped.
 */
import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { useIncrementallyRenderedList, type Action } from '../../../kit/data/index.ts'
import { Button, DialogFooter, ErrorNotices, LoadMoreAtListEnd } from '../../../kit/ui/index.ts'
import {
  contactExchangeRequest,
  readSavedImport,
  getRemainingImportBatches,
  type ImportPreview,
  type ImportResult,
  type ImportResults,
  type ImportRow,
} from './exchange.ts'

interface ReviewProps {
  /**
   * The caller uses the preview's token as key of this component, so another preview starts with a
   * fresh selection and no results.
   */
  preview: ImportPreview
  action: Action
  /** Runs a step of the import, unless another one is still running. */
  runStep: (step: () => Promise<void>) => Promise<unknown>
  reloadContacts: () => unknown
  onBack: () => void
}

/** Lists the contacts that were found, and imports those that the user selects. */
export function ContactImportReview(props: ReviewProps) {
  const { preview, action, runStep, reloadContacts, onBack } = props
  const { token, rows } = preview
  // Rows with another status start deselected, and their checkboxes are disabled, so they can't
  // get into the selection later.
  const [selectedIndices, setSelectedIndices] = useState<readonly number[]>(() =>
    rows.filter(({ status }) => status === 'new').map(({ index }) => index),
  )
  // Keyed by row index. A result with any status counts as handled, so skipped contacts aren't
  // sent again either.
  const [results, setResults] = useState<ImportResults>({})
  const isMounted = useMountedCheck()
  const visibleRows = useIncrementallyRenderedList(rows, token)
  // The updater function receives the current selection, so the callback needs no dependencies and
  // stays the same for the memoized rows.
  const toggle = useCallback(
    (index: number) =>
      setSelectedIndices((chosen) =>
        chosen.includes(index) ? chosen.filter((other) => other !== index) : [...chosen, index],
      ),
    [],
  )
  // Selected contacts without a result still have to be saved, also after an error.
  const remainingBatches = getRemainingImportBatches(selectedIndices, results)
  // Also true if nothing is selected, which disables the save button.
  const isDone = remainingBatches.length === 0
  // With 12 contacts selected, the batches have 5, 5 and 2 indices. If the second request fails,
  // the loop ends, the first 5 results are kept, and the next click sends batches of 5 and 2.
  const saveSelectedContacts = () =>
    runStep(async () => {
      // The list has to be reloaded after an error or an early return too, because earlier batches
      // may already have been saved.
      try {
        for (const indices of remainingBatches) {
          // Checked before each request. A batch that was already sent is not cancelled when the
          // dialog closes.
          if (!isMounted()) return
          const response = await contactExchangeRequest(
            'import-save',
            { token, indices },
            readSavedImport,
          )
          setResults((current) => ({ ...current, ...response.results }))
        }
      } finally {
        // Don't wait until the list of contacts has been reloaded, because this takes longer than
        // saving.
        void reloadContacts()
      }
    })

  const importResults = Object.values(results)
  const savedCount = importResults.filter((result) => result?.status === 'saved').length
  const selectedIndexSet = new Set(selectedIndices)
  return (
    <>
      <div className="qv-exchange-bar">
        <span role="status">
          {selectedIndices.length} selected · {rows.length} reviewed
        </span>
        <Button size="small" disabled={action.busy} onClick={onBack}>
          Choose another source
        </Button>
      </div>
      <p>
        Duplicates and incomplete rows are marked below. Nothing is subscribed to marketing email.
      </p>
      <div className="qv-exchange-people">
        {visibleRows.items.map((row) => (
          <PersonToImport
            key={row.index}
            row={row}
            isSelected={selectedIndexSet.has(row.index)}
            result={results[row.index]}
            disabled={action.busy}
            onToggle={toggle}
          />
        ))}
        <LoadMoreAtListEnd list={visibleRows} />
      </div>
      {importResults.length > 0 && (
        <p role="status">
          {savedCount} saved · {importResults.length - savedCount} skipped or need attention
        </p>
      )}
      <ErrorNotices actionRunner={action} />
      <DialogFooter>
        <Button
          tone="primary"
          busy={action.busy}
          disabled={isDone && !action.busy}
          onClick={() => void saveSelectedContacts()}
        >
          {action.busy ? 'Saving contacts…' : 'Save selected contacts'}
        </Button>
      </DialogFooter>
    </>
  )
}

/**
 * Returns a function that returns whether the dialog is still open, so that closing it stops the
 * import.
 */
function useMountedCheck() {
  const isMounted = useRef(true)
  useEffect(() => {
    // In development, Strict Mode runs the cleanup and then the effect again after mounting.
    // Without this assignment, the ref would stay false and no batch would be sent.
    isMounted.current = true
    return () => void (isMounted.current = false)
  }, [])
  // Reads the ref at the time of the call, so a save that started in an earlier render still
  // notices the unmount.
  return () => isMounted.current
}

interface PersonToImportProps {
  row: ImportRow
  isSelected: boolean
  result: ImportResult | undefined
  disabled: boolean
  onToggle: (index: number) => void
}

const PersonToImport = memo(function PersonToImport(props: PersonToImportProps) {
  const { row, isSelected, result, disabled, onToggle } = props
  const { first_name, last_name, email, company } = row.fields
  const name = [first_name, last_name].filter(Boolean).join(' ')
  // The service's message after saving takes precedence over the reason from the preview. An empty
  // message falls back to that reason, and then to "New contact".
  return (
    <label className="qv-exchange-person">
      <input
        type="checkbox"
        aria-label={name || 'Name missing'}
        checked={isSelected}
        disabled={disabled || row.status !== 'new' || result !== undefined}
        onChange={() => onToggle(row.index)}
      />
      <span>
        <b>{name || 'Name missing'}</b>
        <small>{email || company || 'No email'}</small>
        <small data-status={result?.status ?? row.status}>
          {result?.message || row.reason || 'New contact'}
        </small>
      </span>
    </label>
  )
})
