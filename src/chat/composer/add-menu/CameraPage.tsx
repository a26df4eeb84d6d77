/*
 * Renders a camera page whose photo and video entries each depend on an action from `useCaptures`.
 * The back entry switches to 'sources'.
 */
import { Camera } from 'lucide-react'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import { useCaptures } from './captures.ts'

export function CameraPage({ choose, onShow }: AddMenuPageProps) {
  // Either action may be missing, so each is tested before it is passed to `choose`.
  const { takePhoto, recordVideo } = useCaptures()
  return (
    <>
      <AddMenuItem icon="back" label="Attachment options" onClick={() => onShow('sources')} />
      <hr />
      {takePhoto && (
        <AddMenuItem icon={<Camera />} label="Take a Photo" onClick={choose(takePhoto)} />
      )}
      {recordVideo && (
        <AddMenuItem
          icon="video"
          label="Record a Video"
          hint="Attachment size limits apply"
          onClick={choose(recordVideo)}
        />
      )}
    </>
  )
}
