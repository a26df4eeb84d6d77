import { useRef } from 'react'
import { Button, ModalDialog, printFrame } from '../../../../kit/ui/index.ts'

interface DocumentPrintViewProps {
  name: string
  /** The whole page, as the service has made it. */
  html: string
  /** A newer one may be on its way. */
  isFollowing?: boolean
  onClose: () => void
}

/** A document as it comes out of the printer. */
export function DocumentPrintView({
  name,
  html,
  isFollowing = false,
  onClose,
}: DocumentPrintViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const print = () => {
    try {
      printFrame(frame.current)
    } catch {
      // Where nothing can print, the page is still there to be read.
    }
  }
  return (
    <ModalDialog
      title={name}
      size="full"
      className="qv-company-print-view"
      onClose={onClose}
      actions={
        <Button tone="primary" size="small" busy={isFollowing} onClick={print}>
          Print / Save PDF
        </Button>
      }
    >
      {/* Others have written in it: its scripts never run, and its own window may still print. */}
      <iframe ref={frame} title={name} srcDoc={html} sandbox="allow-same-origin allow-modals" />
    </ModalDialog>
  )
}
