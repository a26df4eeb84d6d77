import { device } from '../device/native.ts'
import { startSignIn } from '../session/startSignIn.ts'
import { webOrigin } from '../settings.ts'
import { shell } from '../state.ts'
import { element } from './element.ts'
import '../../kit/ui/controls/button.css'
import './sign-in.css'

const NOT_OPENED =
  'Quorvin could not open secure sign-in. Please check your connection and try again.'
const NO_PAGE = 'Quorvin could not open that page. Please check your connection and try again.'

const WORDS = {
  existing: { button: 'Sign in', note: 'Sign in with your existing Quorvin account.' },
  anyone: {
    button: 'Sign in or create an account',
    note: 'Welcome back. Sign in securely to pick up where you left off.',
  },
}

/** Takes the page's place, but never that of the running app: there the message is an alert. */
export function showSignIn(message = ''): void {
  if (shell.isAppLoaded) {
    if (message) window.alert(message)
    return
  }
  document.documentElement.removeAttribute('data-qv-native-view')
  document.getElementById('root')?.replaceChildren(signInScreen(message))
}

function signInScreen(message: string): HTMLElement {
  const words = device.platform === 'android' ? WORDS.existing : WORDS.anyone
  return element(
    'main',
    { class: 'qv-mobile-signin' },
    element(
      'div',
      { class: 'qv-mobile-signin-card' },
      element('img', {
        class: 'qv-mobile-mark',
        src: './quorvin-icon.png',
        alt: '',
        'aria-hidden': 'true',
      }),
      element('h1', {}, 'Quorvin AI'),
      ...(message ? [element('p', { class: 'qv-mobile-error', role: 'alert' }, message)] : []),
      signInButton(words.button),
      element('small', {}, words.note),
      element(
        'p',
        { class: 'qv-mobile-legal' },
        'By continuing, you agree to Quorvin’s ',
        legalLink('/terms', 'Terms of Service'),
        ' and acknowledge our ',
        legalLink('/privacy-policy', 'Privacy Policy'),
        '.',
      ),
    ),
  )
}

function signInButton(label: string): HTMLElement {
  const button = element(
    'button',
    {
      id: 'qv-mobile-signin-button',
      class: 'qv-button',
      type: 'button',
      'data-tone': 'primary',
      onclick: () => void press(),
    },
    label,
  )
  /** A second press would make new secrets, and the first sign-in could no longer be completed. */
  async function press() {
    button.disabled = true
    try {
      await startSignIn()
    } catch (error) {
      if ((error as { code?: unknown } | null)?.code !== 'AUTH_CANCELLED') showSignIn(NOT_OPENED)
    } finally {
      button.disabled = false
    }
  }
  return button
}

/** The web view stays where it is: the page opens in the in-app browser. */
function legalLink(path: string, words: string): HTMLElement {
  const link = element('a', { href: webOrigin + path, 'data-legal-path': path }, words)
  link.addEventListener('click', (event) => {
    event.preventDefault()
    device.browser.open(webOrigin + path).catch(() => window.alert(NO_PAGE))
  })
  return link
}
