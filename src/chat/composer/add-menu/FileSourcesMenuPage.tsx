/*
 * Renders the page that offers the places a file can come from: stored files, the device, the
 * photo library or the camera. The native entries depend on the actions from `useCaptureActions`.
 * Stored files are chosen in a dialog that `ComposerAddMenu` owns, and its `onShowFiles` callback
 * closes the menu itself, so that entry isn't wrapped.
 */
import { Camera, Images, MonitorSmartphone } from 'lucide-react'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import { useCaptureActions } from './captures.ts'

export function FileSourcesMenuPage({
  createCloseMenuAndRunHandler,
  onShow,
  onPickFile,
  onShowFiles,
}: AddMenuPageProps) {
  // If photos and videos are both possible, one entry leads to the 'camera' page. If the policy
  // allows no video format, `recordVideo` is null and the photo entry opens the camera directly,
  // which saves a step.
  const { takePhoto, recordVideo, choosePhotos } = useCaptureActions()
  return (
    <>
      <AddMenuItem icon="back" label="Back" onClick={() => onShow('root')} />
      <hr />
      <AddMenuItem
        icon="folder"
        label="Quorvin Files"
        hint="Search your saved files"
        onClick={onShowFiles}
      />
      <AddMenuItem
        icon={<MonitorSmartphone />}
        label="Your device"
        hint="Files or photos"
        onClick={createCloseMenuAndRunHandler(onPickFile)}
      />
      {choosePhotos && (
        <AddMenuItem
          icon={<Images />}
          label="Photo Library"
          onClick={createCloseMenuAndRunHandler(choosePhotos)}
        />
      )}
      {takePhoto && recordVideo && (
        <AddMenuItem
          icon={<Camera />}
          label="Take a Photo or Video"
          hasSubmenu
          onClick={() => onShow('camera')}
        />
      )}
      {takePhoto && !recordVideo && (
        <AddMenuItem
          icon={<Camera />}
          label="Take a Photo"
          onClick={createCloseMenuAndRunHandler(takePhoto)}
        />
      )}
    </>
  )
}
