/*
 * Shows a form for changing the text of a saved follow-up. The draft lives with the parent: typing
 * goes out through onChange and comes back as text, so unmounting the editor doesn't by itself
 * lose it. Submitting calls onSave, while Escape and the cancel button call onCancel.
 */
import { useEffect, useRef, type FormEvent, type KeyboardEvent } from 'react'
import { Button, isFocusLostOrOnFallback, TextAreaField } from '../../../kit/ui/index.ts'

interface FollowupEditorProps {
  text: string
  isSaving: boolean
  onChange: (text: string) => void
  onSave: (text: string) => void
  onCancel: () => void
}

export function FollowupEditor(props: FollowupEditorProps) {
  const { text, isSaving, onChange, onSave, onCancel } = props
  const field = useRef<HTMLTextAreaElement>(null)
  useEffect(() => {
    // The message list unmounts this editor when it is scrolled out of view, and mounts it again
    // later. Don't take the focus then if the user is typing somewhere else.
    const { current: element } = field
    if (!element || !isFocusLostOrOnFallback()) return
    // Without preventScroll, the browser could scroll the message list whenever the editor is
    // mounted again.
    element.focus({ preventScroll: true })
    element.setSelectionRange(element.value.length, element.value.length)
  }, [])
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault()
    // Blank text and a second submit during a save are ignored. For example, "  Use blue " is
    // saved as "Use blue".
    if (text.trim() && !isSaving) onSave(text.trim())
  }
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    onCancel()
  }
  return (
    <form className="qv-followup-editor" onSubmit={handleSubmit}>
      <TextAreaField
        ref={field}
        rows={3}
        label="Edit saved addition"
        hideLabel
        maxLength={5000}
        value={text}
        readOnly={isSaving}
        onChange={onChange}
        onKeyDown={handleKeyDown}
      />
      <div>
        <Button size="small" tone="quiet" onClick={onCancel}>
          Cancel edit
        </Button>
        <Button size="small" tone="primary" type="submit" busy={isSaving} disabled={!text.trim()}>
          Save
        </Button>
      </div>
    </form>
  )
}
