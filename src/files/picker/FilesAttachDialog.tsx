import { DialogShell } from '../../kit/ui/index.ts'
import MyFiles from '../library/MyFiles.tsx'
import './picker.css'

interface FilesAttachDialogProps {
  onClose: () => void
  onAttach: (fileId: number, title: string) => void
}

/** Dialog for selecting a stored file to attach to a chat message. */
export default function FilesAttachDialog({ onClose, onAttach }: FilesAttachDialogProps) {
  return (
    <DialogShell
      className="qv-files-attach-dialog qv-shape-container"
      aria-label="Attach from Quorvin Files"
      onClose={onClose}
    >
      <MyFiles
        isOpen
        inPanel
        onClose={onClose}
        onSelectFile={({ id, title, name }) => onAttach(id, title || name)}
      />
    </DialogShell>
  )
}
