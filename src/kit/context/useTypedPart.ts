import { use, useMemo, useState } from 'react'
import { pause } from '../../lib/pause.ts'
import { createTypedTexts, type TypedTexts } from './typedTexts.ts'
import { TypedTextsContext } from './useTypedText.ts'

interface TypedPart extends TypedTexts {
  /** Waits for what is being saved, before a way from where it couldn't come back if that failed. */
  arrived: () => Promise<void>
}

/**
 * What is typed in one part of a panel, where the rest outlives the way that is taken:
 * `const part = useTypedPart()`, then `<TypedTextsContext value={part}>` around it, and
 * `if (part.mayLeave('Discard unsaved Goal changes?')) showNext()`.
 */
export function useTypedPart(): TypedPart {
  const panel = use(TypedTextsContext)
  const [part] = useState(() => createTypedTexts(() => true))
  return useMemo(
    () => ({
      ...part,
      addWaiting: panel?.addWaiting ?? part.addWaiting,
      isOpen: () => panel?.isOpen() ?? true,
      async arrived() {
        while (part.areSent()) await pause(50)
      },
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
