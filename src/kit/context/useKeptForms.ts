import { useState } from 'react'
import { createKeptForms } from './keptForms.ts'
import { useTypedText } from './useTypedText.ts'

/**
 * For the few forms whose values stay while the user looks at something else in the panel:
 * `const kept = useKeptForms()` around all of that, then `useForm(…, { kept: kept.of('note') })`. They
 * go with what this stands in, which asks first, and once they are saved or discarded.
 */
export function useKeptForms() {
  const [kept] = useState(createKeptForms)
  useTypedText({ isDirty: kept.hasHiddenValues, container: kept })
  return kept
}
