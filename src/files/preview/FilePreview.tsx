import { DialogShell, useIsPhone } from '../../kit/ui/index.ts'
import { classifyFileKind } from '../../lib/fileKind.ts'
import FileViewer from './FileViewer.tsx'
import { FilePreviewHeader, type PreviewHeaderProps } from './FilePreviewHeader.tsx'
import { FilePreviewSidePanel } from './FilePreviewSidePanel.tsx'
import { getFileTitle } from './viewedFile.ts'

/** Kinds of files that open at the side, for reading. All others open in the middle of the page. */
const SIDE_PANEL_KINDS = new Set(['pdf', 'text', 'html', 'office'])

/** Preview of a stored file, on top of the list that contains it. */
export default function FilePreview(props: PreviewHeaderProps) {
  const { file, onClose } = props
  const frameProps = {
    'aria-label': `Preview: ${getFileTitle(file)}`,
    'data-qv-pf-phone': useIsPhone() || undefined,
    onClose,
  }
  const filePreviewContent = (
    <>
      <FilePreviewHeader {...props} />
      <FileViewer file={file} />
    </>
  )
  const kind = classifyFileKind(file.mime, file.name)
  if (SIDE_PANEL_KINDS.has(kind))
    return (
      <FilePreviewSidePanel key={kind} {...frameProps} isHtml={kind === 'html'}>
        {filePreviewContent}
      </FilePreviewSidePanel>
    )
  return (
    <DialogShell {...frameProps} className="qv-file-dialog">
      {filePreviewContent}
    </DialogShell>
  )
}
