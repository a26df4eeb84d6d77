import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  bringElementToFront,
  makeCoveredElementsInert,
  isFocusLostOrOnFallback,
  useEscapeHandler,
  PanelWorkspace,
} from '../../../kit/ui/index.ts'
import { SecondOpinionDialog } from './SecondOpinionDialog.tsx'
import './second-opinion.css'

/**
 * Lets other models review an answer. Displayed next to the conversation, which stays usable if
 * there is enough space.
 */
export default function SecondOpinionPanel({ dialog, onClose }: DialogProps<'second_opinion'>) {
  const frame = useRef<HTMLElement>(null)
  // Each click on the second-opinion button of an answer resets the panel, but keeps existing
  // reviews.
  const [prepared, setPrepared] = useState({ subject: dialog, number: 0 })
  if (prepared.subject !== dialog) setPrepared({ subject: dialog, number: prepared.number + 1 })
  useEscapeHandler(true, onClose, frame)
  useLayoutEffect(() => {
    const frontElement = getFocusedSidePanel() ?? frame.current
    if (frontElement) bringElementToFront(frontElement)
  }, [prepared.number])
  useLayoutEffect(() => (frame.current ? makeCoveredElementsInert(frame.current) : undefined), [])
  useEffect(() => {
    const opener = document.activeElement
    if (!getFocusedSidePanel()) frame.current?.focus({ preventScroll: true })
    return () => {
      if (opener instanceof HTMLElement && isFocusLostOrOnFallback())
        opener.focus({ preventScroll: true })
    }
  }, [])
  return (
    <aside
      ref={frame}
      tabIndex={-1}
      className="qv-second-opinion"
      data-qv-at-side="over"
      aria-label="Second Opinion"
    >
      <PanelWorkspace panel="second_opinion" isOpen className="qv-workspace-flow">
        <SecondOpinionDialog key={prepared.number} dialog={dialog} onClose={onClose} />
      </PanelWorkspace>
    </aside>
  )
}

/**
 * Returns the side panel that has focus. It stays in front of this panel, because the user may have
 * opened it while the code of this panel was loading.
 */
const getFocusedSidePanel = () => document.activeElement?.closest<HTMLElement>('[data-qv-at-side]')
