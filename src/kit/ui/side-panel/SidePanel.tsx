import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type PointerEventHandler,
  type ReactNode,
} from 'react'
import { classes } from '../classes.ts'
import { keepTabInside } from '../../page/focus.ts'
import { isFocusFree } from '../../page/keepFocus.ts'
import { useLayer } from '../layers/useLayer.ts'
import { ResizeEdge } from '../resize/ResizeEdge.tsx'
import './side-panel.css'

export interface SidePanelProps {
  isOpen: boolean
  onClose: () => void
  width: number
  /** It covers the whole column, and its edge can't be dragged. */
  isNarrow: boolean
  onResizeStart: PointerEventHandler<HTMLElement>
  /** A step of the width by keyboard, in pixels. */
  onResizeStep: (change: number) => void
}

interface SidePanelBoxProps extends SidePanelProps {
  /** "Resize Workbench" */
  resizeLabel: string
  /** For one that only the user opens: it takes the focus, and Escape closes it. */
  takesFocus?: boolean
  className?: string
  children: ReactNode
}

/**
 * Lies at the right edge of the conversation's column, which makes room for it. Its content comes
 * with the first opening and stays, so that it opens as it was left.
 */
export function SidePanel(props: SidePanelBoxProps) {
  const { isOpen, isNarrow, width, resizeLabel, takesFocus = false, className, children } = props
  const [hasContent, setHasContent] = useState(isOpen)
  if (isOpen && !hasContent) setHasContent(true)
  const box = useRef<HTMLDivElement>(null)
  const coversAll = useEffectEvent(() => isNarrow)
  useLayer(isOpen && takesFocus, props.onClose, box)
  useLayoutEffect(() => {
    const panel = box.current
    if (!isOpen || !takesFocus || !panel) return undefined
    const opener = document.activeElement
    // Whoever is writing beside it is left alone.
    if (!coversAll() && opener?.matches('input, textarea')) return undefined
    const goOn = () => {
      const close = panel.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
      close?.focus(QUIETLY)
      return close !== null
    }
    // Its code may come late. Whoever has gone elsewhere by then stays there.
    const arrival = new MutationObserver(() => {
      const { activeElement } = document
      const isHere = activeElement === opener || activeElement?.contains(panel)
      if (!isHere || goOn()) arrival.disconnect()
    })
    if (!goOn()) arrival.observe(panel, { childList: true, subtree: true })
    return () => {
      arrival.disconnect()
      // Whoever went on writing beside it isn't called away.
      if (!isFocusFree() && !panel.contains(document.activeElement)) return
      if (opener instanceof HTMLElement) opener.focus(QUIETLY)
    }
  }, [isOpen, takesFocus])
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- It keeps the keys of what is in it.
    <div
      ref={box}
      className={classes('qv-side-panel', className)}
      data-open={isOpen || undefined}
      data-narrow={isNarrow || undefined}
      inert={!isOpen}
      style={isNarrow ? undefined : { width }}
      onKeyDown={isNarrow && takesFocus ? keepTabInside : undefined}
    >
      {!isNarrow && <ResizeEdge {...props} label={resizeLabel} />}
      {hasContent && children}
    </div>
  )
}

const QUIETLY = { preventScroll: true } as const
