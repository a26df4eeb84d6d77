import { goBackOneLevel } from '../kit/page/goBackOneLevel.ts'
import type { SessionData } from '../lib/session.ts'
import { bridge } from './bridge.ts'
import { refreshSessionAndAttachSharedFiles } from './refreshSessionAndAttachSharedFiles.ts'
import { device } from './device/native.ts'
import { attachRecoveredPhotoOrScan } from './files/attachRecoveredPhotoOrScan.ts'
import { openExpensesWithReceipts, installReceiptScanner } from './files/scanner.ts'
import { attachSharedFilesToMessage } from './files/sharedFiles.ts'
import { startHeaderSync } from './headerSync.ts'
import { parseDeepLink } from './links/deepLinks.ts'
import { installLinkClickHandler } from './links/installLinkClickHandler.ts'
import { openDeepLink } from './links/openDeepLink.ts'
import { rememberOpenedUrl, wasUrlOpened } from './links/openedUrls.ts'
import { loadAppPage } from './page.ts'
import { registerPushListeners, registerForPushIfAllowed } from './push.ts'
import { startRealtimeClient } from './realtime.ts'
import { refreshOnResume } from './refreshOnResume.ts'
import { installMobileFetch } from './requests/installMobileFetch.ts'
import { showConnectionNotice } from './screens/connectionNotice.ts'
import { showPushPrimer } from './screens/pushPrimer.ts'
import { showSignIn } from './screens/signIn.ts'
import { handleAuthCallback } from './session/authCallback.ts'
import { applySessionData, requestSessionData } from './session/bootstrap.ts'
import { getAccessToken } from './session/identity.ts'
import { clearStorageIfUserChanged } from './session/clearBrowserStorage.ts'
import { shell } from './state.ts'
import { addThemeStyleSheet } from './theme.ts'

const SESSION_ENDED = 'Your mobile session ended. Please sign in again.'
const LINK_FAILED = 'Quorvin could not open that link.'
const PRIMER_DELAY_MS = 1200

/** Starts the phone app: shows the sign-in screen or loads the web app. */
export async function bootShell(): Promise<void> {
  window.addEventListener('offline', () => showConnectionNotice('offline'))
  window.addEventListener('online', () => void refreshOnResume())
  await device.secrets.setUp()
  await device.secrets.remove('biometric_enabled')
  // Listen for links that open the app, even while offline: after a later sign-in, the browser
  // returns to the app through such a link.
  await registerDeviceListeners()
  if (!navigator.onLine) {
    showSignIn()
    return showConnectionNotice('offline')
  }
  await registerPushListeners()

  const launchUrl = await getUnopenedLaunchUrl()
  if (!(await getAccessToken())) {
    // `handleAuthCallback` either shows an error message or reloads the page with the new session.
    if (launchUrl && (await handleAuthCallback(launchUrl))) return rememberOpenedUrl(launchUrl)
    // This only stores the link, which `openPendingLinksAndSharedFiles` opens after the sign-in.
    if (launchUrl) await openDeepLink(launchUrl)
    return showSignIn()
  }

  installMobileFetch()
  const response = await requestSessionData()
  // A link may have opened another page during the request.
  if (shell.isLeaving) return
  if ([401, 403].includes(response.status)) {
    await device.secrets.remove('access_token')
    return showSignIn(SESSION_ENDED)
  }
  if (!response.ok) throw new Error(`Bootstrap failed (${response.status})`)
  await loadWebApp((await response.json()) as SessionData)
  await openPendingLinksAndSharedFiles(launchUrl)
}

async function registerDeviceListeners(): Promise<void> {
  await device.lifecycle.onOpenedUrl((url) => void handleAuthCallbackOrDeepLink(url))
  await device.lifecycle.onForeground(() => void refreshSessionAndAttachSharedFiles())
  await device.lifecycle.onBack(() => {
    if (!shell.isAppLoaded || !goBackOneLevel()) void device.lifecycle.leave()
  })
  await device.browser.onFinished(() => {
    if (!shell.hasOpenedWebsite) return
    shell.hasOpenedWebsite = false
    void refreshOnResume()
  })
}

async function handleAuthCallbackOrDeepLink(url: string): Promise<void> {
  try {
    if (!(await handleAuthCallback(url))) await openDeepLink(url)
  } catch {
    showSignIn(LINK_FAILED)
  }
}

async function getUnopenedLaunchUrl(): Promise<string | null> {
  const url = await device.lifecycle.launchUrl()
  return url && !(await wasUrlOpened(url)) ? url : null
}

/** Prepares everything that the web app reads when it starts, and then loads it. */
async function loadWebApp(sessionData: SessionData): Promise<void> {
  applySessionData(sessionData)
  clearStorageIfUserChanged()
  // If the system has restarted the app, the native host keeps the result of the camera or scanner
  // until there is a listener. Don't listen earlier: if the start fails, the page reloads and the
  // result would be lost.
  await device.lifecycle.onRestored((result) => {
    shell.wasRestored = true
    void attachRecoveredPhotoOrScan(result)
  })
  await installReceiptScanner()
  window.QuorvinMobile = bridge
  document.documentElement.dataset['qvNativeView'] = 'app'
  if (sessionData.themeCss) addThemeStyleSheet(sessionData.themeCss)
  installLinkClickHandler()
  startRealtimeClient()
  await import('../app/mount.ts')
  shell.isAppLoaded = true
  startHeaderSync()
  void registerForPushIfAllowed().catch(() => {})
}

/**
 * Opens receipts, links and shared files that arrived before the web app was ready. If no link was
 * opened, offers push notifications.
 */
async function openPendingLinksAndSharedFiles(launchUrl: string | null): Promise<void> {
  openExpensesWithReceipts()
  if (launchUrl && (await openLaunchLink(launchUrl))) return
  const linkOpenedBeforeSignIn = await device.secrets.read('pending_deep_link')
  if (linkOpenedBeforeSignIn?.startsWith('./?')) {
    await device.secrets.remove('pending_deep_link')
    return loadAppPage(linkOpenedBeforeSignIn)
  }
  await attachSharedFilesToMessage()
  setTimeout(() => void showPushPrimer().catch(() => {}), PRIMER_DELAY_MS)
}

async function openLaunchLink(url: string): Promise<boolean> {
  const link = parseDeepLink(url, device.platform)
  if (!link || link.share) return false
  if (!shell.wasRestored) return openDeepLink(url)
  // If the system has closed and restored the app, it still reports the link of its first launch.
  // Don't open this link again: the page would reload and lose the restored photo or scan.
  await rememberOpenedUrl(url)
  return false
}
