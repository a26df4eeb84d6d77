import { getPageLayerStack } from '../../kit/page/layers.ts'
import { refreshOnResume } from '../refreshOnResume.ts'
import { createElement, createAsyncButton } from './element.ts'
import './connection-notice.css'

const ID = 'qv-connection-notice'
/**
 * CSS variable with the height of the notice about connection problems. Everything at the top of
 * the screen moves down by this height.
 */
const HEIGHT = '--qv-notice-height'
const MARGIN = 8
const { documentElement: page } = document
const MESSAGES = {
  offline: ['No internet connection', 'Connect to the internet to continue.'],
  unreachable: ['Quorvin could not connect', 'Please try again in a moment.'],
} as const

let currentNotice: { notice: HTMLElement; remove: () => void } | null = null

export function showConnectionNotice(
  problem: keyof typeof MESSAGES = navigator.onLine ? 'unreachable' : 'offline',
): void {
  currentNotice ??= renderConnectionNotice()
  const { notice } = currentNotice
  const [title, text] = MESSAGES[problem]
  notice.querySelector('strong')!.textContent = title
  notice.querySelector('p')!.textContent = text
  page.style.setProperty(HEIGHT, `${MARGIN + notice.offsetHeight}px`)
}

export function hideConnectionNotice(): void {
  currentNotice?.remove()
  currentNotice = null
}

function renderConnectionNotice() {
  const notice = createElement(
    'aside',
    { id: ID, class: 'qv-mobile-connection', role: 'alert' },
    createElement('div', {}, createElement('strong'), createElement('p')),
    createAsyncButton({ class: 'qv-button', 'data-tone': 'secondary' }, 'Retry', refreshOnResume),
  )
  // A modal dialog blocks clicks on the rest of the page. While one is open, move the notice into
  // it.
  const layers = getPageLayerStack()
  const moveNoticeIntoTopDialogOrPage = () => {
    const host = layers.getHostElement()
    if (notice.parentElement !== host) host.append(notice)
  }
  moveNoticeIntoTopDialogOrPage()
  const unsubscribe = layers.subscribe(moveNoticeIntoTopDialogOrPage)
  const removeConnectionNotice = () => {
    unsubscribe()
    notice.remove()
    page.style.removeProperty(HEIGHT)
  }
  return { notice, remove: removeConnectionNotice }
}
