import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  bringToFront,
  cover,
  isFocusFree,
  useLayer,
  PanelWorkspace,
} from '../../../kit/ui/index.ts'
import { OpinionOn } from './OpinionOn.tsx'
import './second-opinion.css'

/** Other models look at an answer. It lies beside the conversation, which stays usable where there is room. */
export default function SecondOpinionPanel({ dialog, onClose }: DialogProps<'second_opinion'>) {
  const frame = useRef<HTMLElement>(null)
  // Each press on an answer's button begins anew, except for what was said about it.
  const [prepared, setPrepared] = useState({ subject: dialog, number: 0 })
  if (prepared.subject !== dialog) setPrepared({ subject: dialog, number: prepared.number + 1 })
  useLayer(true, onClose, frame)
  useLayoutEffect(() => {
    const front = toolInUse() ?? frame.current
    if (front) bringToFront(front)
  }, [prepared.number])
  useLayoutEffect(() => (frame.current ? cover(frame.current) : undefined), [])
  useEffect(() => {
    const opener = document.activeElement
    if (!toolInUse()) frame.current?.focus({ preventScroll: true })
    return () => {
      if (opener instanceof HTMLElement && isFocusFree()) opener.focus({ preventScroll: true })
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
        <OpinionOn key={prepared.number} subject={dialog} onClose={onClose} />
      </PanelWorkspace>
    </aside>
  )
}

/** Its code may come late: whoever has gone on to a tool by then stays there. */
const toolInUse = () => document.activeElement?.closest<HTMLElement>('[data-qv-at-side]')
