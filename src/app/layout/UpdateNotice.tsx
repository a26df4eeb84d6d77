import { useEffect, useState, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { reloadPage } from '../../kit/context/index.ts'
import { Button, IconButton, pageLayers } from '../../kit/ui/index.ts'
import { stayAboveComposer } from '../../kit/ui/layers/stayAboveComposer.ts'
import { listen } from '../../lib/events.ts'
import './toasts.css'

const layers = pageLayers()

/** A release came while the page was open, and something that was pressed is in its old files. */
export function UpdateNotice() {
  const [isShown, setShown] = useState(false)
  useEffect(() => listen('quorvin:updated', () => setShown(true)), [])
  // Beneath an open dialog nothing can be pressed.
  const host = useSyncExternalStore(layers.follow, layers.host)
  if (!isShown) return null
  return createPortal(
    <div
      ref={stayInView}
      popover="manual"
      className="qv-toast qv-update-notice qv-shape-container"
      role="alert"
    >
      <p>Quorvin has been updated. The page has to be loaded again.</p>
      <Button size="small" tone="primary" onClick={reloadPage}>
        Load again
      </Button>
      <IconButton icon="close" label="Close" onClick={() => setShown(false)} />
    </div>,
    host,
  )
}

/** Beside menus, which soon go, a file's preview lies in the browser's top layer: there the latest wins. */
function stayInView(notice: HTMLElement | null) {
  notice?.showPopover?.()
  const stopFollowing = layers.follow(() => {
    const top = layers.top()
    if (!notice?.isConnected || !top?.element?.popover || top.anchor) return
    notice.hidePopover?.()
    notice.showPopover?.()
  })
  const stopKeepingClear = stayAboveComposer(notice)
  return () => {
    stopFollowing()
    stopKeepingClear()
  }
}
