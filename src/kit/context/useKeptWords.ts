import { useState } from 'react'
import { createKeptWords } from './keptWords.ts'
import { useTypedText } from './useTypedText.ts'

/**
 * For the few forms whose words stay while the user looks at something else in the panel:
 * `const kept = useKeptWords()` around all of that, then `useForm(…, { kept: kept.of('note') })`. They
 * go with what this stands in, which asks first, and once they are saved or given up.
 */
export function useKeptWords() {
  const [kept] = useState(createKeptWords)
  useTypedText({ isHeld: kept.areAlone, keeps: kept })
  return kept
}
