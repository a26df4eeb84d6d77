import { useState } from 'react'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { useClock, type Form } from '../../kit/data/index.ts'
import { getScrollBehavior } from '../../kit/motion/index.ts'
import { Button, expandAncestorDetails } from '../../kit/ui/index.ts'

interface SaveRowProps {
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
 * Row with the save button and the result of the last save. It is always visible, even without
 * changes.
 */
export function ProfileSaveBar({
  form,
  successMessage,
  warning,
  idleMessage,
  saveLabel,
  otherInput,
}: SaveRowProps) {
  const { unsavedSectionName, setCheckingOtherInput } = useUnsavedSectionName(otherInput)
  async function handleSaveClick() {
    const isSaved = await form.submit()
    setCheckingOtherInput(isSaved)
  }
  const saveResult = form.saving || form.dirty ? null : successMessage
  const statusMessage =
    unsavedSectionName && otherInput ? (
      <UnsavedSectionMessage name={unsavedSectionName} inputTracker={otherInput} />
    ) : (
      (saveResult ?? idleMessage)
    )
  return (
    <div className="qv-profile-save">
      <div>
        <span role={form.error ? 'alert' : 'status'} data-tone={form.error ? 'error' : undefined}>
          {form.error ?? statusMessage}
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
        onClick={() => void handleSaveClick()}
      >
        {form.saving ? 'Saving…' : saveLabel}
      </Button>
    </div>
  )
}

/**
 * Returns the name of a section that still has unsaved input after a save. Checks this every second
 * until there is none.
 */
function useUnsavedSectionName(otherInput: UnsavedInputTracker | undefined) {
  const [isCheckingOtherInput, setCheckingOtherInput] = useState(false)
  const unsavedSectionName = useClock(isCheckingOtherInput ? 1000 : null, () =>
    isCheckingOtherInput && otherInput?.hasUnsavedInput()
      ? getSectionName(otherInput.getFirstUnsavedSection())
      : null,
  )
  // `useClock` has already checked the input in this render, so null means that nothing is unsaved.
  if (isCheckingOtherInput && !unsavedSectionName) setCheckingOtherInput(false)
  return { unsavedSectionName, setCheckingOtherInput }
}

interface UnsavedSectionProps {
  name: string
  inputTracker: UnsavedInputTracker
}

const UnsavedSectionMessage = ({ name, inputTracker }: UnsavedSectionProps) => (
  <>
    <Button
      tone="quiet"
      size="small"
      className="qv-profile-link"
      onClick={() => expandAndScrollToSectionEnd(inputTracker.getFirstUnsavedSection())}
    >
      {name}
    </Button>{' '}
    still has unsaved changes.
  </>
)

const getSectionName = (section: HTMLElement | null) =>
  section?.querySelector('.qv-section-title > span')?.textContent || 'This page'

/** Scrolls to the end of a section, where its own save button is. */
function expandAndScrollToSectionEnd(section: HTMLElement | null) {
  if (!section) return
  expandAncestorDetails(section.lastElementChild)
  section.querySelector('summary')?.focus({ preventScroll: true })
  section.scrollIntoView({ block: 'end', behavior: getScrollBehavior() })
}
