import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import type { Form } from '../../kit/data/index.ts'
import { Button } from '../../kit/ui/index.ts'
import { useUnsavedSectionMessage } from './useUnsavedSectionMessage.tsx'

interface ProfileSaveBarProps {
  form: Pick<Form<object>, 'saving' | 'dirty' | 'error' | 'submit'>
  /** Message that is shown for a moment after a successful save. */
  successMessage: string | null
  /**
   * Error to show although the data was saved, for example because updating the connected accounts
   * has failed.
   */
  warning?: string
  /** Shown if there is no other message. */
  idleMessage?: string
  saveLabel: string
  /** Tracks unsaved input in sections that have their own save button. */
  otherInput?: UnsavedInputTracker
}

/**
 * Bar with the save button and the result of the last save. It is always visible, even without
 * changes.
 */
export function ProfileSaveBar({
  form,
  successMessage,
  warning,
  idleMessage,
  saveLabel,
  otherInput,
}: ProfileSaveBarProps) {
  const { unsavedSectionMessage, handleSaveEnd } = useUnsavedSectionMessage(otherInput)
  const save = async () => handleSaveEnd(await form.submit())
  const saveResult = form.saving || form.dirty ? null : successMessage
  return (
    <div className="qv-profile-save">
      <div>
        <span role={form.error ? 'alert' : 'status'} data-tone={form.error ? 'error' : undefined}>
          {form.error ?? unsavedSectionMessage ?? saveResult ?? idleMessage}
        </span>
        {warning && !form.saving && !form.error && (
          <span role="alert" data-tone="error">
            {warning}
          </span>
        )}
      </div>
      <Button
        // During a save, only buttons with `type="submit"` accept another click. This button needs
        // the type because it's outside the form, but should behave like a button inside it.
        type="submit"
        tone="primary"
        busy={form.saving}
        onClick={() => void save()}
      >
        {form.saving ? 'Saving…' : saveLabel}
      </Button>
    </div>
  )
}
