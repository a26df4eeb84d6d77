import { IconButton, ServiceDownload, ToolPanelHeader } from '../../kit/ui/index.ts'
import { isHtmlFile } from '../../lib/fileKind.ts'
import { formatBytes } from '../../lib/text.ts'
import { getFileKindName } from '../fileLabels.ts'
import { getFileDownloadUrl, getFileTitle, type ViewedFile } from './viewedFile.ts'

export interface PreviewHeaderProps {
  file: ViewedFile
  onClose: () => void
  backLabel?: string | undefined
  onBack?: (() => void) | undefined
}

export function FilePreviewHeader({
  file,
  onClose,
  backLabel = 'Back',
  onBack,
}: PreviewHeaderProps) {
  const title = getFileTitle(file)
  return (
    <ToolPanelHeader
      title={<span title={title}>{title}</span>}
      note={`${getFileKindName(file)} · ${formatBytes(file.size)}`}
      actions={
        <>
          {onBack && <IconButton icon="back" label={backLabel} onClick={onBack} />}
          {!isHtmlFile(file.mime, file.name) && (
            <ServiceDownload
              href={getFileDownloadUrl(file)}
              className="qv-icon-action"
              tone="quiet"
              aria-label="Download"
              title="Download"
            />
          )}
        </>
      }
      onClose={onClose}
      closeLabel="Close preview"
      closeTitle="Close (Esc)"
    />
  )
}
