// Import the styles first: they define the order of the cascade layers.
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
    // Don't show the sign-in screen once the app has loaded, because it keeps running even if a
    // later step of the start fails.
    if (shell.isAppLoaded) return
    showSignIn()
    showConnectionNotice()
  })
  .finally(() => {
    shell.hasBootEnded = true
  })
