/*
 * Renders the menu page for taking a photo or recording a video. Each entry appears only if
 * `useCaptureActions` supplies its action, and the back entry returns to the 'sources' page.
 */
import { Camera } from 'lucide-react'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import { useCaptureActions } from './captures.ts'

export function CameraMenuPage({ createCloseMenuAndRunHandler, onShow }: AddMenuPageProps) {
  // `recordVideo` needs a device that can record and a policy that allows a video extension. If
  // the policy lists only 'pdf' and 'png', it is null even on a phone with a camera.
  const { takePhoto, recordVideo } = useCaptureActions()
  return (
    <>
      <AddMenuItem icon="back" label="Attachment options" onClick={() => onShow('sources')} />
      <hr />
      {takePhoto && (
        <AddMenuItem
          icon={<Camera />}
          label="Take a Photo"
          onClick={createCloseMenuAndRunHandler(takePhoto)}
        />
      )}
      {recordVideo && (
        <AddMenuItem
          icon="video"
          label="Record a Video"
          hint="Attachment size limits apply"
          onClick={createCloseMenuAndRunHandler(recordVideo)}
        />
      )}
    </>
  )
}
