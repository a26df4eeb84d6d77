import { use, useMemo, useState } from 'react'
import { createTypedTexts, type TypedTexts } from './typedTexts.ts'
import { TypedTextsContext } from './useTypedText.ts'

/**
 * What is typed in one part of a panel, where the rest outlives the way that is taken:
 * `const part = useTypedPart()`, then `<TypedTextsContext value={part}>` around it, and
 * `if (part.mayLeave('Discard unsaved Goal changes?')) showNext()`.
 */
export function useTypedPart(): TypedTexts {
  const panel = use(TypedTextsContext)
  const [part] = useState(() => createTypedTexts(() => true))
  return useMemo(
    () => ({
      ...part,
      addWaiting: panel?.addWaiting ?? part.addWaiting,
      isOpen: () => panel?.isOpen() ?? true,
      add(text) {
        const remove = [part.add(text), panel?.add(text)]
        return () => {
          for (const take of remove) take?.()
        }
      },
      settle: (text, hasWorked) => panel?.settle(text, hasWorked) ?? false,
      isInView: (text) => part.isInView(text) && (panel?.isInView(text) ?? true),
    }),
    [panel, part],
  )
}
