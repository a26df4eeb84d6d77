import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import {
  makeCoveredElementsInert,
  getPageLayerStack,
  readMockupPanelWidth,
  ResizeHandle,
  useResizableStoredWidth,
} from '../../kit/ui/index.ts'
import { localStore } from '../../lib/storage.ts'
import './file-preview.css'

interface SidePanelProps extends ComponentProps<'section'> {
  /**
   * Whether the panel shows an HTML page. The panel width that the user chooses for HTML pages is
   * stored separately.
   */
  isHtml: boolean
  onClose: () => void
}

/** Panel that covers the right side of the app. The rest of the app can still be used. */
export function FilePreviewSidePanel({ isHtml, onClose, children, ...rest }: SidePanelProps) {
  const element = useRef<HTMLElement>(null)
  const close = useEffectEvent(onClose)
  const [limits] = useState(isHtml ? getMockupWidthSettings : getFilePreviewWidthSettings)
  const { width, ...resizeProps } = useResizableStoredWidth(
    isHtml ? 'qv.mockupPanelWidth' : 'qv.filePreviewPanelWidth',
    limits,
  )

  useLayoutEffect(() => {
    const panel = element.current
    const opener = document.activeElement
    if (!panel) return undefined
    panel.showPopover?.()
    panel.focus({ preventScroll: true })
    const removeLayer = getPageLayerStack().add({ element: panel, onEscape: () => close() })
    const uncover = makeCoveredElementsInert(panel)
    return () => {
      removeLayer()
      uncover()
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
      <ResizeHandle label="Resize preview" width={width} {...limits} {...resizeProps} />
      {children}
    </section>
  )
}

const getMockupWidthSettings = () => ({
  initial: readMockupPanelWidth(),
  min: 300,
  max: window.innerWidth,
})

const getFilePreviewWidthSettings = () => ({
  initial: Number.parseInt(localStore.read('qv_workspace_panel_width') ?? '', 10) || 720,
  min: 380,
  max: 1400,
})
