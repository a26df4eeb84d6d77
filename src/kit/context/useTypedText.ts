import { createContext, use, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { guardPage } from './guardPage.ts'
import { createTypedText, type SectionRef, type TypedFacts } from './typedText.ts'
import { TypedTextsContext } from './typedTextsContext.ts'

/** The section around: whoever asks about what is typed can lead there. */
export const SectionContext = createContext<SectionRef | null>(null)

/**
 * Tells the panel around it what is typed: the app asks before the panel goes, and the browser
 * before the page does.
 */
export function useTypedText(facts: TypedFacts) {
  const panel = use(TypedTextsContext)
  const section = use(SectionContext)
  const [text] = useState(() => createTypedText())
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => text.update({ ...facts, section }))
  useLayoutEffect(() => panel.add(text), [panel, text])
  useEffect(() => guardPage(text.isDirty), [text])
  /** Its form has gone while it was being saved. */
  const isAlone = useRef(false)
  useLayoutEffect(
    () => () => {
      if (!panel.isOpen()) return
      if (text.isLostWithForm()) reportLoss()
      isAlone.current = text.mayBeLostWithForm()
    },
    [panel, text],
  )
  return {
    isDirty: text.isDirty,
    isSaving: text.isSaving,
    discard() {
      text.discard()
      drawAgain()
    },
    saveEnded(hasWorked: boolean) {
      if (isAlone.current && !hasWorked) reportLoss()
      return panel.saveEnded(text, hasWorked)
    },
    isInView: () => panel.isInView(text),
    confirmLeave: (go: () => void, question?: string) => panel.confirmLeaveText(text, go, question),
  }
}

/** No user can do anything about it, but whoever has built the panel can: tests fail on it. */
const reportLoss = () =>
  reportError(new Error('A form was taken away, and nobody was asked about its words.'))
