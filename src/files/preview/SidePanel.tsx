/*
 * Shows its children in a resizable dialog that is a manual popover, so clicks outside don't
 * dismiss it. Mounting opens the popover, focuses it and registers it as a page layer that closes
 * on Escape. Unmounting undoes the registration and may return the focus.
 */
import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import {
  cover,
  pageLayers,
  readMockupPanelWidth,
  ResizeEdge,
  useStoredWidth,
} from '../../kit/ui/index.ts'
import { localStore } from '../../lib/storage.ts'
import './file-preview.css'

interface SidePanelProps extends ComponentProps<'section'> {
  /** Pages to try have a width of their own. */
  isHtml: boolean
  onClose: () => void
}

/** Lies over the right side of whatever is there, which can still be used where it isn't covered. */
export function SidePanel({ isHtml, onClose, children, ...rest }: SidePanelProps) {
  const element = useRef<HTMLElement>(null)
  const close = useEffectEvent(onClose)
  // React calls the chosen function once, on mount, so the limits stay the same when the window is
  // resized later.
  const [limits] = useState(isHtml ? mockupLimits : readingLimits)
  const { width, ...edge } = useStoredWidth(
    isHtml ? 'qv.mockupPanelWidth' : 'qv.filePreviewPanelWidth',
    limits,
  )

  useLayoutEffect(() => {
    const panel = element.current
    // Read this before the panel takes the focus, or the opener would be lost.
    const opener = document.activeElement
    if (!panel) return undefined
    panel.showPopover?.()
    panel.focus({ preventScroll: true })
    const leave = pageLayers().add({ element: panel, onEscape: () => close() })
    const uncover = cover(panel)
    return () => {
      leave()
      uncover()
      // If the user has moved on to something outside the panel, the focus stays there.
      const hadFocus = panel.contains(document.activeElement)
      if (hadFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [])

  return (
    <section
      {...rest}
      ref={element}
      popover="manual"
      role="dialog"
      tabIndex={-1}
      className="qv-file-side"
      style={{ width }}
    >
      <ResizeEdge label="Resize preview" width={width} {...limits} {...edge} />
      {children}
    </section>
  )
}

const mockupLimits = () => ({ initial: readMockupPanelWidth(), min: 300, max: window.innerWidth })

/**
 * A missing or non-numeric stored width parses to NaN, so 720 is used.
 */
const readingLimits = () => ({
  initial: Number.parseInt(localStore.read('qv_workspace_panel_width') ?? '', 10) || 720,
  min: 380,
  max: 1400,
})
