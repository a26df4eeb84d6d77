import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useAction } from '../../../kit/data/index.ts'
import { Failures, FileButton, Hint, Notice, PhoneHelp, useIsPhone } from '../../../kit/ui/index.ts'
import { formatUsd, importStatement, type StatementImport as Result } from '../expenses.ts'

/** Records what stands in a bank or card statement, as soon as one is chosen. */
export function StatementImport({ onImported }: { onImported: () => Promise<void> }) {
  const [result, setResult] = useState<Result | null>(null)
  const [isAwaited, setAwaited] = useState(false)
  const action = useAction()
  const phone = useIsPhone()
  usePanelAdapter({ dirty: action.busy })
  const send = (statement?: File) => {
    if (!statement || action.busy) return
    setResult(null)
    void action.run('import', async () => {
      setResult(await importStatement(statement))
      await onImported()
    })
  }
  return (
    <>
      <PhoneHelp title="About statement imports">
        <p>
          Choose a statement to import its entries immediately. Review new vendors and categories
          after the import. Quorvin discards the uploaded file after processing.
        </p>
      </PhoneHelp>
      <FileButton
        className="qv-expense-drop"
        tone="secondary"
        accept=".csv,.pdf,.ofx,.qfx"
        busy={action.busy}
        data-awaited={isAwaited || undefined}
        onFiles={([statement]) => send(statement)}
        onDragOver={(event) => {
          event.preventDefault()
          setAwaited(true)
        }}
        onDragLeave={() => setAwaited(false)}
        onDrop={(event) => {
          event.preventDefault()
          setAwaited(false)
          send(event.dataTransfer.files[0])
        }}
      >
        {action.busy ? (
          'Reading statement…'
        ) : (
          <span>
            {phone ? 'Choose a statement' : 'Drop a statement here, or click to browse'}
            <small>CSV, PDF, OFX, QFX</small>
          </span>
        )}
      </FileButton>
      <Failures action={action} />
      {result && (
        <Notice tone="success">
          <strong>
            {result.already_imported ? 'Statement already imported' : 'Import Complete'}
          </strong>
          <p>
            {result.imported} transactions imported ({formatUsd(result.total)} total)
            {result.skipped > 0 && ` · ${result.skipped} skipped`}
          </p>
          <p>
            {result.already_imported
              ? 'This exact file was already imported for your account. No new entries were added.'
              : 'Review new vendors and categories on the dashboard.'}
          </p>
        </Notice>
      )}
      <Hint>
        <strong>Tip:</strong> Choose a CSV with debit and credit columns or a transaction type. For
        a single amount column without a type, use positive amounts for expenses and negative
        amounts for credits. PDF statements need readable text.
      </Hint>
    </>
  )
}
