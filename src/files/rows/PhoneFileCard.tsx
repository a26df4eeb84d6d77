import { Ellipsis } from 'lucide-react'
import { useRef, useState } from 'react'
import { IconButton, ModalDialog, Row, Section, SelectBox } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import { fileDisplayTitle, formatRelativeDay } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { Library } from '../library/useFileLibrary.ts'
import { fileNameExtension } from '../upload/extensions.ts'
import { getFileActions } from './getFileActions.tsx'
import { FileActionList } from './FileActions.tsx'
import { DocumentProcessingLabel } from './DocumentProcessingLabel.tsx'
import {
  FileDetailsWithEditableDescription,
  EditableFileTitle,
  useRerenderOnDateLabelChange,
} from './FileInfo.tsx'
import type { FileRowProps } from './FileRow.tsx'
import { FileThumbnail } from './FileThumbnail.tsx'
import { RelatedFiles } from './RelatedFiles.tsx'

/** Row for a stored file on phones. Its actions are in a separate dialog. */
export function PhoneFileCard({ file, library, isGrouped }: FileRowProps) {
  const { operations, selection } = library
  const [isOpen, setOpen] = useState(false)
  useRerenderOnDateLabelChange(file)
  const name = fileDisplayTitle(file)
  const statusText = getFileStatusText(file)
  return (
    <Row
      className="qv-file qv-file-card"
      data-grouped={isGrouped || undefined}
      selected={file.id === library.list.query.focusFileId}
      startContent={
        <>
          {library.isSelecting && (
            <SelectBox selection={selection} id={file.id} label={`Select ${name}`} />
          )}
          <FileThumbnail file={file} />
        </>
      }
      title={name}
      note={
        <>
          <span>{getFileSubtitle(file, library.view)}</span>
          {/* Don't give the text the role `status`: it would then be missing from the accessible
              name of the button around it. */}
          {statusText && <span className="qv-file-warning">{statusText}</span>}
        </>
      }
      onOpen={() => operations.preview(file)}
      actions={
        <IconButton
          icon={<Ellipsis />}
          label={`More actions for ${name}`}
          aria-haspopup="dialog"
          busy={operations.isBeingRemovedFromList(file)}
          hidesRow
          onClick={() => setOpen(true)}
        />
      }
    >
      {isOpen && (
        <FileDetailsAndActionsDialog file={file} library={library} onClose={() => setOpen(false)} />
      )}
    </Row>
  )
}

interface FileDetailsAndActionsDialogProps {
  file: FileRecord
  library: Library
  onClose: () => void
}

function FileDetailsAndActionsDialog({ file, library, onClose }: FileDetailsAndActionsDialogProps) {
  const { operations, list, myFilesProps } = library
  const details = useRef<HTMLDivElement>(null)
  return (
    <ModalDialog
      title={fileDisplayTitle(file)}
      className="qv-file-sheet"
      closeLabel="Close file actions"
      onClose={onClose}
    >
      <Section
        title="File details, rename & description"
        hidesTitleFromAssistant
        initiallyOpen={operations.edits.openEdits.some(({ fileId }) => fileId === file.id)}
        // Focus the text field now, because it can't have the focus while the section is collapsed.
        onOpen={() => details.current?.querySelector('input')?.focus()}
      >
        <div ref={details} className="qv-file-details">
          <EditableFileTitle file={file} operations={operations} />
          <FileDetailsWithEditableDescription file={file} operations={operations} />
          {file.document && <DocumentProcessingLabel document={file.document} />}
          {!myFilesProps.mediaOnly && <RelatedFiles file={file} list={list} />}
        </div>
      </Section>
      <FileActionList
        file={file}
        operations={operations}
        actions={getFileActions(file, operations, myFilesProps)}
        onChoose={({ opensEditor }) => {
          if (!opensEditor) onClose()
        }}
      />
    </ModalDialog>
  )
}

function getFileSubtitle({ name, size, created_at }: FileRecord, view: Library['view']): string {
  if (view === 'list') return `${formatBytes(size)} · ${formatRelativeDay(created_at)}`
  return (fileNameExtension(name) || name || 'File').toUpperCase()
}

function getFileStatusText({ document, review_status, review_risk }: FileRecord): string | null {
  if (document?.failed) return 'Processing failed'
  if (document?.pending) return 'Processing…'
  if (review_status === 'failed') return 'Review failed'
  if (review_status === 'in_progress') return 'Review in progress'
  if (review_risk === 'critical') return 'Critical review risk'
  return review_risk === 'high' ? 'High review risk' : null
}
