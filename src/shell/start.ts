// The styles come first: they set the order of the layers.
import '../kit/styles/index.ts'
import './shell.css'
import { bootShell } from './boot.ts'
import { device } from './device/native.ts'
import { showConnectionNotice } from './screens/connectionNotice.ts'
import { showSignIn } from './screens/signIn.ts'
import { shell } from './state.ts'

document.documentElement.dataset['qvNativePlatform'] = device.platform
if (device.keepAwake) window.QuorvinKeepAwake = device.keepAwake

shell.boot = bootShell()
  .catch((error: unknown) => {
    console.error(error)
    // The app goes on, whatever was to follow its start.
    if (shell.isAppLoaded) return
    showSignIn()
    showConnectionNotice(!navigator.onLine)
  })
  .finally(() => {
    shell.hasBootEnded = true
  })
