import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { closeInBackground, sendMessage } from './user.ts'

const ADD = 'POST /api/chat/followups'
const HISTORY = 'GET /api/chat/history'
const field = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const addition = (page: Page, text: string) =>
  page.locator('[data-qv-followup-message]').filter({ hasText: text })
const list = (page: Page) => page.locator('.qv-thread-messages')

/**
 * Sends a chat request that runs until `finishJobs`, and waits until details can be added to it.
 */
async function startChatRequest(page: Page) {
  await page.goto('/')
  await sendMessage(page, 'demo details')
  await expect(page.getByText('You can add details while I’m working.')).toBeVisible()
}

async function addDetail(page: Page, text: string) {
  await field(page).fill(text)
  await page.getByRole('button', { name: 'Send addition' }).click()
}

const finishChatRequest = async (page: Page, service: ServiceControl) => {
  await service.finishJobs()
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
}

test('a detail added to a running chat request is sent again if the first attempt was lost, and appears only once', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { drop: true })
  await addDetail(page, 'The roof is slate.')
  const notice = page.getByRole('alert').filter({ hasText: 'Your text has been kept.' })
  await expect(notice).toBeVisible()
  await expect(field(page)).toHaveValue('The roof is slate.')
  await field(page).press('Enter')
  await expect(field(page)).toHaveValue('')
  await expect(notice).toBeHidden()
  await expect(addition(page, 'The roof is slate.')).toHaveCount(1)
  await expect(list(page)).toContainText("I've received your addition.")
  // Steps from before the addition are collapsed in the message that confirms it.
  await expect(list(page)).not.toContainText('Comparing the three offers…')
  const [lost, repeated] = (await service.getRequests(ADD)).map(({ body }) => body)
  expect(repeated).toEqual(lost)

  await finishChatRequest(page, service)
  await expect(list(page)).toContainText('I included what you added:')
  await expect(list(page)).not.toContainText("I've received your addition.")
  await page.reload()
  await expect(list(page)).toContainText('I included what you added:')
  await expect(addition(page, 'The roof is slate.')).toHaveCount(1)
})

test('several details added quickly to a running chat request are sent once each', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { hold: 'first' })
  await field(page).click()
  await page.keyboard.type('Slate.')
  await expect(page.getByRole('button', { name: 'Send addition' })).toBeEnabled()
  // Otherwise polling would report the first detail as received before its own response arrives.
  await service.stageResponse('GET /api/chat/followups', { hold: 'first', times: 9 })
  await page.keyboard.type('\nAnn.\nBlu', { delay: 10 })
  await expect(field(page)).toHaveValue('Slate.\nAnn.\nBlu')
  await service.release('first')
  await expect(addition(page, 'Ann.')).toBeVisible()
  await expect(field(page)).toHaveValue('Blu')
  const sent = (await service.getRequests(ADD)).map(({ body }) => body as Record<string, string>)
  expect(sent.map(({ text }) => text)).toEqual(['Slate.', 'Ann.'])
  expect(new Set(sent.map(({ client_id }) => client_id)).size).toBe(2)

  // After a rejected detail, the ones behind it aren't sent automatically.
  await service.stageResponse(ADD, { hold: 'refusal', status: 422, body: { message: 'Too late.' } })
  await page.keyboard.type('e.\nTin.\n', { delay: 10 })
  await service.release('refusal')
  await expect(page.getByRole('alert').filter({ hasText: 'Too late.' })).toBeVisible()
  await expect(field(page)).toHaveValue('Blue.\nTin.')
  expect(await service.getRequests(ADD)).toHaveLength(3)
})

test.describe('on Android', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 16) AppleWebKit/537.36 Chrome/147.0.0.0' })

  test('two details for a running chat request are sent separately, even if the keyboard treats them as one word', async ({
    page,
    service,
    browserName,
  }) => {
    test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
    await startChatRequest(page)
    await service.stageResponse(ADD, { hold: 'first' })
    await field(page).focus()
    const keyboard = await page.context().newCDPSession(page)
    const compose = (text: string) => {
      const end = text.length
      const word = { text, selectionStart: end, selectionEnd: end }
      return keyboard.send('Input.imeSetComposition', word)
    }
    await compose('slate')
    // Details can't be added before the service has listed the request.
    await expect(page.getByRole('button', { name: 'Send addition' })).toBeEnabled()
    await service.stageResponse('GET /api/chat/followups', { hold: 'first', times: 9 })
    await page.keyboard.press('Enter')
    await compose('slateann')
    await page.keyboard.press('Enter')
    await expect(field(page)).toHaveValue('slate\nann')
    await service.release('first')
    await expect(addition(page, 'ann')).toBeVisible()
    await expect(field(page)).toHaveValue('')
    const sent = (await service.getRequests(ADD)).map(({ body }) => body as { text: string })
    expect(sent.map(({ text }) => text)).toEqual(['slate', 'ann'])
  })
})

test('details that arrive after a chat request has ended can be edited, removed, or sent as a new request', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await addDetail(page, 'Also order paint.')
  await expect(addition(page, 'Also order paint.')).toBeVisible()
  await addDetail(page, 'Also call Dana.')
  await expect(addition(page, 'Also call Dana.')).toBeVisible()
  await finishChatRequest(page, service)
  await expect(list(page)).toContainText('Your added details were saved but were not included.')
  await expect(list(page).getByText('Saved · not applied')).toHaveCount(2)

  await page.getByRole('button', { name: 'Remove' }).last().click()
  await expect(addition(page, 'Also call Dana.')).toHaveCount(0)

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
  await expect(addition(page, 'Also order white paint.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Edit', exact: true })).toBeFocused()

  await page.getByRole('button', { name: 'Continue with these details' }).click()
  await expect(field(page)).toBeFocused()
  await expect(field(page)).toHaveValue(
    /Original request:\ndemo details\n\nAdded detail:\nAlso order white paint\.$/,
  )
})

test('a detail that the chat accepted while the page was hidden isn’t put back into the message field', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await service.stageResponse(ADD, { hold: 'addition' })
  await addDetail(page, 'The roof is slate.')
  await closeInBackground(page)
  await service.release('addition')
  await expect(field(page)).toHaveValue('')
  await page.reload()
  await expect(list(page)).toContainText("I've received your addition.")
  await expect(field(page)).toHaveValue('')
})

test('a question stays above its pending answer after a reload, even if the service hasn’t stored it yet', async ({
  page,
  service,
}) => {
  await startChatRequest(page)
  await expect(list(page)).toContainText('Comparing the three offers…')
  const { threads } = await service.request<{ threads: { id: number }[] }>('GET /api/chat/threads')
  const stored = await service.request<object>(`GET /api/chat/history?thread_id=${threads[0]?.id}`)
  await service.stageResponse(HISTORY, { body: { ...stored, messages: [] }, times: 1000 })
  await page.reload()
  // After the second response, the page knows that no other messages are stored.
  await expect.poll(async () => (await service.getRequests(HISTORY)).length).toBeGreaterThan(2)
  const messages = page.getByRole('article')
  await expect(messages).toHaveText([/^demo details/, /is thinking…/])
  await expect(field(page)).toHaveValue('')
  await service.clearStagedResponses()
  await finishChatRequest(page, service)
  await expect(messages).toHaveText([/^demo details/, /Take the offer of Alder Roofing Supply/])
})

test('a chat request continues after a reload, and can still be stopped', async ({ page }) => {
  await startChatRequest(page)
  await addDetail(page, 'The roof is slate.')
  await expect(addition(page, 'The roof is slate.')).toBeVisible()
  await page.reload()
  await expect(list(page)).toContainText("I've received your addition.")
  await page.getByRole('button', { name: 'Stop current response' }).click()
  await expect(list(page)).toContainText(
    'The additions marked “Saved · not applied” were not applied.',
  )
  await field(page).fill('demo json')
  await expect(page.getByRole('button', { name: 'Send message', exact: true })).toBeEnabled()
})
