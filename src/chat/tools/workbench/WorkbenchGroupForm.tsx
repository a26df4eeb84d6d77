import { useState } from 'react'
import { useUnsavedWorkTracker, type Unsaved } from '../../../kit/data/index.ts'
import { Button, TextField } from '../../../kit/ui/index.ts'
import type { WorkbenchAction, WorkbenchGroup } from './record.ts'

interface GroupFormProps {
  /** The group that is being renamed. Null if the form creates a new group. */
  renamedGroup: WorkbenchGroup | null
  isBusy: boolean
  onSubmit: (action: WorkbenchAction, send: Unsaved['trackSave']) => void
  onCancel: () => void
}

export function WorkbenchGroupForm({ renamedGroup, isBusy, onSubmit, onCancel }: GroupFormProps) {
  const [initialTitle] = useState(renamedGroup?.title ?? '')
  const [title, setTitle] = useState(initialTitle)
  const unsaved = useUnsavedWorkTracker(title !== initialTitle && title)
  const [submittedTitle, setSubmittedTitle] = useState<string>()
  const cancelForm = () => {
    unsaved.discard()
    onCancel()
  }
  const createOrRenameGroup = () => {
    setSubmittedTitle(title)
    onSubmit(
      renamedGroup
        ? { action: 'rename', title, context_id: renamedGroup.id, revision: renamedGroup.revision }
        : { action: 'create', title },
      unsaved.trackSave,
    )
  }
  return (
    <form
      className="qv-workbench-form"
      onSubmit={(event) => {
        event.preventDefault()
        if (!isBusy) createOrRenameGroup()
      }}
    >
      <TextField
        label="Group name"
        value={title}
        onChange={setTitle}
        required
        maxLength={190}
        // `isBusy` is also true during other requests. They don't have to prevent typing.
        readOnly={isBusy && title === submittedTitle}
        ref={focusInputAndRestoreFocusOnUnmount}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') return
          event.preventDefault()
          cancelForm()
        }}
      />
      <Button type="submit" tone="primary" size="small" busy={isBusy} disabled={!title.trim()}>
        Save
      </Button>
      <Button tone="quiet" size="small" onClick={cancelForm}>
        Cancel
      </Button>
    </form>
  )
}

/** Moves focus into the field, and back when the form closes. */
function focusInputAndRestoreFocusOnUnmount(input: HTMLInputElement | null) {
  const opener = document.activeElement
  input?.focus()
  return () => {
    const isStillHere = input?.form?.contains(document.activeElement)
    if (isStillHere && opener instanceof HTMLElement) opener.focus()
  }
}
