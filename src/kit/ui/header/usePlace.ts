import { useLayoutEffect, useRef, type MouseEvent } from 'react'
import { isFocusFree } from '../layers/keepFocus.ts'
import { wayBack } from '../layers/wayBack.ts'

interface View {
  /** What the body is about: it begins at the top each time that changes. */
  subject: string | undefined
  /** It has a way back, to the view that it was opened from. */
  isOpened: boolean
  /** Where the reader was in each subject, if the panel keeps that itself. */
  places: Map<string, number> | undefined
}

/**
 * Where a panel's body is scrolled to. Whoever takes the way back goes on where they were: at the same
 * place of the list, and at the record that they had opened.
 */
export function usePlace({ subject, isOpened, places }: View) {
  const body = useRef<HTMLDivElement>(null)
  const pressed = useRef({ subject, top: 0, goBack: () => {} })
  const wasOpened = useRef(isOpened)
  useLayoutEffect(() => {
    const { top, goBack, subject: known } = pressed.current
    const isBack = wasOpened.current && !isOpened && known === subject
    wasOpened.current = isOpened
    body.current?.scrollTo(0, places?.get(subject ?? '') ?? (isBack ? top : 0))
    if (isBack && isFocusFree()) goBack()
  }, [subject, isOpened, places])

  const keepPressed = ({ target }: MouseEvent) => {
    const control = (target as Element).closest('button, a')
    if (isOpened || !control) return
    // The header makes new records, which are seen at the top.
    const top = body.current?.contains(control) ? body.current.scrollTop : 0
    pressed.current = { subject, top, goBack: wayBack(control) }
  }
  return { body, panel: { onClickCapture: keepPressed } }
}
