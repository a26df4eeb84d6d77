import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const questions = (page: Page) => page.locator('[data-qv-chat-role="user"]')
const microphone = (page: Page) => page.getByRole('button', { name: 'Voice input' })

/** Long enough for more than a click. */
async function speak(page: Page) {
  await microphone(page).click()
  const finish = page.getByRole('button', { name: 'Stop recording' })
  await expect(finish).toBeVisible()
  await page.waitForTimeout(600)
  await finish.click()
}

test('what is said becomes a message', async ({ page, service }) => {
  await page.goto('/')
  await speak(page)
  await expect(questions(page)).toHaveText('What is on my list for today?')
  await expect(microphone(page)).toBeEnabled()
  await expect(page.locator('[data-qv-chat-role="assistant"]')).toContainText('On your list')

  const [heard] = await service.log('POST /api/transcribe')
  const fields = Object.fromEntries(heard!.body as [string, unknown][])
  expect(fields['audio']).toMatchObject({ name: 'recording.webm' })
  const sent = (await service.log('POST /api/v2/chat/send')).at(-1)
  expect(sent!.body).toContainEqual(['voice_turn_id', fields['voice_turn_id']])
  expect(sent!.body).toContainEqual(['conversation_mode', 'voice'])
})

test('words that could not be made out are no message', async ({ page, service }) => {
  const told: string[] = []
  page.on('dialog', (dialog) => {
    told.push(dialog.message())
    void dialog.accept()
  })
  await service.stage('POST /api/transcribe', { status: 503 })
  await page.goto('/')
  await speak(page)
  await expect
    .poll(() => told)
    .toEqual(['Your message could not be transcribed. Please try again.'])
  await expect(microphone(page)).toBeEnabled()
  await expect(questions(page)).toHaveCount(0)
})

const say = async (page: Page, text: string) => {
  await page.getByRole('textbox', { name: 'Message' }).fill(text)
  await page.keyboard.press('Enter')
}
const saying = (page: Page) => page.getByRole('button', { name: 'Stop speaking' }).first()

test('an answer is heard while it comes, and read again on request', async ({ page, service }) => {
  await page.goto('/')
  await page.getByRole('button', { name: 'Enable voice response' }).click()
  await say(page, 'demo stream')
  await expect(page.getByText('Preparing')).toBeVisible()
  await expect(saying(page)).toBeVisible()
  await expect(saying(page)).toBeHidden({ timeout: 20_000 })
  const parts = (await service.log('POST /api/voice/speak')).map(({ body }) => body as SpeechOrder)
  expect(parts.length).toBeGreaterThan(1)
  expect(parts.map(({ text }) => text).join(' ')).toContain('call back before two. The shingles')
  expect(await service.log('POST /api/voice/timing')).toHaveLength(1)

  await page.getByRole('button', { name: 'Read Aloud' }).click()
  await expect(saying(page)).toBeVisible()
  await page.getByRole('button', { name: 'Stop Reading' }).click()
  await expect(saying(page)).toBeHidden()
  await expect(page.getByRole('button', { name: 'Read Aloud' })).toBeVisible()
})

interface SpeechOrder {
  text: string
}
