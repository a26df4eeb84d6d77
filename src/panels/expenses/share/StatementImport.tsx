import { useState, type DragEvent, type ReactNode } from 'react'
import { useAction, useUnsaved } from '../../../kit/data/index.ts'
import {
  Failures,
  FileButton,
  HelpPopover,
  Hint,
  Notice,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatUsd, importStatement, type StatementImport as Result } from '../expenses.ts'

/** An import goes on while the user looks elsewhere: `news` tells there what has become of it. */
export function useStatementImport(onImported: () => Promise<void>) {
  const [result, setResult] = useState<Result | null>(null)
  /** One is read at a time: the others are named, to be chosen again. */
  const [missed, setMissed] = useState<readonly string[]>([])
  const action = useAction()
  const busy = action.busy
  // Closed meanwhile, the panel comes back to say that it has failed.
  const sent = useUnsaved(null, undefined, { outlivesViews: true, savesInBackground: true })
  return {
    busy,
    send(files: readonly File[]) {
      const statement = busy ? undefined : files[0]
      const names = files.filter((file) => file !== statement).map(({ name }) => name)
      setMissed((known) => [...new Set([...(busy ? known : []), ...names])])
      if (!statement) return
      void action.run('import', async () => {
        setResult(null)
        setResult(await sent.save(() => importStatement(statement)))
        // Nothing is being read any more while the list loads again.
        void onImported()
      })
    },
    forget() {
      action.clearError()
      setResult(null)
      setMissed([])
    },
    news: (
      <>
        <Failures action={action} />
        {result && <Imported result={result} onDismiss={() => setResult(null)} />}
        {missed.length > 0 && (
          <Notice tone="warning" onDismiss={() => setMissed([])}>
            {missed.join(', ')}{' '}
            {missed.length === 1
              ? 'wasn’t imported. Choose it again when this one is done.'
              : 'weren’t imported. Choose them again, one at a time, when this one is done.'}
          </Notice>
        )}
      </>
    ),
  }
}

interface StatementImportProps {
  busy: boolean
  onChoose: (files: readonly File[]) => void
  /** What has become of the last one. */
  children: ReactNode
}

/** Records what stands in a bank or card statement, as soon as one is chosen. */
export function StatementImport({ busy, onChoose, children }: StatementImportProps) {
  const [isAwaited, setAwaited] = useState(false)
  const phone = useIsPhone()
  const awaitStatement = (event: DragEvent) => {
    event.preventDefault()
    setAwaited(true)
  }
  return (
    <>
      <HelpPopover folds title="About statement imports">
        <p>
          Choose a statement to import its entries immediately. Review new vendors and categories
          after the import. Quorvin discards the uploaded file after processing.
        </p>
      </HelpPopover>
      <FileButton
        className="qv-expense-drop"
        tone="secondary"
        accept=".csv,.pdf,.ofx,.qfx"
        busy={busy}
        data-awaited={isAwaited || undefined}
        onFiles={onChoose}
        onDragEnter={awaitStatement}
        onDragOver={awaitStatement}
        onDragLeave={() => setAwaited(false)}
        onDrop={(event) => {
          event.preventDefault()
          setAwaited(false)
          onChoose([...event.dataTransfer.files])
        }}
      >
        {busy ? (
          'Reading statement…'
        ) : (
          <span>
            {phone ? 'Choose a statement' : 'Drop a statement here, or click to browse'}
            <small>CSV, PDF, OFX, QFX</small>
          </span>
        )}
      </FileButton>
      {children}
      <Hint>
        <strong>Tip:</strong> Choose a CSV with debit and credit columns or a transaction type. For
        a single amount column without a type, use positive amounts for expenses and negative
        amounts for credits. PDF statements need readable text.
      </Hint>
    </>
  )
}

const Imported = ({ result, onDismiss }: { result: Result; onDismiss: () => void }) => (
  <Notice tone="success" onDismiss={onDismiss}>
    <strong>{result.already_imported ? 'Statement already imported' : 'Import Complete'}</strong>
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
)
