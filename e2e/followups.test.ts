import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { hidePageAndBlockCloseEvents, sendMessage } from './user.ts'

const ADD = 'POST /api/chat/followups'
const HISTORY = 'GET /api/chat/history'
const getMessageField = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const getFollowUp = (page: Page, text: string) =>
  page.locator('[data-qv-followup-message]').filter({ hasText: text })
const getMessageList = (page: Page) => page.locator('.qv-thread-messages')

/**
 * Sends a chat request that runs until `finishJobs` is called, and waits until follow-ups to it can
 * be sent.
 */
async function startChatRequest(page: Page) {
  await page.goto('/')
  await sendMessage(page, 'demo details')
  await expect(page.getByText('You can add details while I’m working.')).toBeVisible()
}

async function sendFollowUp(page: Page, text: string) {
  await getMessageField(page).fill(text)
  await page.getByRole('button', { name: 'Send addition' }).click()
}

const finishChatRequest = async (page: Page, service: ServiceControl) => {
  await service.finishJobs()
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
}

test('a follow-up to a running chat request can be sent again after a failed attempt, and appears only once', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { drop: true })
  await sendFollowUp(page, 'The roof is slate.')
  const notice = page.getByRole('alert').filter({ hasText: 'Your text has been kept.' })
  await expect(notice).toBeVisible()
  await expect(getMessageField(page)).toHaveValue('The roof is slate.')
  await getMessageField(page).press('Enter')
  await expect(getMessageField(page)).toHaveValue('')
  await expect(notice).toBeHidden()
  await expect(getFollowUp(page, 'The roof is slate.')).toHaveCount(1)
  await expect(getMessageList(page)).toContainText("I've received your addition.")
  // The message that confirms the follow-up collapses the steps that were completed before it.
  await expect(getMessageList(page)).not.toContainText('Comparing the three offers…')
  const [lostRequest, repeatedRequest] = (await service.getRequests(ADD)).map(({ body }) => body)
  expect(repeatedRequest).toEqual(lostRequest)

  await finishChatRequest(page, service)
  await expect(getMessageList(page)).toContainText('I included what you added:')
  await expect(getMessageList(page)).not.toContainText("I've received your addition.")
  await page.reload()
  await expect(getMessageList(page)).toContainText('I included what you added:')
  await expect(getFollowUp(page, 'The roof is slate.')).toHaveCount(1)
})

test('several follow-ups to a running chat request that are typed quickly are sent once each', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { hold: 'first' })
  await getMessageField(page).click()
  await page.keyboard.type('Slate.')
  await expect(page.getByRole('button', { name: 'Send addition' })).toBeEnabled()
  // Hold back the polling, too. Otherwise it would report the first follow-up as received before
  // its own response arrives.
  await service.stageResponse('GET /api/chat/followups', { hold: 'first', times: 9 })
  await page.keyboard.type('\nAnn.\nBlu', { delay: 10 })
  await expect(getMessageField(page)).toHaveValue('Slate.\nAnn.\nBlu')
  await service.release('first')
  await expect(getFollowUp(page, 'Ann.')).toBeVisible()
  await expect(getMessageField(page)).toHaveValue('Blu')
  const sent = (await service.getRequests(ADD)).map(({ body }) => body as Record<string, string>)
  expect(sent.map(({ text }) => text)).toEqual(['Slate.', 'Ann.'])
  expect(new Set(sent.map(({ client_id }) => client_id)).size).toBe(2)

  // If a follow-up is rejected, the ones after it aren't sent automatically.
  await service.stageResponse(ADD, { hold: 'refusal', status: 422, body: { message: 'Too late.' } })
  await page.keyboard.type('e.\nTin.\n', { delay: 10 })
  await service.release('refusal')
  await expect(page.getByRole('alert').filter({ hasText: 'Too late.' })).toBeVisible()
  await expect(getMessageField(page)).toHaveValue('Blue.\nTin.')
  expect(await service.getRequests(ADD)).toHaveLength(3)
})

test.describe('Android keyboards', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 16) AppleWebKit/537.36 Chrome/147.0.0.0' })

  test('on Android, two follow-ups typed in one keyboard composition are sent as separate messages', async ({
    page,
    service,
    browserName,
  }) => {
    test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
    await startChatRequest(page)
    await service.stageResponse(ADD, { hold: 'first' })
    await getMessageField(page).focus()
    const keyboard = await page.context().newCDPSession(page)
    const compose = (text: string) => {
      const end = text.length
      const word = { text, selectionStart: end, selectionEnd: end }
      return keyboard.send('Input.imeSetComposition', word)
    }
    await compose('slate')
    // Follow-ups can't be sent until the service reports the request as active.
    await expect(page.getByRole('button', { name: 'Send addition' })).toBeEnabled()
    await service.stageResponse('GET /api/chat/followups', { hold: 'first', times: 9 })
    await page.keyboard.press('Enter')
    await compose('slateann')
    await page.keyboard.press('Enter')
    await expect(getMessageField(page)).toHaveValue('slate\nann')
    await service.release('first')
    await expect(getFollowUp(page, 'ann')).toBeVisible()
    await expect(getMessageField(page)).toHaveValue('')
    const sent = (await service.getRequests(ADD)).map(({ body }) => body as { text: string })
    expect(sent.map(({ text }) => text)).toEqual(['slate', 'ann'])
  })
})

test('follow-ups that weren’t included in the answer can be edited, removed, or sent as a new request', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await sendFollowUp(page, 'Also order paint.')
  await expect(getFollowUp(page, 'Also order paint.')).toBeVisible()
  await sendFollowUp(page, 'Also call Dana.')
  await expect(getFollowUp(page, 'Also call Dana.')).toBeVisible()
  await finishChatRequest(page, service)
  await expect(getMessageList(page)).toContainText(
    'Your added details were saved but were not included.',
  )
  await expect(getMessageList(page).getByText('Saved · not applied')).toHaveCount(2)

  await page.getByRole('button', { name: 'Remove' }).last().click()
  await expect(getFollowUp(page, 'Also call Dana.')).toHaveCount(0)

  await service.stageResponse('PATCH /api/chat/followups', {
    status: 409,
    body: { message: 'Too late.' },
  })
  await page.getByRole('button', { name: 'Edit', exact: true }).click()
  const editor = page.getByRole('textbox', { name: 'Edit saved addition' })
  await page.keyboard.type(' Two tins.')
  await expect(editor).toHaveValue('Also order paint. Two tins.')
  await editor.fill('Also order white paint.')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page.getByRole('alert').filter({ hasText: 'Too late.' })).toBeVisible()
  await expect(editor).toHaveValue('Also order white paint.')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(getFollowUp(page, 'Also order white paint.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Edit', exact: true })).toBeFocused()

  await page.getByRole('button', { name: 'Continue with these details' }).click()
  await expect(getMessageField(page)).toBeFocused()
  await expect(getMessageField(page)).toHaveValue(
    /Original request:\ndemo details\n\nAdded detail:\nAlso order white paint\.$/,
  )
})

test('a follow-up that was accepted while the page was in the background isn’t put back into the message field', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { hold: 'addition' })
  await sendFollowUp(page, 'The roof is slate.')
  await hidePageAndBlockCloseEvents(page)
  await service.release('addition')
  await expect(getMessageField(page)).toHaveValue('')
  await page.reload()
  await expect(getMessageList(page)).toContainText("I've received your addition.")
  await expect(getMessageField(page)).toHaveValue('')
})

test('after a reload, a question stays above its pending answer, even if the service hasn’t stored the question yet', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await expect(getMessageList(page)).toContainText('Comparing the three offers…')
  const { threads } = await service.request<{ threads: { id: number }[] }>('GET /api/chat/threads')
  const history = await service.request<object>(`GET /api/chat/history?thread_id=${threads[0]?.id}`)
  await service.stageResponse(HISTORY, { body: { ...history, messages: [] }, times: 1000 })
  await page.reload()
  // Wait until the page has requested the messages again and knows that no others are stored.
  await expect.poll(async () => (await service.getRequests(HISTORY)).length).toBeGreaterThan(2)
  const messages = page.getByRole('article')
  await expect(messages).toHaveText([/^demo details/, /is thinking…/])
  await expect(getMessageField(page)).toHaveValue('')
  await service.clearStagedResponses()
  await finishChatRequest(page, service)
  await expect(messages).toHaveText([/^demo details/, /Go with Alder Roofing Supply/])
})

test('a chat request continues after a reload, and can still be stopped', async ({ page }) => {
  await startChatRequest(page)
  await sendFollowUp(page, 'The roof is slate.')
  await expect(getFollowUp(page, 'The roof is slate.')).toBeVisible()
  await page.reload()
  await expect(getMessageList(page)).toContainText("I've received your addition.")
  await page.getByRole('button', { name: 'Stop current response' }).click()
  await expect(getMessageList(page)).toContainText(
    'The additions marked “Saved · not applied” were not applied.',
  )
  await getMessageField(page).fill('demo json')
  await expect(page.getByRole('button', { name: 'Send message', exact: true })).toBeEnabled()
})
