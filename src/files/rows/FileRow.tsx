import { Ellipsis } from 'lucide-react'
import { useState, type ComponentProps } from 'react'
import { IconButton, Popover, Row, SelectBox } from '../../kit/ui/index.ts'
import { fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { Library } from '../library/useFileLibrary.ts'
import { getFileActions } from './getFileActions.tsx'
import { FileActionList, FileActions } from './FileActions.tsx'
import { DocumentProcessingLabel, isDocumentUnfinished } from './DocumentProcessingLabel.tsx'
import {
  FileDetailsWithEditableDescription,
  EditableFileTitle,
  useRerenderOnDateLabelChange,
} from './FileInfo.tsx'
import { FileThumbnail } from './FileThumbnail.tsx'
import { RelatedFiles } from './RelatedFiles.tsx'

export interface FileRowProps {
  file: FileRecord
  library: Library
  /** Whether the file was generated together with its neighbors in the list. */
  isGrouped: boolean
  /** Whether there is room for all action icons side by side. */
  hasRoomForActions: boolean
}

/** A file in the list or the grid. Phones have `PhoneFileCard`. */
export function FileRow({ file, library, isGrouped, hasRoomForActions }: FileRowProps) {
  const { operations, list, myFilesProps, selection } = library
  useRerenderOnDateLabelChange(file)
  const { document } = file
  // An unfinished document needs attention, so its status isn't among the details below the title.
  const isUnfinished = document && isDocumentUnfinished(document)
  const Actions = hasRoomForActions ? FileActions : FileActionsMenu
  return (
    <Row
      className="qv-file"
      data-grouped={isGrouped || undefined}
      selected={file.id === list.query.focusFileId}
      startContent={
        <>
          {library.isSelecting && (
            <SelectBox
              selection={selection}
              id={file.id}
              label={`Select ${fileDisplayTitle(file)}`}
            />
          )}
          <FileThumbnail file={file} onPreview={operations.preview} />
        </>
      }
      title={<EditableFileTitle file={file} operations={operations} />}
      note={
        <>
          <FileDetailsWithEditableDescription file={file} operations={operations} />
          {document && !isUnfinished && <DocumentProcessingLabel document={document} />}
        </>
      }
      endContent={document && isUnfinished && <DocumentProcessingLabel document={document} />}
      actions={
        <Actions
          file={file}
          operations={operations}
          actions={getFileActions(file, operations, myFilesProps)}
        />
      }
    >
      {!myFilesProps.mediaOnly && <RelatedFiles file={file} list={list} />}
    </Row>
  )
}

/**
 * Menu with the actions for a file. Used where icons for all actions would cover the image (in the
 * grid) or the name (in a narrow list).
 */
function FileActionsMenu(props: ComponentProps<typeof FileActions>) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const closeFileMenu = () => setOpen(false)
  return (
    <>
      <IconButton
        ref={setButton}
        icon={<Ellipsis />}
        label={`More actions for ${fileDisplayTitle(props.file)}`}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        // The menu closes when an action is chosen, so this button shows that the action is
        // running.
        busy={props.operations.isBeingRemovedFromList(props.file)}
        hidesRow
        // Marks the button that gets the focus back after the title was edited.
        data-qv-edits="title"
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Popover
          anchor={button}
          align="end"
          role="dialog"
          aria-label="More actions"
          className="qv-menu"
          onClose={closeFileMenu}
        >
          <FileActionList {...props} onChoose={closeFileMenu} />
        </Popover>
      )}
    </>
  )
}
