import { getTitle, type ViewedFile } from '../viewedFile.ts'
import { Problem } from './Problem.tsx'

export const OtherView = ({ file }: { file: ViewedFile }) => (
  <Problem
    file={file}
    problem={`Preview isn't available for this file type (${file.mime || 'unknown'}).`}
    download={`Download ${getTitle(file)}`}
  />
)
