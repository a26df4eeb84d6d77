import type { ReactNode } from 'react'
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, HintText, ServiceDownload } from '../../../kit/ui/index.ts'
import type { ExportedFile } from '../expenses.ts'

interface ExportButtonsProps<Exported extends ExportedFile> {
  choices: readonly { label: string; createFile: () => Promise<Exported>; disabled?: boolean }[]
  /** Text that is displayed while a file is being created. */
  status?: string
  /**
   * Returns the text after the number in the download link, for example "entries" in "Download CSV
   * · 12 entries".
   */
  getTextAfterCount?: (file: Exported) => string
  /** Additional information about the exported file, displayed below its download link. */
  renderNote?: (file: Exported) => ReactNode
}

/**
 * Buttons that each create a file, and a link to download it. Pass a `key` that identifies the
 * exported data, so that the link disappears when the data changes.
 */
export function ExportButtons<Exported extends ExportedFile>(props: ExportButtonsProps<Exported>) {
  const { choices, status = 'Preparing your export…', getTextAfterCount, renderNote } = props
  const [exportedFile, setExportedFile] = useState<Exported | null>(null)
  const action = useActionRunner()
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
      <ErrorNotices actionRunner={action} />
      <div role="status">
        {action.busy && status}
        {exportedFile && (
          <>
            <ServiceDownload size="small" tone="primary" href={exportedFile.download_url}>
              Download {(exportedFile.format || 'csv').toUpperCase()} · {exportedFile.entries}{' '}
              {getTextAfterCount?.(exportedFile) ?? 'expenses'}
            </ServiceDownload>
            {renderNote && <HintText>{renderNote(exportedFile)}</HintText>}
          </>
        )}
      </div>
    </div>
  )
}
