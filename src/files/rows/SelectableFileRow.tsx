import { Button, Row } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import { fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import { fileNameExtension } from '../upload/extensions.ts'
import { FileThumbnail } from './FileThumbnail.tsx'

const UNAVAILABLE = /^(quarantined|rejected|infected|deleted)$/i

interface FileChoiceProps {
  file: FileRecord
  onSelect: (file: FileRecord) => void
  onPreview: (file: FileRecord) => void
}

/** A file in a list from which the user chooses one. */
export function SelectableFileRow({ file, onSelect, onPreview }: FileChoiceProps) {
  const title = fileDisplayTitle(file)
  const isUnavailable = UNAVAILABLE.test(file.status)
  const extension = fileNameExtension(file.name) || file.name
  return (
    <Row
      className="qv-file"
      startContent={<FileThumbnail file={file} onPreview={onPreview} />}
      title={<span title={title}>{title}</span>}
      note={
        <>
          {file.title && <span>{file.name}</span>}
          <span>
            {extension.toUpperCase()} · {formatBytes(file.size)}
          </span>
          {isUnavailable && <span className="qv-file-warning">This file is unavailable.</span>}
        </>
      }
    >
      <span className="qv-file-choose">
        <Button
          size="small"
          aria-label={`Attach ${title}`}
          disabled={isUnavailable}
          onClick={() => onSelect(file)}
        >
          Attach
        </Button>
      </span>
    </Row>
  )
}
