export { cleanFileTitle, fileDisplayTitle, fileMimeIcon, formatRelativeDay } from './fileLabels.ts'
export type { FileRecord } from './fileRecord.ts'
export { offerDriveAccess } from './drive/offerDriveAccess.ts'
export {
  FileLibraryPicker,
  FilesAttachDialog,
  FilesImagePicker,
  FileUploadButton,
  MyFiles,
} from './pieces.ts'
export {
  FilePreview,
  FilePreviewPanel,
  FileViewer,
  InteractivePreview,
  StillPage,
} from './preview/pieces.ts'
export {
  getUploadPolicy,
  storesFilesFirst,
  uploadAcceptAttribute,
  uploadPolicySummary,
  type UploadPolicy,
  type UploadSurface,
} from './upload/uploadPolicy.ts'
export { uploadChatFiles, type UploadedFile } from './upload/uploadChatFiles.ts'
export { uploadToFiles } from './upload/uploadToFiles.ts'
export { useUploadPolicy } from './upload/useUploadPolicy.ts'
export { validateUploadFiles } from './upload/validateUploadFiles.ts'
export { waitForFileProcessing } from './upload/waitForFileProcessing.ts'
