import type { Page } from '@playwright/test'
import { expect, say, test } from './app.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Email Inbox' })
const email = (page: Page, subject: string) =>
  panel(page)
    .getByRole('listitem')
    .filter({ has: page.getByRole('heading', { name: subject }) })

test('a check is followed, its report read, and its result stands in the conversation', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await say(page, 'open my inbox')
  await expect(
    panel(page)
      .getByRole('button', { name: /^Estimates/ })
      .first(),
  ).toBeVisible()
  await panel(page).getByLabel('Email account to check').selectOption({ index: 2 })
  // One is at work there already.
  await panel(page).getByRole('button', { name: 'Check Mail' }).click()
  await expect(panel(page)).toContainText('This check is already in progress.')
  await panel(page).getByRole('button', { name: 'All reviews' }).click()
  await panel(page).getByLabel('Email account to check').selectOption({ index: 1 })
  await panel(page).getByRole('button', { name: 'Check Mail' }).click()
  await expect(panel(page).getByRole('progressbar', { name: /^Checking mail/ })).toBeVisible()
  await expect(panel(page)).toContainText('The review is safely queued.')
  await service.finishJobs()

  const leak = email(page, 'Water over the loading door')
  await expect(leak).toContainText('Joan asks whether Tom can look at it today.')
  await expect(page.getByText('Your email review is ready')).toBeVisible()
  await service.stage('GET /api/email-triage/runs/*', {
    status: 500,
    body: { message: 'Not now.' },
  })
  await leak.getByRole('button', { name: 'View message' }).click()
  await expect(leak.getByRole('alert')).toContainText('Not now.')
  await leak.getByRole('button', { name: 'Try again' }).click()
  await expect(leak).toContainText('We have put buckets under it')
})
