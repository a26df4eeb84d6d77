import type { ComponentType } from 'react'
import { lazySection, VideoPreview } from '../../kit/ui/index.ts'
import { classifyFileKind, type FileKind } from '../../lib/fileKind.ts'
import { getFileTitle, type ViewedFile } from './viewedFile.ts'
import { AudioView } from './viewers/AudioView.tsx'
import { ImageView } from './viewers/ImageView.tsx'
import { OfficeView } from './viewers/OfficeView.tsx'
import { OtherView } from './viewers/OtherView.tsx'
import { PdfView } from './viewers/PdfView.tsx'
import { TextView } from './viewers/TextView.tsx'
import './file-viewer.css'

interface ViewerProps {
  file: ViewedFile
}

const VIEWERS: Record<FileKind, ComponentType<ViewerProps>> = {
  html: lazySection(() => import('./viewers/HtmlView.tsx')),
  image: ImageView,
  video: ({ file }) => (
    <VideoPreview fileId={file.id} size={file.size} label={getFileTitle(file)} />
  ),
  pdf: PdfView,
  office: OfficeView,
  text: TextView,
  other: OtherView,
}

/** Shows the content of a stored file, such as a PDF or a video. Fills its container. */
export default function FileViewer({ file }: ViewerProps) {
  const kind = classifyFileKind(file.mime, file.name)
  const View = kind === 'other' && file.mime.startsWith('audio/') ? AudioView : VIEWERS[kind]
  return (
    <div className="qv-file-viewer" data-kind={kind}>
      <View key={file.id} file={file} />
    </div>
  )
}
