import { useEffect, useRef, useState } from 'react'
import { useStableCallback, type Form } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** A form with unsaved input. */
export interface UnsavedForm {
  getValues: () => object
  /** Discards the input, but keeps it if the user has typed more since it had these `values`. */
  discardIfUnchanged: (values: object) => void
}

export type UnsavedFormRegistry = ReturnType<typeof useUnsavedFormRegistry>

/** Holds the forms of a goal that have unsaved input, by name. */
export function useUnsavedFormRegistry() {
  const unsavedForms = useRef(new Map<string, UnsavedForm>())
  const [unsavedNames, setUnsavedNames] = useState<readonly string[]>([])
  return {
    unsavedForms,
    hasUnsavedInput: unsavedNames.length > 0,
    /** Call this when a form gets unsaved input. */
    register: useStableCallback((formName: string, form: UnsavedForm) => {
      unsavedForms.current.set(formName, form)
      setUnsavedNames([...unsavedForms.current.keys()])
    }),
    /** Call this when a form has no unsaved input anymore. */
    unregister: useStableCallback((formName: string) => {
      unsavedForms.current.delete(formName)
      setUnsavedNames([...unsavedForms.current.keys()])
    }),
  }
}

/** Registers a form of the goal under this name while it has unsaved input. */
export function useRegisterUnsavedForm<Values extends object>(
  { register, unregister }: Pick<UnsavedFormRegistry, 'register' | 'unregister'>,
  formName: string,
  form: Pick<Form<Values>, 'values' | 'dirty' | 'discard'>,
) {
  const { dirty } = form
  const getValues = useStableCallback(() => form.values)
  const discardIfUnchanged = useStableCallback((values: object) => {
    if (sameJsonContent(form.values, values)) form.discard()
  })
  useEffect(() => {
    if (!dirty) return undefined
    register(formName, { getValues, discardIfUnchanged })
    return () => unregister(formName)
  }, [dirty, formName, register, unregister, getValues, discardIfUnchanged])
}
