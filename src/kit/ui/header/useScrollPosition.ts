import { use, useLayoutEffect, useRef, useState, type MouseEvent } from 'react'
import { WorkspaceContext } from '../../context/panelContexts.ts'
import { isFocusFree } from '../../page/keepFocus.ts'
import { wayBack } from '../../page/wayBack.ts'
import { scrollerOf } from '../../page/scroller.ts'
import { createLevels, type Levels } from './levels.ts'

interface View {
  /** Identifies what the body shows. When it changes, the body scrolls to the top. */
  subject: string | undefined
  /** Text of the header's back link, or empty. It distinguishes the panel's levels. */
  level: string
  /** The scroll position of each subject, if the panel stores it itself. */
  places: Map<string, number> | undefined
}

/**
 * Manages the scroll position of a panel's body. After going back, the user sees the same part of
 * the list, and the focus is on the record that was opened.
 */
export function useScrollPosition({ subject, level, places }: View) {
  const body = useRef<HTMLDivElement>(null)
  const levels = useLevels(level)
  useLayoutEffect(() => {
    const left = levels.enter(level)
    const back = left?.subject === subject ? left : undefined
    scrollerOf(body.current)?.scrollTo(0, places?.get(subject ?? '') ?? back?.top ?? 0)
    if (isFocusFree()) back?.goBack()
  }, [subject, level, levels, places])

  const keepPressed = ({ target }: MouseEvent) => {
    const control = (target as Element).closest('button, a')
    if (!control) return
    // Buttons in the header create records, which appear at the top.
    const top = (body.current?.contains(control) && scrollerOf(control)?.scrollTop) || 0
    levels.keep({ subject, top, goBack: wayBack(control) })
  }
  return { body, panel: { onClickCapture: keepPressed } }
}

const ofPanels = new WeakMap<object, Levels>()

function useLevels(level: string): Levels {
  const panel = use(WorkspaceContext)
  const [own] = useState(() => createLevels(level))
  const levels = (panel && ofPanels.get(panel)) ?? own
  if (panel) ofPanels.set(panel, levels)
  return levels
}
