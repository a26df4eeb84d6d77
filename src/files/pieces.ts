import { lazyDialog } from '../kit/ui/lazyDialog.tsx'
import { lazySection } from '../kit/ui/lazySection.tsx'
import { lazyComponent } from '../kit/ui/lazyComponent.tsx'

const renderNothing = () => null

/** Shows the user's stored files. The props determine the layout. */
export const MyFiles = lazySection(() => import('./library/MyFiles.tsx'))

/**
 * Dialog for selecting a stored file to attach to a chat message. It is open while it is mounted.
 */
export const FilesAttachDialog = lazyDialog(() => import('./picker/FilesAttachDialog.tsx'))

/**
 * Button that uploads files from the device to My Files. Each tool that uses it can set its own
 * limits, such as the allowed file types.
 */
export const FileUploadButton = lazyComponent(
  () => import('./upload/FileUploadButton.tsx'),
  renderNothing,
)

/**
 * Button that lets the user select an image from My Files instead of uploading one:
 * `<FilesImagePicker onSelected={…} />`.
 */
export const FilesImagePicker = lazyComponent(
  () => import('./picker/FilesImagePicker.tsx'),
  renderNothing,
)

/**
 * Lets the user select a stored file for any tool:
 * `<FileLibraryPicker isOpen={…} onSelect={…} onClose={…} />`.
 */
export const FileLibraryPicker = lazyDialog(() => import('./picker/FileLibraryPicker.tsx'))
