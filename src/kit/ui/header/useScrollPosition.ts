import { use, useLayoutEffect, useRef, useState, type MouseEvent } from 'react'
import { WorkspaceContext } from '../../context/panelContexts.ts'
import { isFocusFree } from '../../page/keepFocus.ts'
import { wayBack } from '../../page/wayBack.ts'
import { scrollerOf } from '../../page/scroller.ts'
import { createLevels, type Levels } from './levels.ts'

interface View {
  /** What the body is about: it begins at the top each time that changes. */
  subject: string | undefined
  /** What the header's way back says, empty where there is none: it tells the panel's levels apart. */
  level: string
  /** Where the reader was in each subject, if the panel keeps that itself. */
  places: Map<string, number> | undefined
}

/**
 * Where a panel's body is scrolled to. Whoever takes the way back goes on where they were: at the same
 * place of the list, and at the record that they had opened.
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
    // The header makes new records, which are seen at the top.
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
