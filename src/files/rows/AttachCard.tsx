import { Button, Card } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import { fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import { fileNameExtension } from '../upload/extensions.ts'
import { FileThumbnail } from './FileThumbnail.tsx'

const UNAVAILABLE = /^(quarantined|rejected|infected|deleted)$/i

interface AttachCardProps {
  file: FileRecord
  onSelect: (file: FileRecord) => void
  onPreview: (file: FileRecord) => void
}

/** A file among those of which the user chooses one. */
export function AttachCard({ file, onSelect, onPreview }: AttachCardProps) {
  const title = fileDisplayTitle(file)
  const isUnavailable = UNAVAILABLE.test(file.status ?? '')
  const extension = fileNameExtension(file.name) || file.name
  return (
    <Card
      className="qv-file-choice"
      picture={<FileThumbnail file={file} onPreview={onPreview} />}
      title={<span title={title}>{title}</span>}
      note={
        <>
          {file.title && <span className="qv-file-name">{file.name}</span>}
          {extension.toUpperCase()} · {formatBytes(file.size)}
        </>
      }
      actions={
        <Button
          size="small"
          aria-label={`Attach ${title}`}
          disabled={isUnavailable}
          onClick={() => onSelect(file)}
        >
          Attach
        </Button>
      }
    >
      {isUnavailable && <p className="qv-file-warning">This file is unavailable.</p>}
    </Card>
  )
}
