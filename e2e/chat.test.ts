import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const SHORT =
  'The crew is on Oak Lane until four. Milton Bakery called twice: call back before two.'
const APOLOGY = 'Something went wrong on our end.'

const field = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const answers = (page: Page) => page.locator('[data-qv-chat-role="assistant"]')
const stop = (page: Page) => page.getByRole('button', { name: 'Stop current response' })

async function say(page: Page, text: string) {
  await field(page).fill(text)
  await field(page).press('Enter')
}

test('a streamed answer shows its steps, grows, and is there after a reload', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'How Can I Help?' })).toBeVisible()
  await say(page, 'demo stream')
  await expect(field(page)).toHaveValue('')
  await expect(answers(page)).toContainText('Checking your calendar…')
  await expect(stop(page)).toBeVisible()
  await expect(answers(page)).toContainText(`${SHORT} The shingles`)
  await expect(answers(page)).toContainText('· 3 steps')
  await expect(page.getByText('Chat Topic: "demo stream".')).toBeAttached()

  await page.reload()
  await expect(page.locator('[data-qv-chat-role="user"]')).toHaveText('demo stream')
  await expect(answers(page)).toContainText('between eight and ten.')
})

test('an answer in one piece is drawn as Markdown', async ({ page }) => {
  await page.goto('/')
  await say(page, 'demo json')
  await expect(answers(page)).toContainText(SHORT)
  await say(page, 'demo')
  await expect(answers(page).last().getByRole('cell', { name: 'demo json' })).toBeVisible()
})

test('Stop keeps what was seen', async ({ page, service }) => {
  await page.goto('/')
  await say(page, 'demo slow')
  await expect(answers(page)).toContainText('Piece 2')
  await field(page).press('Escape')
  await expect(stop(page)).toBeHidden()
  const seen = await answers(page).textContent()
  await page.waitForTimeout(700)
  expect(await answers(page).textContent()).toBe(seen)
  const sent = await service.log('POST /api/v2/chat/send')
  expect(sent.at(-1)?.body).toMatchObject({ turn_control: 'stop' })

  await say(page, 'demo silent')
  await field(page).fill('What comes next')
  await stop(page).click()
  await expect(answers(page)).toHaveCount(1)
  await expect(field(page)).toHaveValue('What comes next')
})

for (const [typed, expected] of [
  ['demo 500', APOLOGY],
  ['demo lost', APOLOGY],
  ['demo pending', 'Your file is still being prepared.'],
] as const)
  test(`${typed} says what happened, and the next message goes through`, async ({ page }) => {
    await page.goto('/')
    await say(page, typed)
    await expect(answers(page)).toContainText(expected)
    await say(page, 'demo json')
    await expect(answers(page).last()).toContainText(SHORT)
  })

test('a message that is too long comes back into the field', async ({ page }) => {
  const text = 'x'.repeat(50_001)
  await page.goto('/')
  await say(page, text)
  await expect(answers(page)).toContainText('Message too long (49KB)')
  await expect(field(page)).toHaveValue(text)
})

test('the newest line stays in view until the user scrolls up', async ({ page }) => {
  await page.setViewportSize({ width: 800, height: 420 })
  await page.goto('/')
  const list = page.locator('.qv-thread-messages')
  const toEnd = () =>
    list.evaluate((list) => Math.round(list.scrollHeight - list.clientHeight - list.scrollTop))
  await say(page, 'demo')
  await expect(page.getByRole('cell', { name: 'demo 401' })).toBeInViewport()
  await expect(stop(page)).toBeHidden()
  expect(await toEnd()).toBeLessThanOrEqual(1)

  await say(page, 'demo slow')
  await expect(answers(page).last()).toContainText('Piece 1')
  await list.hover()
  await page.mouse.wheel(0, -200)
  await expect.poll(toEnd).toBeGreaterThan(150)
  const place = await list.evaluate((list) => list.scrollTop)
  await expect(answers(page).last()).toContainText('Piece 8')
  expect(await list.evaluate((list) => list.scrollTop)).toBe(place)

  await stop(page).click()
  await say(page, 'demo json')
  await expect.poll(toEnd).toBeLessThanOrEqual(1)
})

test('Shift and Enter break the line, and so does Enter on a phone', async ({ page }) => {
  await page.goto('/')
  await field(page).fill('One')
  await field(page).press('Shift+Enter')
  await page.setViewportSize({ width: 390, height: 800 })
  await field(page).press('Enter')
  await expect(field(page)).toHaveValue('One\n\n')
  await page.getByRole('button', { name: 'Send message' }).click()
  await expect(page.locator('[data-qv-chat-role="user"]')).toHaveText('One')
})
