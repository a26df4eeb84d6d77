import { use, useState } from 'react'
import { createTypedPart } from './typedPart.ts'
import type { TypedTexts } from './typedTexts.ts'
import { TypedTextsContext } from './typedTextsContext.ts'

/**
 * What is typed in one part of a panel, where the rest outlives the way that is taken:
 * `const part = useTypedPart()`, then `<TypedTextsContext value={part}>` around it, and
 * `part.confirmLeave(showNext)`.
 */
export function useTypedPart(): TypedTexts {
  const panel = use(TypedTextsContext)
  const [part] = useState(() => createTypedPart(panel))
  return part
}
