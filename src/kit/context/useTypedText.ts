import { createContext, use, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { guardPage } from './guardPage.ts'
import { createTypedText, type Place, type TypedFacts } from './typedText.ts'
import type { TypedTexts } from './typedTexts.ts'

/** What is typed in the panel around. */
export const TypedTextsContext = createContext<TypedTexts | null>(null)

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
  useLayoutEffect(() => panel?.add(text), [panel, text])
  useEffect(() => guardPage(text.isHeld), [text])
  const isThere = useRef(false)
  useLayoutEffect(() => {
    isThere.current = true
    return () => {
      isThere.current = false
    }
  }, [])
  return {
    isHeld: text.isHeld,
    isSent: text.isSent,
    giveUp() {
      text.giveUp()
      drawAgain()
    },
    settle: (hasWorked: boolean) => panel?.settle(text, hasWorked) ?? false,
    isPanelOpen: () => panel?.isOpen() ?? true,
    isInView: () => panel?.isInView(text) ?? isThere.current,
  }
}
