import type { DialogProps } from '../../kit/panels/index.ts'
import { Button, DialogFooter, DialogShell } from '../../kit/ui/index.ts'

/**
 * Dialog that tells users on phones that the Creatives panel isn't available there. It opens
 * instead of the panel.
 */
export default function CreativesDeviceNotice({ onClose }: DialogProps<'creatives_notice'>) {
  return (
    <DialogShell
      className="qv-dialog qv-shape-container qv-device-notice"
      data-size="small"
      aria-labelledby="qv-creative-device-title"
      aria-describedby="qv-creative-device-message"
      onClose={onClose}
    >
      <header className="qv-dialog-header">
        <h2 id="qv-creative-device-title">Creatives</h2>
      </header>
      <div className="qv-dialog-body">
        <p id="qv-creative-device-message">This tool is only accessible on tablets or desktops.</p>
        <DialogFooter>
          <Button tone="primary" onClick={onClose}>
            OK
          </Button>
        </DialogFooter>
      </div>
    </DialogShell>
  )
}
