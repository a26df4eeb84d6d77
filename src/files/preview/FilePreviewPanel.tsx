import { useRef } from 'react'
import type { PanelProps } from '../../kit/panels/index.ts'
import { useIsPhone, useEscapeHandler } from '../../kit/ui/index.ts'
import FileViewer from './FileViewer.tsx'
import { FilePreviewHeader } from './FilePreviewHeader.tsx'
import { getFileTitle, type ViewedFile } from './viewedFile.ts'
import './file-preview.css'

interface FilePreviewPanelProps extends PanelProps {
  file: ViewedFile | null
}

/** Preview of a stored file that fills its container. */
export default function FilePreviewPanel({ file, isOpen, ...header }: FilePreviewPanelProps) {
  const frame = useRef<HTMLDivElement>(null)
  useEscapeHandler(isOpen, header.onClose, frame)
  const isPhone = useIsPhone()
  if (!file) return null
  const { onClose, backLabel, onBack } = header
  return (
    <div
      ref={frame}
      role="dialog"
      className="qv-file-preview"
      aria-label={`Preview: ${getFileTitle(file)}`}
      data-qv-pf-phone={isPhone || undefined}
    >
      <FilePreviewHeader file={file} onClose={onClose} backLabel={backLabel} onBack={onBack} />
      <FileViewer file={file} />
    </div>
  )
}
