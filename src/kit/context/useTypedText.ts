import { createContext, use, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { guardPage } from './guardPage.ts'
import { createTypedText, type Place, type TypedFacts } from './typedText.ts'
import { TypedTextsContext } from './typedTextsContext.ts'

/** The section around: whoever asks about what is typed can lead there. */
export const PlaceContext = createContext<Place | null>(null)

/**
 * Tells the panel around it what is typed: the app asks before the panel goes, and the browser
 * before the page does.
 */
export function useTypedText(facts: TypedFacts) {
  const panel = use(TypedTextsContext)
  const place = use(PlaceContext)
  const [text] = useState(() => createTypedText())
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => text.tell({ ...facts, place }))
  useLayoutEffect(() => panel.add(text), [panel, text])
  useEffect(() => guardPage(text.isHeld), [text])
  /** Its form has gone while it was being saved. */
  const isAlone = useRef(false)
  useLayoutEffect(
    () => () => {
      if (!panel.isOpen()) return
      if (text.needsForm()) reportLoss()
      isAlone.current = text.mayNeedForm()
    },
    [panel, text],
  )
  return {
    isHeld: text.isHeld,
    isSent: text.isSent,
    giveUp() {
      text.giveUp()
      drawAgain()
    },
    settle(hasWorked: boolean) {
      if (isAlone.current && !hasWorked) reportLoss()
      return panel.settle(text, hasWorked)
    },
    isInView: () => panel.isInView(text),
    mayLeave: (go: () => void, question?: string) => panel.mayLeaveText(text, go, question),
  }
}

/** No user can do anything about it, but whoever has built the panel can: tests fail on it. */
const reportLoss = () =>
  reportError(new Error('A form was taken away, and nobody was asked about its words.'))
