import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const bell = (page: Page) => page.getByRole('button', { name: /^Messages/ })
const card = (page: Page) => page.getByRole('dialog', { name: 'Messages' })
const row = (page: Page, text: string) => card(page).getByRole('listitem').filter({ hasText: text })

test('messages are read, opened and deleted behind the bell', async ({ page, service }) => {
  await page.goto('/')
  await expect(bell(page)).toHaveAccessibleName('Messages, 3 unread')
  await bell(page).click()
  await expect(card(page).getByRole('listitem')).toHaveCount(3)

  await service.stage('PATCH /api/messages/read-all', { status: 500 })
  await card(page).getByRole('button', { name: 'Mark all read' }).click()
  await expect(card(page).getByRole('alert')).toContainText('could not be saved')
  await expect(bell(page)).toHaveAccessibleName('Messages, 3 unread')

  await row(page, 'Milton Bakery')
    .getByRole('button', { name: /^Priya/ })
    .click()
  await expect(bell(page)).toHaveAccessibleName('Messages, 2 unread')

  await row(page, 'scaffold').getByRole('button', { name: /^Tom/ }).click()
  await expect(page.locator('[data-qv-notifications-menu]')).toHaveCount(0)
  await expect(page.getByText('Message from Tom').first()).toBeVisible()
  await expect(page.getByRole('main')).toBeFocused()

  await bell(page).click()
  await expect(card(page).getByRole('listitem')).toHaveCount(1)
  await card(page).getByRole('button', { name: 'All', exact: true }).click()
  const scaffold = row(page, 'scaffold')
  await scaffold.getByRole('button', { name: 'Delete message' }).click()
  await expect(scaffold, 'unless the question is answered').toBeVisible()
  page.on('dialog', (question) => void question.accept())
  await scaffold.getByRole('button', { name: 'Delete message' }).click()
  await expect(card(page).getByRole('listitem')).toHaveCount(3)
  await card(page).getByRole('button', { name: 'Close panel' }).click()
  await expect(bell(page)).toBeFocused()
  await bell(page).click()
  await page.keyboard.press('Escape')
  await expect(bell(page)).toBeFocused()
  await expect(page.getByText('Message from Tom')).toHaveCount(0)
})

test('a list that can’t be read is never called empty', async ({ page, service }) => {
  await page.goto('/')
  await service.stage('GET /api/messages/unread', { status: 500 })
  await bell(page).click()
  await expect(card(page)).toContainText('Messages could not be loaded.')
  await expect(card(page)).not.toContainText('No messages')
  await card(page).getByRole('button', { name: 'Try again' }).click()
  await expect(card(page).getByRole('listitem')).toHaveCount(3)

  // What was there stays, and can still be dealt with.
  await service.stage('GET /api/messages', { status: 500 })
  await card(page).getByRole('button', { name: 'All', exact: true }).click()
  await expect(card(page)).toContainText('Messages could not be loaded.')
  page.on('dialog', (question) => void question.accept())
  await row(page, 'scaffold').getByRole('button', { name: 'Delete message' }).click()
  await expect(card(page).getByRole('listitem')).toHaveCount(2)

  // It also looks again when it opens before it has quite gone.
  await service.stage('GET /api/messages', { body: { messages: [] }, times: 2 })
  await service.stage('GET /api/messages/unread', { body: { messages: [] } })
  await page.keyboard.press('Escape')
  await bell(page).press('Enter')
  await expect(card(page)).toContainText('No messages')
})
