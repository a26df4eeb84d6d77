import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import type { Form } from '../../data/form.ts'
import { createFocusRestorer } from '../../page/restoreFocus.ts'
import { scrollOpenedElementIntoView } from '../../motion/index.ts'
import { FieldGrid } from './FieldGrid.tsx'
import { FormButtons } from './FormFooter.tsx'
import './edit-form.css'

export interface EditFormProps {
  form: Pick<Form<object>, 'submit' | 'saving' | 'error' | 'discard'>
  /** The accessible name of the form, such as "Edit the small van". */
  label: string
  /** Label of the submit button. */
  saveLabel?: string
  /** Whether the submit button is enabled. Set it to false while the input can't be saved yet. */
  canSave?: boolean
  /** Closes the form. Unsaved input is already discarded. */
  onCancel: () => void
  columns?: 1 | 2 | 3
  /** Whether the service validates the input instead of the browser. */
  noValidate?: boolean
  /** The form's fields. They are placed in a `FieldGrid`. */
  children: ReactNode
}

/**
 * A form that edits a record in place. In a `List`, render it directly inside an `li`. To edit a
 * record in a dialog, use `EditFormDialog`.
 */
export function EditForm({
  form,
  label,
  saveLabel,
  canSave,
  onCancel,
  columns = 2,
  noValidate,
  children,
}: EditFormProps) {
  const formRef = useRef<HTMLFormElement>(null)
  // The control that has opened the form. Read it during the first render, before a field gets the
  // focus.
  const [{ opener, restoreFocus }] = useState(() => {
    const { activeElement } = document
    return { opener: activeElement, restoreFocus: createFocusRestorer(activeElement) }
  })
  useLayoutEffect(() => {
    const formElement = formRef.current
    // If the form has replaced the button that opened it, it is already in view.
    const isOpenerStillThere = opener?.isConnected && opener.matches('button, a')
    if (formElement && isOpenerStillThere) scrollOpenedElementIntoView(formElement)
    return () => {
      if (formElement?.contains(document.activeElement)) restoreFocus()
    }
  }, [restoreFocus, opener])
  return (
    <form
      ref={formRef}
      className="qv-edit-form qv-shape-container"
      aria-label={label}
      noValidate={noValidate}
      onSubmit={form.submit}
    >
      <FieldGrid columns={columns}>{children}</FieldGrid>
      <footer>
        <FormButtons form={form} saveLabel={saveLabel} canSave={canSave} onCancel={onCancel} />
      </footer>
    </form>
  )
}
