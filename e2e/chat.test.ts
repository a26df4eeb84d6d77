import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { getAssistantAnswers, getUserMessages, sendMessage } from './user.ts'

const SHORT =
  'The crew is on Oak Lane until four. Milton Bakery called twice: call back before two.'
const APOLOGY = 'Something went wrong on our end.'

const getMessageField = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const getStopButton = (page: Page) => page.getByRole('button', { name: 'Stop current response' })

test('a streamed answer shows its steps and its text, and is still there after a reload', async ({
  page,
}) => {
  await page.goto('/')
  await expect(
    page.getByRole('heading', { name: /^Good (morning|afternoon|evening), Maya$/ }),
  ).toBeVisible()
  await sendMessage(page, 'demo stream')
  await expect(getMessageField(page)).toHaveValue('')
  await expect(getAssistantAnswers(page)).toContainText('Checking your calendar…')
  await expect(getStopButton(page)).toBeVisible()
  await expect(getAssistantAnswers(page)).toContainText(`${SHORT} The shingles`)
  await expect(getAssistantAnswers(page)).toContainText('· 3 steps')
  await expect(page.getByText('Chat Topic: "demo stream".')).toBeAttached()

  await page.reload()
  await expect(getUserMessages(page)).toHaveText('demo stream')
  await expect(getAssistantAnswers(page)).toContainText('between eight and ten.')
})

test('an answer that isn’t streamed is rendered as Markdown', async ({ page }) => {
  await page.goto('/')
  await sendMessage(page, 'demo json')
  await expect(getAssistantAnswers(page)).toContainText(SHORT)
  await expect(getStopButton(page)).toBeHidden()
  await sendMessage(page, 'demo')
  await expect(
    getAssistantAnswers(page).last().getByRole('cell', { name: 'demo json' }),
  ).toBeVisible()
})

for (const [message, broken] of [
  ['demo cut', 'ends too early'],
  ['demo reset', 'loses its connection'],
  ['demo empty', 'contains no text'],
] as const)
  test(`if an answer’s stream ${broken}, the answer is loaded from the saved conversation`, async ({
    page,
  }) => {
    await page.goto('/')
    await sendMessage(page, message)
    await expect(getAssistantAnswers(page)).toContainText(SHORT)
    await expect(getStopButton(page)).toBeHidden()
    await sendMessage(page, 'demo json')
    await expect(getAssistantAnswers(page)).toHaveCount(2)
  })

test('if a colleague answers a chat message, their reply is shown, and no answer by the assistant', async ({
  page,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo person')
  await expect(getStopButton(page)).toBeHidden()
  await expect(getAssistantAnswers(page)).toHaveCount(0)
  await expect(
    page.getByRole('region', { name: 'Messages' }).getByText('I can take that one.'),
  ).toBeVisible()
})

test('“Stop” keeps the part of the answer that is already visible', async ({ page, service }) => {
  await page.goto('/')
  await sendMessage(page, 'demo slow')
  await expect(getAssistantAnswers(page)).toContainText('Piece 2')
  await getMessageField(page).press('Escape')
  await expect(getStopButton(page)).toBeHidden()
  const visibleText = await getAssistantAnswers(page).innerText()
  await page.waitForTimeout(700)
  expect(await getAssistantAnswers(page).innerText()).toBe(visibleText)
  const sent = () => service.getRequests('POST /api/v2/chat/send')
  const before = await sent()
  expect(before.at(-1)?.body).toMatchObject({ turn_control: 'stop' })

  await sendMessage(page, 'demo silent')
  await expect.poll(async () => (await sent()).length).toBe(before.length + 1)
  await getMessageField(page).fill('What comes next')
  await getStopButton(page).click()
  await expect(getAssistantAnswers(page)).toHaveCount(1)
  await expect(getMessageField(page)).toHaveValue('What comes next')
})

for (const [message, expected, presses] of [
  ['demo 500', APOLOGY, 1],
  ['demo pending', 'Your file is still being prepared.', 2],
  ['demo busy', 'Another response is still running.', 2],
] as const)
  test(`if a chat message fails (test message “${message}”), an error is shown, and the next message can be sent`, async ({
    page,
  }) => {
    await page.goto('/')
    for (let press = 1; press <= presses; press++) {
      await sendMessage(page, message)
      await expect(getStopButton(page)).toBeHidden()
      await expect(getAssistantAnswers(page)).toContainText(expected)
      await expect(getUserMessages(page)).toHaveCount(1)
    }
    await sendMessage(page, 'demo json')
    await expect(getAssistantAnswers(page).last()).toContainText(SHORT)
  })

test('double-clicking “Send” or “Stop” has the same effect as a single click and keeps the focus in the message field', async ({
  page,
}) => {
  await page.goto('/')
  await getMessageField(page).fill('demo slow')
  await page.getByRole('button', { name: 'Send message', exact: true }).dblclick()
  await expect(getAssistantAnswers(page)).toContainText('Piece 2')
  await expect(getMessageField(page)).toBeFocused()
  await getStopButton(page).dblclick()
  await expect(getStopButton(page)).toBeHidden()
  await expect(page.getByRole('button', { name: 'Voice input' })).toBeEnabled()
  await expect(getMessageField(page)).toBeFocused()
})

test('sending or stopping a message updates the message field immediately, before the conversation re-renders', async ({
  page,
}) => {
  await page.clock.install()
  await page.goto('/')
  await getMessageField(page).fill('demo json')
  // Pause the clock, so that no animation frame runs.
  await page.clock.pauseAt(Date.now() + 60_000)
  for (const key of ['Enter', 'Escape', 'Enter']) {
    await getMessageField(page).press(key)
    await expect(getStopButton(page)).toBeVisible({ visible: key === 'Enter' })
    await expect(getMessageField(page)).toHaveValue(key === 'Enter' ? '' : 'demo json')
    await expect(getUserMessages(page)).toHaveCount(0)
  }
  await page.clock.resume()
  await expect(getAssistantAnswers(page)).toContainText(SHORT)
  await expect(getUserMessages(page)).toHaveCount(1)
})

test('“Retry” puts a failed message back into the message field, and the text that it replaces can be restored', async ({
  page,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo 500')
  await expect(getAssistantAnswers(page)).toContainText(APOLOGY)
  // The error can't be rated, because it isn't an answer.
  await expect(page.getByRole('button', { name: 'Copy options' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Good response' })).toHaveCount(0)
  await getMessageField(page).fill('Something else')
  const retry = page.getByRole('button', { name: 'Retry' })
  await retry.click()
  await expect(getMessageField(page)).toHaveValue('demo 500')
  await retry.click()
  await page.getByRole('button', { name: 'Restore original text' }).click()
  await expect(getMessageField(page)).toHaveValue('Something else')
})

test('“Retry” restores the file that was attached to a failed message', async ({
  page,
  service,
}) => {
  await page.goto('/')
  const note = { name: 'sizes.txt', mimeType: 'text/plain', buffer: Buffer.from('Front: 8.5') }
  await page.getByLabel('Files to attach').setInputFiles(note)
  await service.stageResponse('POST /api/v2/chat/send', {
    with: { turn_control: null },
    status: 500,
  })
  await sendMessage(page, 'Add these up')
  await expect(getAssistantAnswers(page)).toContainText(APOLOGY)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(getMessageField(page)).toHaveValue('Add these up')
  await getMessageField(page).press('Enter')
  await expect(getAssistantAnswers(page)).toContainText('Front: 8.5')
  await expect(getAssistantAnswers(page)).toHaveCount(1)
})

test('an answer ends with an error message if its stream breaks off and the conversation can’t be loaded', async ({
  page,
}) => {
  await page.clock.install()
  await page.goto('/')
  await sendMessage(page, 'demo lost')
  await expect(getAssistantAnswers(page)).toContainText('Oak Lane')
  await expect(async () => {
    await page.clock.fastForward(5000)
    await expect(getAssistantAnswers(page)).toContainText(APOLOGY, { timeout: 200 })
  }).toPass()
  await expect(getAssistantAnswers(page)).toContainText('The crew is on Oak Lane')
  await expect(getStopButton(page)).toBeHidden()
})

test('a message that couldn’t be sent because the session had expired is restored after signing in', async ({
  page,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo 401')
  await page.waitForURL('**/login')
  await page.goto('/')
  await expect(getMessageField(page)).toHaveValue('demo 401')
})

test('a message that is too long is put back into the message field', async ({ page }) => {
  const text = 'x'.repeat(50_001)
  await page.goto('/')
  await sendMessage(page, text)
  await expect(getAssistantAnswers(page)).toContainText('Message too long (49KB)')
  await expect(getMessageField(page)).toHaveValue(text)
  await getMessageField(page).press('Enter')
  await expect(page.getByText('Then ask your question')).toBeInViewport()
  await expect(getAssistantAnswers(page)).toHaveCount(1)
})
