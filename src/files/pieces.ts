import { lazyDialog } from '../kit/ui/lazyDialog.tsx'
import { lazyPart } from '../kit/ui/lazyPart.tsx'
import { lazyPiece } from '../kit/ui/lazyPiece.tsx'

const nothing = () => null

/** The stored files in the form that their place needs; its properties say which. */
export const MyFiles = lazyPart(() => import('./library/MyFiles.tsx'))

/** Refers to a stored file in a message, for as long as it is mounted. */
export const FilesAttachDialog = lazyDialog(() => import('./picker/FilesAttachDialog.tsx'))

/** Stores files of the device in My Files for any tool, within its own limits. */
export const FileUploadButton = lazyPiece(() => import('./upload/FileUploadButton.tsx'), nothing)

/** Takes an image from My Files where one of the device could be uploaded: `<FilesImagePicker onSelected={…} />`. */
export const FilesImagePicker = lazyPiece(() => import('./picker/FilesImagePicker.tsx'), nothing)

/** Chooses a stored file for any tool: `<FileLibraryPicker isOpen={…} onSelect={…} onClose={…} />`. */
export const FileLibraryPicker = lazyDialog(() => import('./picker/FileLibraryPicker.tsx'))
