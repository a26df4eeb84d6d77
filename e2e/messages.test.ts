import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const SHORT =
  'The crew is on Oak Lane until four. Milton Bakery called twice: call back before two.'

const field = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const answers = (page: Page) => page.locator('[data-qv-chat-role="assistant"]')

async function say(page: Page, text: string) {
  await field(page).fill(text)
  await field(page).press('Enter')
}

test('an answer is copied and taken into the field, also by keyboard', async ({
  page,
  context,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/')
  await say(page, 'demo json')
  const copy = page.getByRole('button', { name: 'Copy options' })
  await copy.click()
  await page.getByRole('menuitem', { name: 'Copy to Clipboard' }).click()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toContain(SHORT)

  await copy.press('Enter')
  await page.keyboard.press('Escape')
  await expect(copy).toBeFocused()
  await page.getByRole('button', { name: 'Retry' }).press('Enter')
  await expect(field(page)).toHaveValue(new RegExp(SHORT))
  await expect(answers(page)).toHaveCount(1)
})
