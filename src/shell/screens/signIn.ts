import { getPageLayerStack } from '../../kit/page/layers.ts'
import { device } from '../device/native.ts'
import { startSignIn } from '../session/startSignIn.ts'
import { webOrigin } from '../settings.ts'
import { shell } from '../state.ts'
import { removeThemeStyleSheet } from '../theme.ts'
import { createElement, createAsyncButton } from './element.ts'
import '../../kit/ui/controls/button.css'
import './sign-in.css'

const NOT_OPENED =
  'Quorvin could not open secure sign-in. Please check your connection and try again.'
const NO_PAGE = 'Quorvin could not open that page. Please check your connection and try again.'

const TEXTS = {
  existing: { button: 'Sign in', note: 'Sign in with your existing Quorvin account.' },
  anyone: {
    button: 'Sign in or create an account',
    note: 'Welcome back. Sign in securely to pick up where you left off.',
  },
}

/**
 * Shows the sign-in screen. If the app is already running, it isn't replaced: the message is shown
 * as an alert.
 */
export function showSignIn(message = ''): void {
  if (shell.isAppLoaded) {
    if (message) window.alert(message)
    return
  }
  replaceAppWithScreen(createSignInScreen({ message }))
}

/** Shows a progress message on the sign-in screen while the service is checking the sign-in. */
export function showSigningInScreen(): void {
  if (!shell.isAppLoaded) replaceAppWithScreen(createSignInScreen({ wait: 'Signing in…' }))
}

/** Covers the app until the page has reloaded. Looks like the sign-in screen that appears next. */
export function showSigningOutScreen(): void {
  const wait = 'Signing out…'
  const screen = createSignInScreen({ wait })
  screen.inert = true
  const cover = createElement('dialog', { class: 'qv-mobile-cover', 'aria-label': wait }, screen)
  removeThemeStyleSheet()
  document.body.append(cover)
  cover.showModal()
  getPageLayerStack().add({ element: cover, isModal: true, onEscape: () => {} })
}

function replaceAppWithScreen(screen: HTMLElement): void {
  document.documentElement.removeAttribute('data-qv-native-view')
  // Remove the theme, because it belongs to an account and no one is signed in here.
  removeThemeStyleSheet()
  const root = document.getElementById('root')
  const hadFocus = root?.contains(document.activeElement)
  root?.replaceChildren(screen)
  if (hadFocus) document.getElementById(BUTTON.id)?.focus()
}

/**
 * Creates the sign-in screen. If `wait` is set, its button shows this label and can't be clicked.
 */
function createSignInScreen({ message = '', wait: waitingLabel = '' }): HTMLElement {
  const texts = device.platform === 'android' ? TEXTS.existing : TEXTS.anyone
  return createElement(
    'main',
    { class: 'qv-mobile-signin' },
    createElement(
      'div',
      { class: 'qv-mobile-signin-card' },
      createElement('img', {
        class: 'qv-mobile-mark',
        src: './quorvin-icon.png',
        alt: '',
        'aria-hidden': 'true',
      }),
      createElement('h1', {}, 'Quorvin AI'),
      ...(message
        ? [createElement('p', { class: 'qv-mobile-error', role: 'alert' }, message)]
        : []),
      waitingLabel ? createDisabledButton(waitingLabel) : createSignInButton(texts.button),
      createElement('small', {}, texts.note),
      createElement(
        'p',
        { class: 'qv-mobile-legal' },
        'By continuing, you agree to Quorvin’s ',
        createLegalLink('/terms', 'Terms of Service'),
        ' and acknowledge our ',
        createLegalLink('/privacy-policy', 'Privacy Policy'),
        '.',
      ),
    ),
  )
}

const BUTTON = {
  id: 'qv-mobile-signin-button',
  class: 'qv-button',
  type: 'button',
  'data-tone': 'primary',
}

const createDisabledButton = (label: string) =>
  createElement('button', { ...BUTTON, 'aria-disabled': 'true' }, label)

/**
 * Creates the button that starts the sign-in. The button ignores further clicks while the sign-in
 * starts, because each start creates new secrets, and an earlier sign-in could then no longer be
 * completed.
 */
const createSignInButton = (label: string) =>
  createAsyncButton(BUTTON, label, () =>
    startSignIn().catch((error: unknown) => {
      if ((error as { code?: unknown } | null)?.code !== 'AUTH_CANCELLED') showSignIn(NOT_OPENED)
    }),
  )

/**
 * Creates a link to a legal page. It opens in the in-app browser, so that the web view keeps the
 * sign-in screen.
 */
function createLegalLink(path: string, label: string): HTMLElement {
  const link = createElement('a', { href: webOrigin + path, 'data-legal-path': path }, label)
  link.addEventListener('click', (event) => {
    event.preventDefault()
    device.browser.open(webOrigin + path).catch(() => window.alert(NO_PAGE))
  })
  return link
}
