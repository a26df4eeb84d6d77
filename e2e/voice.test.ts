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
  await expect(questions(page)).toHaveText('What is on my calendar today?')
  await expect(microphone(page)).toBeEnabled()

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
