import type { ReactNode } from 'react'
import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, Hint, ServiceDownload } from '../../../kit/ui/index.ts'
import type { ExportedFile } from '../expenses.ts'

interface ExportsProps<Made extends ExportedFile> {
  choices: readonly { label: string; createFile: () => Promise<Made>; disabled?: boolean }[]
  /** Shown while a file is being made. */
  status?: string
  /** Ends the link text: "Download CSV · 12 entries". */
  getLinkText?: (made: Made) => string
  /** Additional information about the file, displayed below the link. */
  renderNote?: (made: Made) => ReactNode
}

/**
 * Buttons that export a file, and the link to download it. Set `key` to what is exported, so that a link to an
 * outdated file disappears.
 */
export function Exports<Made extends ExportedFile>(props: ExportsProps<Made>) {
  const { choices, status = 'Preparing your export…', getLinkText, renderNote } = props
  const [exportedFile, setExportedFile] = useState<Made | null>(null)
  const action = useAction()
  return (
    <div className="qv-expense-exports">
      <div>
        {choices.map(({ label, createFile, disabled = false }) => (
          <Button
            key={label}
            size="small"
            busy={action.isBusy(label)}
            disabled={disabled || action.busy}
            onClick={() => {
              setExportedFile(null)
              void action.run(label, async () => setExportedFile(await createFile()))
            }}
          >
            {label}
          </Button>
        ))}
      </div>
      <ErrorNotices action={action} />
      <div role="status">
        {action.busy && status}
        {exportedFile && (
          <>
            <ServiceDownload size="small" tone="primary" href={exportedFile.download_url}>
              Download {(exportedFile.format || 'csv').toUpperCase()} · {exportedFile.entries}{' '}
              {getLinkText?.(exportedFile) ?? 'expenses'}
            </ServiceDownload>
            {renderNote && <Hint>{renderNote(exportedFile)}</Hint>}
          </>
        )}
      </div>
    </div>
  )
}
