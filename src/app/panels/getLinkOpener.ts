import { parseNumericId } from '../../lib/read.ts'
import { getNativeBridge } from '../../lib/session.ts'
import { isSafeLinkHref, shellAssetUrl } from '../../lib/urls.ts'
import type { App } from '../state/app.ts'
import { showChatAndNavigate, openThread } from './showChatAndNavigate.ts'
import { openPanelOrDialog } from './openPanelOrDialog.ts'
import { canOpenDestination } from './destinations.ts'
import {
  getTourOrTutorialsFromUrl,
  getPanelsFromUrl,
  getReviewPanelFromUrl,
} from './panelsFromUrl.ts'

/** URL paths of the app's own page. */
const APP_PATHS: readonly string[] = ['/v2/chat', '/']

/**
 * Returns a function that opens an address, without a reload if it is within the app. Returns
 * undefined if the address is unsafe or unknown.
 */
export function getLinkOpener(app: App, address: string): (() => void) | undefined {
  // Resolve the address against the service's URL, because the phone app's page is served from the
  // phone itself.
  const appUrl = new URL(shellAssetUrl('/v2/chat'), location.href)
  if (!isSafeLinkHref(address) || !URL.canParse(address, appUrl.href)) return undefined
  const url = new URL(address, appUrl)
  if (url.origin === appUrl.origin && APP_PATHS.includes(url.pathname))
    return getNavigationForQuery(app, url.searchParams)
  if (url.origin === appUrl.origin && url.pathname === '/help')
    return () => openPanelOrDialog(app, { panel: 'help' })
  return /^https?:$/.test(url.protocol) ? () => navigateToPage(url.href) : undefined
}

function getNavigationForQuery(app: App, query: URLSearchParams): (() => void) | undefined {
  if (query.size === 0) return () => showChatAndNavigate(app, app.chat.closeView)
  // These are separate functions because `openFromUrl`, which runs at startup, treats them
  // differently.
  const candidates = [
    ...getPanelsFromUrl(app, query),
    getTourOrTutorialsFromUrl(query),
    getReviewPanelFromUrl(query),
  ]
  const destination = candidates.find(
    (candidate) => candidate !== null && canOpenDestination(app, candidate),
  )
  if (destination) return () => openPanelOrDialog(app, destination)
  if (query.get('new') === '1') return () => showChatAndNavigate(app, () => app.chat.startNew())
  const threadId = parseNumericId(query.get('thread'))
  return threadId ? () => openThread(app, threadId) : undefined
}

function navigateToPage(address: string) {
  const bridge = getNativeBridge()
  if (bridge) bridge.navigate(address)
  else location.assign(address)
}
