import { usePanelAdapter } from '../../kit/context/index.ts'
import { Button, TextField } from '../../kit/ui/index.ts'
import { getFileActions } from '../rows/getFileActions.tsx'
import { FileActionList } from '../rows/FileActions.tsx'
import { useFileOperations } from '../rows/useFileOperations.ts'
import type { FileEdit, FileEdits } from '../rows/useFileDetailEdits.ts'
import { FileOperationDialogs } from './FileOperationDialogs.tsx'
import { FileErrorNotices } from './FileErrorNotices.tsx'
import type { MyFilesProps } from './props.ts'
import { useFileList } from './useFileList.ts'

/** Shows the actions for a single stored file, for use in another tool's list of files. */
export function SingleFileActions({ fileId, ...props }: MyFilesProps & { fileId: number }) {
  // Complete file records are only available in lists, so load the page that contains this file.
  const list = useFileList({ libraryView: 'all', focusFileId: fileId }, props.isOpen)
  const operations = useFileOperations(list, props)
  const file = list.files?.find(({ id }) => id === fileId)
  // Started by the action "Edit title."
  const edit = file && operations.edits.findEdit(file, 'title')
  usePanelAdapter({
    dirty: Boolean(edit),
    selected: edit ? { file_id: fileId } : {},
    draft: { title: operations.edits.draftsForAssistant.title },
  })

  if (!props.isOpen) return null
  return (
    <div className="qv-file-tools">
      {!list.files && !list.error && <output>Loading file tools…</output>}
      <FileErrorNotices list={list} operations={operations} />
      {edit && <FileNameForm edit={edit} edits={operations.edits} />}
      {file && (
        <FileActionList
          file={file}
          operations={operations}
          actions={getFileActions(file, operations, props)}
        />
      )}
      {list.files && !file && <p>This file is no longer available.</p>}
      <FileOperationDialogs
        isOpen
        operations={operations}
        onDeleted={() => {
          operations.closeDeletionReview()
          list.reloadFromFirstPage()
          props.onFileUpdated?.()
        }}
      />
    </div>
  )
}

const selectText = (input: HTMLInputElement | null) => input?.select()

const FileNameForm = ({ edit, edits }: { edit: FileEdit; edits: FileEdits }) => (
  <form
    className="qv-file-tools-name"
    onSubmit={(event) => {
      event.preventDefault()
      edits.saveEdit(edit)
    }}
  >
    <TextField
      label="File name"
      value={edit.draft}
      maxLength={255}
      assistantFieldName="editTitleValue"
      ref={selectText}
      readOnly={edit.busy}
      error={edit.error}
      onChange={(draft) => edits.changeDraft(edit, draft)}
    />
    <Button type="submit" size="small" busy={edit.busy}>
      Save
    </Button>
    <Button tone="quiet" size="small" onClick={() => edits.endEdit(edit)}>
      Cancel
    </Button>
  </form>
)
