import type { PanelProps } from '../../kit/panels/index.ts'
import MyFiles from './MyFiles.tsx'
import type { MyFilesProps } from './props.ts'

type MyFilesPanelProps = PanelProps & Pick<MyFilesProps, 'onCopyToChat' | 'onOpenReview'>

/** The panel starts anew when the app knows of files that were added elsewhere. */
export default function MyFilesPanel({ reloadKey, ...props }: MyFilesPanelProps) {
  return <MyFiles key={reloadKey} {...props} />
}
