import { Button, Row } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import type { FileRecord } from '../fileRecord.ts'
import { FileThumbnail } from '../rows/FileThumbnail.tsx'

interface PickerRowProps {
  file: FileRecord
  /** Text of the button that selects the file. */
  selectLabel: string
  disabled: boolean
  onSelect: (file: FileRecord) => void
  onPreview: (file: FileRecord) => void
}

export function FilePickerRow({
  file,
  selectLabel,
  disabled,
  onSelect,
  onPreview,
}: PickerRowProps) {
  const { title, name, mime, size } = file
  return (
    <Row
      className="qv-file"
      startContent={<FileThumbnail file={file} />}
      title={title || name}
      note={
        <>
          {title && <span>{name}</span>}
          <span>
            {formatBytes(size)} · {mime}
          </span>
        </>
      }
    >
      <span className="qv-file-choose">
        <Button
          size="small"
          tone="quiet"
          aria-label={`Preview ${title || name}`}
          onClick={() => onPreview(file)}
        >
          Preview
        </Button>
        <Button
          size="small"
          aria-label={`${selectLabel}: ${title || name}`}
          disabled={disabled}
          onClick={() => onSelect(file)}
        >
          {selectLabel}
        </Button>
      </span>
    </Row>
  )
}
