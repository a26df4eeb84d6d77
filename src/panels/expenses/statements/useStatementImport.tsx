import { useState } from 'react'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { ErrorNotices, Notice } from '../../../kit/ui/index.ts'
import { formatUsd } from '../expenses.ts'
import { importStatement, type StatementImport } from './importStatement.ts'

/**
 * Imports bank statements. An import continues when the user switches to another view of the panel.
 * That view then has to render `messages`, which contain the result or error.
 */
export function useStatementImport(onImported: () => Promise<void>) {
  const [result, setResult] = useState<StatementImport | null>(null)
  /** Names of files that weren't imported, because only one statement can be imported at a time. */
  const [skippedFiles, setSkippedFiles] = useState<readonly string[]>([])
  const action = useActionRunner()
  const busy = action.busy
  // If an import fails after the user has closed the panel, this reopens it to show the error. There
  // is no draft (null), because closing the panel doesn't discard a running import.
  const backgroundWork = useUnsavedWorkTracker(null, {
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
        setResult(await backgroundWork.trackSave(() => importStatement(statement)))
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

const ImportResult = ({
  result,
  onDismiss,
}: {
  result: StatementImport
  onDismiss: () => void
}) => (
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
