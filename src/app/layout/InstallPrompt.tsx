import { Share, Smartphone } from 'lucide-react'
import { useEffect, useState } from 'react'
import { IconButton } from '../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { isIosSafari } from '../../lib/iosBrowser.ts'
import { localStore } from '../../lib/storage.ts'
import './toasts.css'

const WAIT_MS = 5000
const DISMISSED = 'ios-install-dismissed'

/**
 * Explains how to add the app to the home screen, for Safari on iOS, which can't offer it
 * automatically.
 */
export function InstallPrompt() {
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    if (!isIosSafari(navigator) || isRunningAsInstalledApp() || localStore.read(DISMISSED))
      return undefined
    const timer = setTimeout(() => setShown(true), WAIT_MS)
    return () => clearTimeout(timer)
  }, [])
  const dismissInstallPrompt = () => {
    setShown(false)
    localStore.write(DISMISSED, 'true')
  }
  if (!isShown) return null
  return (
    <aside
      ref={keepNoticeAboveComposer}
      className="qv-toast qv-install-prompt qv-shape-container"
      aria-label="Install Quorvin"
    >
      <Smartphone aria-hidden />
      <div>
        <strong>Install Quorvin</strong>
        <p>
          Tap the <Share aria-hidden /> <b>Share</b> button in the browser bar, then scroll and tap
          &quot;<b>Add to Home Screen</b>&quot;
        </p>
      </div>
      <IconButton icon="close" label="Close" onClick={dismissInstallPrompt} />
    </aside>
  )
}

const isRunningAsInstalledApp = () =>
  matchMedia('(display-mode: standalone)').matches ||
  (navigator as { standalone?: boolean }).standalone === true
