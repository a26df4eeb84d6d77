import { useState, type DragEvent, type ReactNode } from 'react'
import { HelpPopover, HintText, SelectFilesButton, useIsPhone } from '../../../kit/ui/index.ts'

interface StatementDropAreaProps {
  busy: boolean
  onFiles: (files: readonly File[]) => void
  /** Result or error of the last statement import. */
  children: ReactNode
}

/** Imports a bank or card statement as soon as the user chooses or drops a file. */
export function StatementDropArea({ busy, onFiles, children }: StatementDropAreaProps) {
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
        onFiles={onFiles}
        onDragEnter={handleDragOver}
        onDragOver={handleDragOver}
        onDragLeave={() => setDraggedOver(false)}
        onDrop={(event) => {
          event.preventDefault()
          setDraggedOver(false)
          onFiles([...event.dataTransfer.files])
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
