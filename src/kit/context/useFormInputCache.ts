import { useState } from 'react'
import { createFormInputCache } from './keptForms.ts'
import { useUnsavedInputWarning } from './useUnsavedInputWarning.ts'

/**
 * For forms that keep their values while the user looks at something else in the panel: call
 * `const keptForms = useFormInputCache()` in a component that stays mounted, then
 * `useForm(…, { keptForm: keptForms.get('note') })`. The values are cleared when they are saved or
 * discarded, or when that component unmounts. Closing the panel with unsaved values asks for
 * confirmation first.
 */
export function useFormInputCache() {
  const [inputCache] = useState(createFormInputCache)
  useUnsavedInputWarning({ isDirty: inputCache.hasHiddenValues, container: inputCache })
  return inputCache
}
