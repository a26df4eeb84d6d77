import { refreshOnResume } from '../refreshOnResume.ts'
import { element } from './element.ts'
import './connection-notice.css'

const ID = 'qv-connection-notice'
const WORDS = {
  offline: ['No internet connection', 'Connect to the internet to continue.'],
  unreachable: ['Quorvin could not connect', 'Please try again in a moment.'],
} as const

export function showConnectionNotice(offline: boolean): void {
  const notice = document.getElementById(ID) ?? addNotice()
  const [title, text] = WORDS[offline ? 'offline' : 'unreachable']
  notice.querySelector('strong')!.textContent = title
  notice.querySelector('p')!.textContent = text
}

export function hideConnectionNotice(): void {
  document.getElementById(ID)?.remove()
}

function addNotice(): HTMLElement {
  const retry = element(
    'button',
    { type: 'button', class: 'qv-button', 'data-tone': 'secondary', onclick: () => void press() },
    'Retry',
  )
  async function press() {
    retry.disabled = true
    await refreshOnResume()
    retry.disabled = false
  }
  const notice = element(
    'aside',
    { id: ID, class: 'qv-mobile-connection', role: 'alert' },
    element('div', {}, element('strong'), element('p')),
    retry,
  )
  document.body.append(notice)
  return notice
}
