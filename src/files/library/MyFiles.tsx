import { FileChooser } from './FileChooser.tsx'
import { FilesPanel } from './FilesPanel.tsx'
import { SingleFileActions } from './SingleFileActions.tsx'
import { StoredImagesPanel } from './StoredImagesPanel.tsx'
import type { MyFilesProps } from './props.ts'
import '../rows/rows.css'
import './library.css'

/** Shows the user's stored files. The props determine which of the four layouts is used. */
export default function MyFiles(props: MyFilesProps) {
  const { actionOnlyFileId: fileId } = props
  if (fileId) return <SingleFileActions key={fileId} {...props} fileId={fileId} />
  if (props.onSelectFile) return <FileChooser {...props} onSelectFile={props.onSelectFile} />
  if (props.mediaOnly) return <StoredImagesPanel {...props} />
  return <FilesPanel {...props} />
}
