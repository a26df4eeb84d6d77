import { use } from 'react'
import { leftWordsIn } from './leftWords.ts'
import { TypedTextsContext } from './useTypedText.ts'

/** Whether a form has left something under this name: then the next one opens by itself. */
export const useIsLeft = (keptAs: string): boolean =>
  leftWordsIn(use(TypedTextsContext))?.has(keptAs) ?? false
