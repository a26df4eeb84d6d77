import { useState } from 'react'
import { createKeptForms } from './keptForms.ts'
import { useUnsavedInputWarning } from './useUnsavedInputWarning.ts'

/**
 * For forms that keep their values while the user looks at something else in the panel: call
 * `const keptForms = useKeptForms()` in a component that stays mounted, then
 * `useForm(…, { keptForm: keptForms.getOrCreate('note') })`. The values are cleared when they are
 * saved or discarded, or when that component unmounts. Closing the panel with unsaved values asks
 * for confirmation first.
 */
export function useKeptForms() {
  const [keptForms] = useState(createKeptForms)
  // Displayed forms report their unsaved input themselves, so only report that of hidden ones.
  useUnsavedInputWarning({ isDirty: keptForms.hasHiddenInput, hiddenFormsOf: keptForms })
  return keptForms
}
