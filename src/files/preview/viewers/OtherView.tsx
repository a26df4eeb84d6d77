import { getFileTitle, type ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'

export const OtherView = ({ file }: { file: ViewedFile }) => (
  <PreviewProblem
    file={file}
    problem={`Preview isn't available for this file type (${file.mime || 'unknown'}).`}
    download={`Download ${getFileTitle(file)}`}
  />
)
