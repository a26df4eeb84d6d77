/*
 * Shows a notice that offers to turn on notifications, unless it was closed before or the
 * permission can't be asked for. Success and dismissal end in the same function, which removes the
 * notice and remembers that it was seen.
 */
import { keepNoticeAboveComposer } from '../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { localStore } from '../../lib/storage.ts'
import { device } from '../device/native.ts'
import { enablePush, canAskForPermission } from '../push.ts'
import { createElement, createAsyncButton } from './element.ts'
import './push-primer.css'

const SEEN_KEY = 'qv_push_primer_seen'
const REASON = 'Enable notifications for reminders, briefings, and important updates.'
const FAILED = 'Notifications could not be enabled. Please try again.'

/** Explains, only once, what notifications are for before the system asks for permission. */
export async function showPushPrimer(): Promise<void> {
  if (localStore.read(SEEN_KEY) || !canAskForPermission(await device.push.permission())) return
  // Checked after the last `await`, so that two overlapping calls can't both add a notice.
  if (document.querySelector('.qv-mobile-push-primer')) return
  document.body.append(createPushPrimer())
}

function createPushPrimer(): HTMLElement {
  const reason = createElement('p', {}, REASON)
  // A failure is handled here, so the promise still resolves and `createAsyncButton` lets the user
  // click again.
  const enable = createAsyncButton({ class: 'qv-button', 'data-tone': 'primary' }, 'Enable', () =>
    enablePush().then(closePushPrimer, () => {
      reason.textContent = FAILED
    }),
  )
  const close = createElement(
    'button',
    {
      type: 'button',
      class: 'qv-icon-action',
      'aria-label': 'Not now',
      onclick: closePushPrimer,
    },
    '×',
  )
  const primer = createElement(
    'aside',
    { class: 'qv-mobile-push-primer' },
    createElement('div', {}, createElement('strong', {}, 'Let me keep an eye on things.'), reason),
    enable,
    close,
  )
  const stopPositioning = keepNoticeAboveComposer(primer)

  // Enabling that fails doesn't get here, so the notice stays open and isn't marked as seen.
  function closePushPrimer() {
    stopPositioning()
    localStore.write(SEEN_KEY, '1')
    primer.remove()
  }
  return primer
}
