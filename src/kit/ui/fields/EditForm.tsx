import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import type { Form } from '../../data/useForm.ts'
import { wayBack } from '../../page/wayBack.ts'
import { showOpened } from '../../motion/index.ts'
import { FieldGrid } from './FieldGrid.tsx'
import { FormButtons } from './FormFooter.tsx'
import './edit-form.css'

export interface EditFormProps {
  form: Pick<Form<object>, 'submit' | 'saving' | 'error' | 'discard'>
  /** "Edit the small van" */
  label: string
  /** What its button says. */
  save?: string
  /** False while what is typed can't be saved yet. */
  canSave?: boolean
  /** Closes the form. What is typed there has been given up by then. */
  onCancel: () => void
  columns?: 1 | 2 | 3
  /** The service checks what is typed, not the browser. */
  noValidate?: boolean
  /** The fields; see `FieldGrid`. */
  children: ReactNode
}

/**
 * The fields of a record where the record stands: in a `List` it is the child of an `li`. In a
 * dialog of its own it is an `EditDialog`.
 */
export function EditForm(props: EditFormProps) {
  const { form, label, save, canSave, onCancel, columns = 2 } = props
  const { noValidate, children } = props
  const element = useRef<HTMLFormElement>(null)
  // Before a field takes the focus.
  const [opener] = useState(() => document.activeElement)
  const [goBack] = useState(() => wayBack(opener))
  useLayoutEffect(() => {
    const fields = element.current
    // Where it took the place of its button it is in view.
    if (fields && opener?.isConnected && opener.matches('button, a')) showOpened(fields)
    return () => {
      if (fields?.contains(document.activeElement)) goBack()
    }
  }, [goBack, opener])
  return (
    <form
      ref={element}
      className="qv-edit-form qv-shape-container"
      aria-label={label}
      noValidate={noValidate}
      onSubmit={form.submit}
    >
      <FieldGrid columns={columns}>{children}</FieldGrid>
      <footer>
        <FormButtons form={form} save={save} canSave={canSave} onCancel={onCancel} />
      </footer>
    </form>
  )
}
