import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { answerBrowserDialogs, getAssistantAnswers, getUserMessages, sendMessage } from './user.ts'

const SEND = 'POST /api/v2/chat/send'
const ADD = 'POST /api/chat/followups'
const APOLOGY = 'Something went wrong on our end.'
const getMessageField = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const getStopButton = (page: Page) => page.getByRole('button', { name: 'Stop current response' })

async function openConversation(page: Page, title: string) {
  const menu = page.getByRole('navigation', { name: 'Conversations' })
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await menu.getByRole('button', { name: title }).first().click()
  await expect(page.getByText(`Chat Topic: "${title}".`)).toBeAttached()
}

/** Returns the user's messages that the service has stored in the latest three conversations. */
async function getStoredUserMessages(service: ServiceControl): Promise<string[]> {
  type History = {
    messages: { role: string; message: string }[]
    followup_runs: { items: { text: string }[] }[]
  }
  const { threads } = await service.request<{ threads: { id: number }[] }>('GET /api/chat/threads')
  const texts = await Promise.all(
    threads.slice(0, 3).map(async ({ id }) => {
      const { messages, followup_runs } = await service.request<History>(
        `GET /api/chat/history?thread_id=${id}`,
      )
      const userMessages = messages
        .filter(({ role }) => role === 'user')
        .map(({ message }) => message)
      return [
        ...userMessages,
        ...followup_runs.flatMap(({ items }) => items.map(({ text }) => text)),
      ]
    }),
  )
  return texts.flat()
}
const countStoredMessages = async (service: ServiceControl, text: string) =>
  (await getStoredUserMessages(service)).filter((each) => each.includes(text)).length

test('if sending a message fails after the user has switched conversations, the message stays in its conversation', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo json')
  await expect(getAssistantAnswers(page)).toHaveCount(1)
  await expect(getStopButton(page)).toBeHidden()
  await service.stageResponse(SEND, { status: 500 })
  await sendMessage(page, 'Is the slate there?')
  await expect(getAssistantAnswers(page).last()).toContainText(APOLOGY)
  await service.stageResponse(SEND, { status: 500, hold: 'late' })
  await sendMessage(page, 'And the copper?')
  await expect(getUserMessages(page)).toHaveCount(3)
  await openConversation(page, 'Shingle prices compared')
  await service.release('late')
  await openConversation(page, 'demo json')
  await expect(getUserMessages(page)).toHaveText([
    'demo json',
    'Is the slate there?',
    'And the copper?',
  ])
  await expect(getAssistantAnswers(page).filter({ hasText: APOLOGY })).toHaveCount(2)

  await getAssistantAnswers(page).last().hover()
  await page.getByRole('button', { name: 'Retry' }).last().click()
  await expect(getMessageField(page)).toHaveValue('And the copper?')
  await getMessageField(page).press('Enter')
  await expect(getAssistantAnswers(page).filter({ hasText: APOLOGY })).toHaveCount(1)
  await expect(getUserMessages(page)).toHaveCount(3)
  await expect(getStopButton(page)).toBeHidden()

  await page.reload()
  await expect(getMessageField(page)).toHaveValue('Is the slate there?')
  await expect(getUserMessages(page)).toHaveText(['demo json', 'And the copper?'])
})

test('if sending the first message of a new chat fails after the user has switched conversations, the message and its file are restored', async ({
  page,
  service,
}) => {
  await page.goto('/')
  const note = { name: 'sizes.txt', mimeType: 'text/plain', buffer: Buffer.from('Front: 8.5') }
  await page.getByLabel('Files to attach').setInputFiles(note)
  const prepare = { with: { turn_control: 'prepare' } }
  await service.stageResponse(SEND, { ...prepare, hold: 'prepare', status: 500 })
  await sendMessage(page, 'Add these up')
  await expect(getUserMessages(page)).toHaveCount(1)
  await openConversation(page, 'Shingle prices compared')
  await service.release('prepare')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'New Chat' }).click()
  await expect(getMessageField(page)).toHaveValue('Add these up')
  await getMessageField(page).press('Enter')
  await expect(getAssistantAnswers(page)).toContainText('Front: 8.5')
})

test('after a reload, all failed messages of a new chat are put back into the message field', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await service.stageResponse(SEND, { status: 500, times: 2 })
  for (const text of ['Call Dana', 'Call Joan']) {
    await sendMessage(page, text)
    await expect(getAssistantAnswers(page).last()).toContainText(APOLOGY)
    await expect(getStopButton(page)).toBeHidden()
  }
  await service.stageResponse(SEND, { with: { turn_control: 'prepare' }, hold: 'prepare' })
  await sendMessage(page, 'Call Tom')
  await expect(getUserMessages(page)).toHaveCount(3)
  await getMessageField(page).fill('Buy nails')
  await page.reload()
  await expect(getMessageField(page)).toHaveValue('Call Dana\nCall Joan\nCall Tom\nBuy nails')
  await page.reload()
  await expect(getMessageField(page)).toHaveValue('Call Dana\nCall Joan\nCall Tom\nBuy nails')
})

test('leaving the page asks for confirmation only while a message is waiting for its files to be uploaded', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  const leave = () => page.evaluate(() => location.reload())
  const attach = (name: string) =>
    page
      .getByLabel('Files to attach')
      .setInputFiles({ name, mimeType: 'text/plain', buffer: Buffer.from('Front: 8.5') })
  await page.goto('/')
  await service.stageResponse('POST /chat/upload/draft', { hold: 'photo' })
  await attach('sizes.txt')
  // Before the upload policy has loaded, files are only uploaded when their message is sent.
  await expect.poll(() => service.getRequests('POST /chat/upload/draft')).toHaveLength(1)
  await sendMessage(page, 'Add these up')
  await leave()
  await expect.poll(() => dialogTexts.splice(0)).toEqual(['The browser asks'])
  await service.release('photo')
  await expect(getAssistantAnswers(page)).toContainText('Front: 8.5')
  await expect(getStopButton(page)).toBeHidden()

  await page.getByRole('button', { name: 'Add or do something' }).click()
  await page.getByRole('menuitem', { name: /^Review/ }).click()
  await service.stageResponse('GET /chat/file/*/status', { hold: 'reading' })
  await attach('contract.txt')
  await getMessageField(page).press('Enter')
  await expect.poll(() => service.getRequests('GET /chat/file/*/status')).toHaveLength(1)
  await leave()
  await expect.poll(() => dialogTexts.splice(0)).toEqual(['The browser asks'])
  await service.stageResponse(SEND, { hold: 'answer' })
  await service.release('reading')
  await expect.poll(() => service.getRequests(SEND)).toHaveLength(3)
  await page.reload()
  expect(dialogTexts).toEqual([])
})

test('a message that is sent again after a lost response is stored and answered only once', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo json')
  await expect(getAssistantAnswers(page)).toHaveCount(1)
  await expect(getStopButton(page)).toBeHidden()
  await service.stageResponse(SEND, { lose: true })
  await sendMessage(page, 'demo details')
  await expect(getAssistantAnswers(page).last()).toContainText('Comparing the three offers…')
  await service.finishJobs()
  await expect(getAssistantAnswers(page).last()).toContainText('Go with Alder Roofing Supply')

  // Neither the response nor the conversation can be loaded, so the user sends the same text again.
  await service.stageResponse(SEND, { lose: true })
  await service.stageResponse('GET /api/chat/history', { status: 500, times: 1000 })
  await sendMessage(page, 'How much is the Harbor Street roof?')
  await expect(getAssistantAnswers(page).last()).toContainText(APOLOGY, { timeout: 30_000 })
  await sendMessage(page, 'How much is the Harbor Street roof?')
  await expect(getAssistantAnswers(page).last()).not.toContainText(APOLOGY)
  // Clear the staged errors only now. Otherwise the page would find the first answer, and the same
  // text would count as a new question.
  await service.clearStagedResponses()
  await expect(getAssistantAnswers(page).last()).toContainText('$11,900')
  await expect(getUserMessages(page)).toHaveCount(3)
  expect(await countStoredMessages(service, 'How much is the Harbor Street roof?')).toBe(1)
})

test('a follow-up message that is sent again after a lost response is stored only once', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo details')
  const send = page.getByRole('button', { name: 'Send addition' })
  await getMessageField(page).fill('It is slate.')
  await expect(send).toBeVisible()
  const runs = 'GET /api/chat/followups'
  await service.stageResponse(runs, { status: 500, times: 1000 })
  await service.stageResponse(ADD, { lose: true })
  await send.click()
  await expect(
    page.getByRole('alert').filter({ hasText: 'Your text has been kept.' }),
  ).toBeVisible()
  await getMessageField(page).fill('It is slate. The chimney is brick.')
  await getMessageField(page).press('Enter')
  await expect(getMessageField(page)).toHaveValue('')
  expect(await countStoredMessages(service, 'It is slate.')).toBe(1)
  expect(await countStoredMessages(service, 'The chimney is brick.')).toBe(1)

  await service.stageResponse(ADD, { lose: true })
  await getMessageField(page).fill('The door is oak.')
  await send.click()
  await expect(
    page.getByRole('alert').filter({ hasText: 'Your text has been kept.' }),
  ).toBeVisible()
  await page.reload()
  await service.clearStagedResponses()
  await expect(getMessageField(page)).toHaveValue('')
  await expect(page.locator('[data-qv-followup-message]')).toHaveCount(3)
  expect(await countStoredMessages(service, 'The door is oak.')).toBe(1)
})
