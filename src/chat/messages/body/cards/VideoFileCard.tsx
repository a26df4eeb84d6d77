/*
 * Displays the preview of a video with a caption whose link calls `onOpenFiles`.
 */
import type { MouseEvent } from 'react'
import { VideoPreview } from '../../../../kit/ui/index.ts'

interface VideoFileCardProps {
  fileId: number
  onOpenFiles: () => void
}

/** A video created by the assistant. */
export function VideoFileCard({ fileId, onOpenFiles }: VideoFileCardProps) {
  const openFiles = (event: MouseEvent) => {
    // Without this, the browser would follow the link and leave the current page. The `href` still
    // serves where no click handler runs, such as in the browser's context menu.
    event.preventDefault()
    onOpenFiles()
  }
  return (
    <figure className="qv-video-card">
      <VideoPreview fileId={fileId} label="Video" />
      <figcaption>
        <b>Video saved</b>
        <span>Available in this conversation and My Files</span>
        <a href="/v2/chat?openMyFiles=1" onClick={openFiles}>
          View in My Files
        </a>
      </figcaption>
    </figure>
  )
}
