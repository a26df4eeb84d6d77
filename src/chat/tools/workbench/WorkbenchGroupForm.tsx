import { useState } from 'react'
import { useUnsavedWorkTracker, type Unsaved } from '../../../kit/data/index.ts'
import { Button, TextField } from '../../../kit/ui/index.ts'
import type { WorkbenchAction, WorkbenchGroup } from './record.ts'

interface GroupFormProps {
  /** The group that is being renamed. Null if the form creates a new group. */
  renamedGroup: WorkbenchGroup | null
  isAnyRequestRunning: boolean
  /** Sends the action inside of `trackSave`, so that the title stays unsaved until it succeeds. */
  onSubmit: (action: WorkbenchAction, trackSave: Unsaved['trackSave']) => void
  onCancel: () => void
}

export function WorkbenchGroupForm({
  renamedGroup,
  isAnyRequestRunning,
  onSubmit,
  onCancel,
}: GroupFormProps) {
  const [initialTitle] = useState(renamedGroup?.title ?? '')
  const [title, setTitle] = useState(initialTitle)
  const [submittedTitle, setSubmittedTitle] = useState<string>()
  const isChanged = title !== initialTitle
  const unsaved = useUnsavedWorkTracker(isChanged && title)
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
        if (!isAnyRequestRunning) createOrRenameGroup()
      }}
    >
      <TextField
        label="Group name"
        value={title}
        onChange={setTitle}
        required
        maxLength={190}
        // Only prevent typing while this title is being saved, not during other requests.
        readOnly={isAnyRequestRunning && title === submittedTitle}
        ref={focusInputAndRestoreFocusOnUnmount}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') return
          event.preventDefault()
          cancelForm()
        }}
      />
      <Button
        type="submit"
        tone="primary"
        size="small"
        busy={isAnyRequestRunning}
        disabled={!title.trim()}
      >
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
