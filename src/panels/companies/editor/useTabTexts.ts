import { use, useMemo, useState } from 'react'
import { createTypedTexts, TypedTextsContext, type TypedTexts } from '../../../kit/context/index.ts'

/** What is typed in the open tab: the panel knows of it, and another tab asks before it opens. */
export function useTabTexts() {
  const panel = use(TypedTextsContext)
  const [tab] = useState(() => createTypedTexts(() => true))
  const texts = useMemo(
    (): TypedTexts => ({
      ...tab,
      add(text) {
        const leave = [tab.add(text), panel?.add(text)]
        return () => {
          for (const remove of leave) remove?.()
          return undefined
        }
      },
      isInView: (text) => (panel ?? tab).isInView(text),
    }),
    [tab, panel],
  )
  return { texts, mayLeave: () => tab.mayLeave('Discard unsaved Company changes?') }
}
