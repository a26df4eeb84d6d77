export { removeReferenceSyntaxFromTitle, fileDisplayTitle } from './fileLabels.ts'
export type { FileRecord } from './fileRecord.ts'
export { setUpDriveAccess } from './drive/setUpDriveAccess.ts'
export {
  FileLibraryPicker,
  FilesAttachDialog,
  FilesImagePicker,
  FileUploadButton,
  MyFiles,
} from './pieces.ts'
export { FilePreview, FilePreviewPanel, InteractivePreview, StaticPage } from './preview/pieces.ts'
export {
  getUploadPolicy,
  shouldUploadFilesBeforeRequest,
  uploadAcceptAttribute,
  uploadPolicySummary,
  type UploadPolicy,
  type UploadSurface,
} from './upload/uploadPolicy.ts'
export { uploadChatFiles } from './upload/uploadChatFiles.ts'
export { uploadToMyFiles } from './upload/uploadToMyFiles.ts'
export { useUploadPolicy } from './upload/useUploadPolicy.ts'
export { validateUploadFiles } from './upload/validateUploadFiles.ts'
