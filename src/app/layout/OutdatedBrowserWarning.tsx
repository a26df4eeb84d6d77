import { useState } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { isOutdatedIosBrowser } from '../../lib/iosBrowser.ts'
import './outdated-browser.css'

export function OutdatedBrowserWarning() {
  const [isShown, setShown] = useState(() => isOutdatedIosBrowser(navigator))
  if (!isShown) return null
  return (
    <aside className="qv-outdated-browser" role="alert">
      <UiIcon name="warning" />
      <p>
        <b>Your browser is outdated.</b> Please update your device to the latest iOS/iPadOS for the
        best Quorvin experience. Some features may not work correctly.
      </p>
      <IconButton icon="close" label="Close" onClick={() => setShown(false)} />
    </aside>
  )
}
