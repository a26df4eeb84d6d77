/*
 * Picks a component by the kind of a stored file and renders it in a container that carries the
 * kind as a data attribute. The table must have an entry for each kind, and its components all
 * take the file as their prop. The key is the file ID, so another file mounts a new viewer and no
 * state carries over.
 */
import type { ComponentType } from 'react'
import { lazySection, VideoPreview } from '../../kit/ui/index.ts'
import { classifyFileKind, type FileKind } from '../../lib/fileKind.ts'
import { getFileTitle, type ViewedFile } from './viewedFile.ts'
import { AudioFilePreview } from './viewers/AudioFilePreview.tsx'
import { ImageFilePreview } from './viewers/ImageFilePreview.tsx'
import { DocumentTextPreview } from './viewers/DocumentTextPreview.tsx'
import { OtherView } from './viewers/OtherView.tsx'
import { PdfFilePreview } from './viewers/PdfFilePreview.tsx'
import { TextFilePreview } from './viewers/TextFilePreview.tsx'
import './file-viewer.css'

interface ViewerProps {
  file: ViewedFile
}

const VIEWERS: Record<FileKind, ComponentType<ViewerProps>> = {
  html: lazySection(() => import('./viewers/HtmlView.tsx')),
  image: ImageFilePreview,
  video: ({ file }) => (
    <VideoPreview fileId={file.id} size={file.size} label={getFileTitle(file)} />
  ),
  pdf: PdfFilePreview,
  office: DocumentTextPreview,
  text: TextFilePreview,
  other: OtherView,
}

/** Shows the content of a stored file, such as a PDF or a video. Fills its container. */
export default function FileViewer({ file }: ViewerProps) {
  const kind = classifyFileKind(file.mime, file.name)
  // Audio has no kind of its own, so a file of kind `other` with the type `audio/mpeg` gets the
  // audio player, while `data-kind` stays `other`.
  const View = kind === 'other' && file.mime.startsWith('audio/') ? AudioFilePreview : VIEWERS[kind]
  return (
    <div className="qv-file-viewer" data-kind={kind}>
      <View key={file.id} file={file} />
    </div>
  )
}
