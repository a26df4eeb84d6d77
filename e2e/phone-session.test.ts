/*
 * Drives the phone app in a Playwright page and checks signing in, keeping and ending a session,
 * and coping with a lost connection. Most tests stage unusual answers at the service (errors,
 * dropped connections, held replies), start the phone with chosen stored values, act as the user,
 * and then check the screen, the stored values and the recorded requests. What must affect the
 * start, such as a staged bootstrap answer or an init script, has to be in place before the phone
 * starts. Request counts accumulate within a test, so later expected counts include earlier
 * requests.
 */
import { createHash } from 'node:crypto'
import type { Page } from '@playwright/test'
import { expect, test } from './phone.ts'
import { answerBrowserDialogs, openToolFromMenu, clickButton } from './user.ts'

/**
 * The same "METHOD path" string is used both to stage an answer and to look up recorded requests,
 * so the two can't drift apart.
 */
const EXCHANGE = 'POST /api/mobile/auth/exchange'
const BOOTSTRAP = 'GET /api/mobile/bootstrap'

/**
 * The space after “Sign” matters: the pattern matches “Sign in or create an account” but not
 * “Signing in…”, so this locator finds nothing while the button shows its progress label.
 */
const getSignInButton = (page: Page) => page.getByRole('button', { name: /^Sign in/ })
const getMessageField = (page: Page) => page.getByRole('textbox', { name: /^Message/ })
const getConnectionNotice = (page: Page) => page.locator('#qv-connection-notice')

/**
 * Starts waiting for the popup before clicking, because a popup that opens between the click and
 * the wait would be missed. The callback address is read from the link without following it. A
 * test can therefore either click the link like a user or deliver the address itself, later, twice
 * or altered.
 */
async function openSignInPage(page: Page) {
  const [browser] = await Promise.all([page.waitForEvent('popup'), getSignInButton(page).click()])
  const link = browser.getByRole('link', { name: /^Continue/ })
  return { browser, link, callback: (await link.getAttribute('href'))! }
}

/**
 * Simulates an offline device. The state is kept in the session storage, so that it survives a
 * reload.
 */
async function goOffline(page: Page) {
  // The init script runs before the page's own scripts on each load. The getter reads the session
  // storage at each access, so removing the “offline” entry changes navigator.onLine at once,
  // without a reload.
  await page.addInitScript(() => {
    const get = () => !sessionStorage.getItem('offline')
    Object.defineProperty(navigator, 'onLine', { get })
    // Only the first load switches the device to offline. Without the “started” marker, a reload
    // after the connection has been restored would take it offline again.
    if (!sessionStorage.getItem('started')) sessionStorage.setItem('offline', '1')
    sessionStorage.setItem('started', '1')
  })
}

test('signing in to the phone app accepts only the callback of its own request, and only once', async ({
  page,
  phone,
  service,
}) => {
  await phone.start()
  const { browser, callback } = await openSignInPage(page)
  // Only the state parameter is changed, so a refusal must come from comparing the state. It has
  // to happen before the service is contacted, hence the expected count of zero exchanges.
  const foreign = callback.replace(/state=[^&]+/, 'state=foreign')
  await page.evaluate((url) => window.phone.open(url), foreign)
  await expect(page.getByRole('alert')).toContainText('could not verify')
  expect(await service.getRequests(EXCHANGE)).toHaveLength(0)

  // Read while the popup is still open, since a successful sign-in is expected to close it.
  const challenge = new URL(browser.url()).searchParams.get('code_challenge')
  // Both calls are made in one go without waiting for the first, so the second callback arrives
  // while the first may still be in progress. One exchange in total shows that the app has
  // redeemed the callback once.
  await page.evaluate((url) => [url, url].forEach(window.phone.open), callback)
  await expect(getMessageField(page)).toBeVisible()
  const exchanges = await service.getRequests(EXCHANGE)
  expect(exchanges).toHaveLength(1)
  const { code_verifier: verifier } = exchanges[0]!.body as { code_verifier: string }
  // This is the S256 rule of PKCE: the challenge is the base64url form of the verifier's SHA-256
  // hash. It ties the verifier sent in the exchange to the sign-in page that was opened before.
  expect(createHash('sha256').update(verifier).digest('base64url')).toBe(challenge)
  expect(browser.isClosed()).toBe(true)
  expect(await phone.getStoredValue('auth_verifier')).toBeNull()

  // Removing the stored token makes the reloaded app start signed out, so that the used callback
  // is replayed where a sign-in would be possible. It must then cause neither an error nor another
  // exchange.
  await page.evaluate(() =>
    caches.open('phone').then((shelf) => shelf.delete('/phone/access_token')),
  )
  await page.reload()
  await page.evaluate((url) => window.phone.open(url), callback)
  await expect(getSignInButton(page)).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)
  expect(await service.getRequests(EXCHANGE)).toHaveLength(1)
})

test('signing in to the phone app works even if the phone has closed the app while the sign-in page was open', async ({
  page,
  phone,
  service,
}) => {
  await phone.start()
  const { browser, callback } = await openSignInPage(page)
  await browser.close()
  // The restarted app gets the same callback under two keys. The count below shows that this still
  // leads to a single exchange.
  await phone.start({ 'launch-url': callback, 'opened-url': callback })
  await expect(getMessageField(page)).toBeVisible()
  expect(await service.getRequests(EXCHANGE)).toHaveLength(1)

  // Signing in must also work if the phone still has an expired session.
  await phone.start({ access_token: '' })
  const second = await openSignInPage(page)
  await second.browser.close()
  // Staged after the sign-in page has been opened, so that the two refusals are there for the
  // restart with the old token.
  await service.stageResponse(BOOTSTRAP, { status: 419, times: 2 })
  const url = second.callback
  await phone.start({ access_token: 'old', 'launch-url': url, 'opened-url': url })
  await expect(getMessageField(page)).toBeVisible()
  expect(await service.getRequests(EXCHANGE)).toHaveLength(2)

  // When the next user signs in, the phone still reports the old callback, which must be ignored.
  await page.evaluate(() => void window.QuorvinMobile?.logout())
  await (await openSignInPage(page)).link.click()
  await expect(getMessageField(page)).toBeVisible()
  // The three exchanges are the first sign-in, the one that replaced the expired session, and this
  // one. If the old callback had been redeemed again, there would be four.
  expect(await service.getRequests(EXCHANGE)).toHaveLength(3)
})

test('signing in to the phone app shows an error if the account isn’t available', async ({
  page,
  phone,
}) => {
  // Delays reading the launch address by 300 ms, while the opened address is available
  // immediately. The app thus gets the same failed callback at two different times, and the later
  // one must not replace the message of the first.
  await page.addInitScript(() => {
    const { match } = Cache.prototype
    // Must be a regular function, because the original method needs the cache on which it was
    // called as its “this”.
    Cache.prototype.match = async function (key) {
      if (key === '/phone/launch-url') await new Promise((done) => setTimeout(done, 300))
      return match.call(this, key)
    }
  })
  const url = 'quorvin://auth/callback?error=account_unavailable&state=ours'
  // The stored state equals the one in the address, so the app treats the callback as its own and
  // reports the account error instead of a failed verification.
  const secrets = { auth_state: 'ours', auth_verifier: 'verifier' }
  await phone.start({ ...secrets, 'launch-url': url, 'opened-url': url })
  // The wait is longer than the 300 ms delay. Without it, the check could pass on the first
  // message before the delayed address has been handled.
  await page.waitForTimeout(600)
  await expect(page.getByRole('alert')).toContainText('not currently available in Quorvin')
  expect(await phone.getStoredValue('auth_state')).toBeNull()
})

test('when the user returns from the sign-in page, the phone app shows “Signing in…” until the sign-in is complete', async ({
  page,
  phone,
  service,
}) => {
  await phone.start()
  // The reply is held until it is released by its label, which keeps the app in the “Signing in…”
  // state long enough to check it.
  await service.stageResponse(EXCHANGE, {
    hold: 'exchange',
    status: 422,
    body: { error: 'Too <b>late</b>.' },
  })
  await (await openSignInPage(page)).link.click()
  await expect(page.getByRole('button', { name: 'Signing in…' })).toBeDisabled()
  await service.release('exchange')
  // The tags must appear literally. If the app inserted the message as HTML, the text would be
  // “Too late.” and the check would fail.
  await expect(page.getByRole('alert')).toHaveText('Too <b>late</b>.')
  // Finding the button by this locator also shows that its label has changed back from “Signing
  // in…”.
  await expect(getSignInButton(page)).toBeEnabled()
})

test('the phone app sends its access token only to the service, and never sends cookies', async ({
  page,
  phone,
}) => {
  // Records the host and token of requests as the page issues them, including those to other
  // hosts. The listener is registered before the start so that the first requests are covered too.
  const tokens: [string, string | undefined][] = []
  page.on('request', (request) => {
    tokens.push([new URL(request.url()).host, request.headers()['authorization']])
  })
  await page.route('https://elsewhere.example/**', (route) => route.fulfill({ status: 204 }))
  await phone.startSignedIn()
  await getMessageField(page).fill('demo json')
  await getMessageField(page).press('Enter')
  await expect(page.getByRole('main')).toContainText('demo json')
  // Covers three ways to call fetch: an address on another host, a relative path to a file of the
  // app, and a Request object with an absolute address on the page's own origin. The last one must
  // reach the service with its body intact.
  await page.evaluate(async () => {
    await fetch('https://elsewhere.example/api/tasks', { mode: 'no-cors' })
    await fetch('./quorvin-icon.png')
    await fetch(new Request(`${location.origin}/api/client-error`, { method: 'POST', body: '{}' }))
  })

  const requests = await phone.getRequests()
  // Guards against an empty check: with no recorded requests, the search for cookies below would
  // succeed without proving anything.
  expect(requests.length).toBeGreaterThan(5)
  expect(requests.filter(({ headers }) => headers['cookie'])).toEqual([])
  const bearers = requests.map(({ headers }) => headers['authorization'])
  // Comparing sets requires the same token on every recorded request. A single request without one
  // would add undefined to the set and fail the test.
  expect(new Set(bearers)).toEqual(new Set(['Bearer local-test']))
  expect(requests).toContainEqual(
    expect.objectContaining({ path: '/api/client-error', body: '{}' }),
  )
  // Keeps requests to the other host and to the page's own host. Neither may receive the token,
  // not even when the app loads its own files.
  const elsewhere = tokens.filter(
    ([host]) => /elsewhere/.test(host) || host === new URL(page.url()).host,
  )
  expect(elsewhere.length).toBeGreaterThan(3)
  expect(elsewhere.filter(([, token]) => token)).toEqual([])
})

test('the phone app shows a connection notice after a failed request, but not after a canceled one', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  /**
   * Sends a request. Returns its status and the connection notice at that moment, because other
   * requests may remove the notice soon.
   */
  const sendRequest = (stopped = false) =>
    page.evaluate(async (isStopped) => {
      const signal = isStopped ? AbortSignal.timeout(50) : null
      // A canceled and a failed request both give status 0, so the notice is what distinguishes
      // them in the results.
      const status = await fetch('/api/csrf-token', { signal }).then(
        (answer) => answer.status,
        () => 0,
      )
      const notice = document.querySelector('#qv-connection-notice strong')
      return { status, notice: notice?.textContent ?? null }
    }, stopped)
  // This reply isn't released, so the request can end only through its 50 ms timeout.
  await service.stageResponse('GET /api/csrf-token', { hold: 'for ever' })
  expect(await sendRequest(true)).toEqual({ status: 0, notice: null })
  // If the canceled request didn't reach the service, its staged response is left and would answer
  // the next request.
  await service.clearStagedResponses()
  await service.stageResponse('GET /api/csrf-token', { drop: true })
  expect(await sendRequest()).toEqual({ status: 0, notice: 'Quorvin could not connect' })
  // The dropped reply was used up by the previous request, so this one gets a normal answer, which
  // must remove the notice.
  expect(await sendRequest()).toEqual({ status: 200, notice: null })

  await service.stageResponse('GET /api/csrf-token', { status: 428 })
  // The app is expected to reload the page on status 428. The reload can interrupt the evaluation
  // that sent the request, so its error is ignored; otherwise it would fail the test although the
  // page has loaded.
  await Promise.all([page.waitForEvent('load'), sendRequest().catch(() => {})])
})

test.describe('iPhone', () => {
  test.use({ userAgent: 'iPhone' })

  test('on an iPhone, a canceled sign-in shows no error and can be repeated', async ({
    page,
    phone,
  }) => {
    await phone.start()
    await expect(getSignInButton(page)).toHaveText('Sign in or create an account')
    // Closing the popup without following its link stands for the cancellation. The button is
    // disabled while the popup is open and must become usable again for the second attempt.
    const { browser } = await openSignInPage(page)
    await expect(getSignInButton(page)).toBeDisabled()
    await browser.close()
    await expect(getSignInButton(page)).toBeEnabled()
    await expect(page.getByRole('alert')).toHaveCount(0)

    await (await openSignInPage(page)).link.click()
    await expect(getMessageField(page)).toBeVisible()
  })
})

test('if the phone app was started offline, it opens when the connection is restored', async ({
  page,
  phone,
}) => {
  await goOffline(page)
  await phone.startSignedIn()
  await expect(getSignInButton(page)).toBeVisible()
  await expect(getConnectionNotice(page)).toContainText('No internet connection')
  // The device is still offline at this point, so retrying must leave the notice in place.
  await getConnectionNotice(page).getByRole('button', { name: 'Retry' }).click()
  await expect(getConnectionNotice(page)).toBeVisible()
  // The stored state is changed before the event is sent, because a listener that reads
  // navigator.onLine during the event would otherwise still see the device as offline.
  await page.evaluate(() => {
    sessionStorage.removeItem('offline')
    dispatchEvent(new Event('online'))
  })
  await expect(getMessageField(page)).toBeVisible()
  await expect(getConnectionNotice(page)).toHaveCount(0)
})

test('if the connection is lost and restored while the phone app starts, the app continues automatically', async ({
  page,
  phone,
  service,
}) => {
  await service.stageResponse(BOOTSTRAP, { hold: 'start' })
  await phone.startSignedIn()
  // Makes sure that the first request is under way before the connection is lost. The final count
  // of one then shows that the app has continued with this request instead of sending another.
  await expect.poll(() => service.getRequests(BOOTSTRAP)).toHaveLength(1)
  await page.evaluate(() => dispatchEvent(new Event('offline')))
  await expect(getConnectionNotice(page)).toBeVisible()
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(getConnectionNotice(page)).toHaveCount(0)
  await service.release('start')
  await expect(getMessageField(page)).toBeVisible()
  expect(await service.getRequests(BOOTSTRAP)).toHaveLength(1)
})

test('the phone app’s connection notice covers no buttons, and can be used while a dialog is open', async ({
  page,
  phone,
}) => {
  await page.setViewportSize({ width: 390, height: 1000 })
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  // Unlike goOffline, this takes effect in the page that is already loaded. The getter must be
  // replaced before the offline event is sent.
  await page.evaluate(() => {
    let isOnline = false
    Object.defineProperty(navigator, 'onLine', { get: () => isOnline })
    // Prevent automatic reconnects until this click. Otherwise any response that arrives earlier
    // would remove the notice.
    const reconnect = ({ target }: Event) => {
      // Once true, the value stays true, so clicks on other buttons can't take the device offline
      // again.
      isOnline ||= (target as Element).textContent === 'Retry'
    }
    // A press comes before its click, and capturing on the window comes before handlers on the
    // button. The device is therefore online by the time the app handles the click on “Retry”.
    addEventListener('pointerdown', reconnect, { capture: true })
  })
  await page.evaluate(() => dispatchEvent(new Event('offline')))
  await clickButton(page, 'Open tools and settings')
  await clickButton(page, 'Logout')
  const dialog = page.getByRole('dialog')
  // The text is looked for inside the dialog, so the notice has to be part of it while it is open.
  // After “Cancel”, the notice must still be visible on the page.
  await expect(dialog).toContainText('No internet connection')
  await clickButton(dialog, 'Cancel')
  await expect(dialog).toBeHidden()
  await expect(getConnectionNotice(page)).toBeVisible()
  await clickButton(page, 'Logout')
  await clickButton(getConnectionNotice(page), 'Retry')
  await expect(getConnectionNotice(page)).toBeHidden()
  // Retrying must remove the notice without closing the dialog in which it was used.
  await expect(dialog).toBeVisible()
})

test('a user who has started the phone app offline can sign in as soon as the connection is restored', async ({
  page,
  phone,
}) => {
  await goOffline(page)
  await phone.start()
  // Clicked directly, because openSignInPage would wait for a popup, whereas here the notice is
  // expected.
  await getSignInButton(page).click()
  await expect(getConnectionNotice(page)).toContainText('No internet connection')
  await page.evaluate(() => {
    sessionStorage.removeItem('offline')
    dispatchEvent(new Event('online'))
  })
  await expect(getConnectionNotice(page)).toHaveCount(0)
  await (await openSignInPage(page)).link.click()
  await expect(getMessageField(page)).toBeVisible()
})

test('when its session has expired, the phone app shows the sign-in screen', async ({
  page,
  phone,
  service,
}) => {
  await service.stageResponse(BOOTSTRAP, { status: 401 })
  await phone.startSignedIn()
  await expect(page.getByRole('alert')).toHaveText(
    'Your mobile session ended. Please sign in again.',
  )
  expect(await phone.getStoredValue('access_token')).toBeNull()
})

test('if the phone app’s session expires while there is unsaved input, a dialog explains it and lets the user stay', async ({
  page,
  phone,
  service,
}) => {
  // Installed before the app starts, so that its timers run on the controlled clock and a minute
  // can pass without waiting.
  await page.clock.install()
  await phone.startSignedIn()
  // The wait begins before the tool is opened, because the request could otherwise be sent before
  // the test listens for it.
  const visit = page.waitForRequest('**/workspace/visit')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Daily Tasks')
  await visit
  await page.getByRole('textbox', { name: 'New task' }).pressSequentially('Order nails')
  await service.stageResponse('GET /api/heartbeat', { status: 401 })
  // Must be set up before the clock moves. The list is filled as dialogs appear, which is why it
  // is polled below, and the comparison allows exactly one dialog.
  const asked = answerBrowserDialogs(page, 'no')
  await page.clock.fastForward(60_000)
  await expect.poll(() => asked).toEqual([expect.stringContaining('You’ve been signed out.')])
  await expect(page.getByRole('textbox', { name: 'New task' })).toHaveValue('Order nails')
})

test('after the phone app’s session has expired, drafts are kept for the same user but not for another one', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  await page.evaluate(() => sessionStorage.setItem('draft', 'secret'))
  const getDraft = () => page.evaluate(() => sessionStorage.getItem('draft'))
  // Ends the session by refusing the bootstrap request that the app sends when the user returns to
  // it, then signs in through the popup. Waiting for the message field ensures that the draft is
  // read after the sign-in is complete.
  const expireSessionAndSignIn = async () => {
    await service.stageResponse(BOOTSTRAP, { status: 401 })
    await page.evaluate(() => window.phone.comeBack())
    await (await openSignInPage(page)).link.click()
    await expect(getMessageField(page)).toBeVisible()
  }
  await expireSessionAndSignIn()
  expect(await getDraft()).toBe('secret')
  // From here on, the service answers for a different user. The same steps that kept the draft
  // before must now remove it.
  await service.signIn({ user: { id: 12, name: 'Tom Okafor' } })
  await expireSessionAndSignIn()
  expect(await getDraft()).toBeNull()
})

test('if the phone app can’t start, the user can try again or sign in again', async ({
  page,
  phone,
  service,
}) => {
  // The staged error is used up by the start, so the retry gets a normal answer.
  await service.stageResponse(BOOTSTRAP, { status: 500 })
  await phone.startSignedIn()
  await expect(getConnectionNotice(page)).toContainText('Quorvin could not connect')
  await getConnectionNotice(page).getByRole('button', { name: 'Retry' }).click()
  await expect(getMessageField(page)).toBeVisible()

  // If the user signs in again instead of retrying, the existing session is used.
  await service.stageResponse(BOOTSTRAP, { drop: true })
  await page.reload()
  await (await openSignInPage(page)).link.click()
  await expect(getMessageField(page)).toBeVisible()
  expect(await service.getRequests(EXCHANGE)).toEqual([])

  // A new session is created if the existing one has expired, whatever status the service returns.
  await service.stageResponse(BOOTSTRAP, { status: 419, times: 2 })
  await page.reload()
  await (await openSignInPage(page)).link.click()
  await expect(getMessageField(page)).toBeVisible()
  expect(await service.getRequests(EXCHANGE)).toHaveLength(1)
})

test('the sign-in screen of the phone app shows a connection notice while the service can’t be reached', async ({
  page,
  phone,
  service,
}) => {
  await phone.start()
  await expect(getSignInButton(page)).toBeVisible()
  await service.stageResponse('GET /login', { drop: true })
  // Returning to the app makes the sign-in screen contact the service again, which uses up the
  // dropped reply. The retry then succeeds.
  await page.evaluate(() => window.phone.comeBack())
  await expect(getConnectionNotice(page)).toContainText('Quorvin could not connect')
  await getConnectionNotice(page).getByRole('button', { name: 'Retry' }).click()
  await expect(getConnectionNotice(page)).toHaveCount(0)
})

test('returning to the phone app refreshes the session with a single request', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  const theme = await page.locator('#qv-theme').textContent()
  // The service's data is changed after the start, so the new name, CSRF token and theme can reach
  // the page only through a refresh.
  await service.signIn({ csrfToken: 'renewed', personaProfile: { name: 'Juno' } })
  await service.setTheme('light_clean')
  await page.evaluate(() => {
    window.phone.comeBack()
    window.phone.comeBack()
  })
  await expect(page.getByPlaceholder('Message Juno…')).toBeVisible()
  // One request comes from the start and one is shared by both returns. Three would mean that each
  // return has sent its own.
  expect(await service.getRequests(BOOTSTRAP)).toHaveLength(2)
  await expect(page.locator('meta[name="csrf-token"]')).toHaveAttribute('content', 'renewed')
  expect(await page.locator('#qv-theme').textContent()).not.toBe(theme)

  await service.stageResponse(BOOTSTRAP, { status: 403 })
  await page.evaluate(() => window.phone.comeBack())
  await expect(getSignInButton(page)).toBeVisible()
})

test('the phone app applies a new theme of the account immediately', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  const theme = page.locator('#qv-theme')
  const before = await theme.textContent()
  await service.setTheme('light_clean')
  // The event is published again on each attempt, so the test doesn't depend on the page already
  // listening when the first one is sent.
  await expect(async () => {
    await service.publish('account.1', 'theme-changed', {})
    expect(await theme.textContent()).not.toBe(before)
  }).toPass()
})

test('the user can log out of the phone app even if the service can’t be reached', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn({ device_id: 'a-device-that-stays' })
  await expect(getMessageField(page)).toBeVisible()
  // The address contains the open document review. Logging out must remove it.
  await page.evaluate(() => history.replaceState(null, '', './?review=5'))
  await page.evaluate(() => localStorage.setItem('draft', 'secret'))
  // The two requests fail in different ways: one loses its connection, the other gets no answer at
  // all. The sign-in screen can appear only if the app stops waiting for the service by itself.
  await service.stageResponse('DELETE /api/mobile/devices', { drop: true })
  await service.stageResponse('POST /api/mobile/logout', { hold: 'for ever' })
  // Without void, the evaluation would wait for the logout to finish, and the test could miss the
  // “Signing out…” dialog.
  await page.evaluate(() => void window.QuorvinMobile?.logout())
  await expect(page.getByRole('dialog', { name: 'Signing out…' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog', { name: 'Signing out…' })).toBeVisible()
  await expect(getSignInButton(page)).toBeVisible()
  expect(await phone.getStoredValue('access_token')).toBeNull()
  expect(new URL(page.url()).search).toBe('')
  // The device ID must survive the logout, while the token, the address parameters and the draft
  // are removed.
  expect(await phone.getStoredValue('device_id')).toBe('a-device-that-stays')
  expect(await page.evaluate(() => localStorage.getItem('draft'))).toBeNull()
})

test('deleting the account in the phone app signs the user out only if the service has accepted the request', async ({
  page,
  phone,
  service,
}) => {
  await phone.startSignedIn()
  await expect(getMessageField(page)).toBeVisible()
  // Returns the message whether the request succeeds or fails, so each outcome can be checked by
  // its text. The values are passed as an argument because the function runs in the page and can't
  // see the test's variables.
  const deleteAccount = (password: string, scope: string) =>
    page.evaluate(
      ([word, whom]) =>
        window.QuorvinMobile!.deleteAccount(word!, '', whom!).then(
          ({ message }) => message,
          (error: Error) => error.message,
        ),
      [password, scope],
    )
  expect(await deleteAccount('wrong', 'account')).toBe('That password is not correct.')
  await service.stageResponse('DELETE /api/mobile/account', { drop: true })
  expect(await deleteAccount('right', 'account')).toBe('Quorvin could not start account deletion.')
  expect(await deleteAccount('right', 'user')).toContain('was sent to the owner')
  // Checked after three attempts that must keep the session: a wrong password, a dropped
  // connection, and a request with the scope “user”, which is only passed on to the owner. The
  // successful deletion comes last because it removes the token.
  expect(await phone.getStoredValue('access_token')).toBe('local-test')
  expect(await deleteAccount('right', 'account')).toContain('will be deleted')
  expect(await phone.getStoredValue('access_token')).toBeNull()
})
