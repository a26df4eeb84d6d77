import { createContext } from 'react'
import { createTypedTexts } from './typedTexts.ts'

/** What is typed in the panel around, or else in the page. */
export const TypedTextsContext = createContext(createTypedTexts(() => true))
