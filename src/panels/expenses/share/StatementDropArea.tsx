import { useState, type DragEvent, type ReactNode } from 'react'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import {
  ErrorNotices,
  SelectFilesButton,
  HelpPopover,
  HintText,
  Notice,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatUsd, importStatement, type StatementImport as Result } from '../expenses.ts'

/**
 * Imports bank statements. An import continues when the user switches to another view of the panel.
 * That view then has to render `messages`, which contain the result or error.
 */
export function useStatementImport(onImported: () => Promise<void>) {
  const [result, setResult] = useState<Result | null>(null)
  /** Names of files that weren't imported, because only one statement can be imported at a time. */
  const [skippedFiles, setSkippedFiles] = useState<readonly string[]>([])
  const action = useActionRunner()
  const busy = action.busy
  // If the import fails after the panel was closed, the panel reopens to show the error.
  const unsaved = useUnsavedWorkTracker(null, {
    isKeptBetweenViews: true,
    canLeaveWhileSaving: true,
  })
  return {
    busy,
    importFiles(files: readonly File[]) {
      if (busy) {
        const names = files.map(({ name }) => name)
        setSkippedFiles((current) => [...new Set([...current, ...names])])
        return
      }
      const [statement, ...otherFiles] = files
      setSkippedFiles([...new Set(otherFiles.map(({ name }) => name))])
      if (!statement) return
      void action.run('import', async () => {
        setResult(null)
        setResult(await unsaved.trackSave(() => importStatement(statement)))
        // Don't await the reload of the entries. The import has ended, so the button must no longer
        // be busy.
        void onImported()
      })
    },
    clearMessages() {
      action.clearError()
      setResult(null)
      setSkippedFiles([])
    },
    messages: (
      <>
        <ErrorNotices actionRunner={action} />
        {result && <ImportResult result={result} onDismiss={() => setResult(null)} />}
        {skippedFiles.length > 0 && (
          <Notice tone="warning" onDismiss={() => setSkippedFiles([])}>
            {skippedFiles.join(', ')}{' '}
            {skippedFiles.length === 1
              ? 'wasn’t imported. Select it again when this import is done.'
              : 'weren’t imported. Select them again, one at a time, when this import is done.'}
          </Notice>
        )}
      </>
    ),
  }
}

export type StatementImporter = ReturnType<typeof useStatementImport>

interface StatementImportProps {
  busy: boolean
  onChoose: (files: readonly File[]) => void
  /** Result or error of the last statement import. */
  children: ReactNode
}

/** Imports a bank or card statement as soon as the user chooses or drops a file. */
export function StatementDropArea({ busy, onChoose, children }: StatementImportProps) {
  const [isDraggedOver, setDraggedOver] = useState(false)
  const isPhone = useIsPhone()
  const handleDragOver = (event: DragEvent) => {
    event.preventDefault()
    setDraggedOver(true)
  }
  return (
    <>
      <HelpPopover expandsInPlace title="About statement imports">
        <p>
          Choose a statement to import its entries immediately. Review new vendors and categories
          after the import. Quorvin discards the uploaded file after processing.
        </p>
      </HelpPopover>
      <SelectFilesButton
        className="qv-expense-drop"
        tone="secondary"
        accept=".csv,.pdf,.ofx,.qfx"
        busy={busy}
        data-awaited={isDraggedOver || undefined}
        onFiles={onChoose}
        onDragEnter={handleDragOver}
        onDragOver={handleDragOver}
        onDragLeave={() => setDraggedOver(false)}
        onDrop={(event) => {
          event.preventDefault()
          setDraggedOver(false)
          onChoose([...event.dataTransfer.files])
        }}
      >
        {busy ? (
          'Reading statement…'
        ) : (
          <span>
            {isPhone ? 'Choose a statement' : 'Drop a statement here, or click to browse'}
            <small>CSV, PDF, OFX, QFX</small>
          </span>
        )}
      </SelectFilesButton>
      {children}
      <HintText>
        <strong>Tip:</strong> Choose a CSV with debit and credit columns or a transaction type. For
        a single amount column without a type, use positive amounts for expenses and negative
        amounts for credits. PDF statements need readable text.
      </HintText>
    </>
  )
}

const ImportResult = ({ result, onDismiss }: { result: Result; onDismiss: () => void }) => (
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
