import { expect, test } from './app.ts'

test('the tools menu shows the progress of a background task, can stop the task and opens its conversation', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await page.getByRole('textbox', { name: 'Message' }).fill('demo letters')
  await page.getByRole('button', { name: 'Send message', exact: true }).click()
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText(
    'You can follow along in the tools menu.',
  )
  await page.getByRole('button', { name: 'Open tools and settings' }).click()
  const tools = page.getByRole('navigation', { name: 'Tools' })
  await tools.getByRole('button', { name: 'AUTOMATION' }).click()
  const work = tools.getByRole('region', { name: 'Background work' })
  await work.getByRole('button', { name: 'Refresh background status' }).click()
  await expect(work).toContainText('In progress · 1')
  await expect(tools.getByText('1 running')).toBeVisible()
  const name = 'Letters from the insurance company about Harbor Street'
  const progress = work.getByRole('progressbar', { name: `${name}: current step` })
  await expect(progress).toHaveAttribute('aria-valuetext', /^\d+ of 24 letters; \d+% of this step$/)

  await service.stageResponse('POST /api/background-work/*', { status: 500 })
  await work.getByRole('button', { name: `Stop ${name}` }).click()
  await expect(work.getByRole('alert')).toHaveText('Could not request the stop. Please try again.')
  await work.getByRole('button', { name: `Stop ${name}` }).click()
  await expect(work).toContainText('Finishing the current step…')
  // The “Stop” button is gone, so the focus moves to the next button of the task.
  await expect(work.getByRole('button', { name: 'View conversation' })).toBeFocused()
  await expect(work.getByRole('alert')).toBeHidden()
  await service.finishJobs()
  await work.getByRole('button', { name: 'Refresh background status' }).click()
  const next = work.getByRole('listitem').filter({ hasText: 'Supplier invoices' })
  await service.stageResponse('POST /api/background-work/*', { hold: 'dismissal' })
  await work.getByRole('button', { name: `Dismiss ${name}` }).click()
  await expect(
    work.getByText(name),
    'otherwise, the next click would stop another task',
  ).toBeHidden()
  await expect(next).toBeFocused()
  await service.release('dismissal')
  await expect(work.getByText(name)).toHaveCount(0)
  await expect(next).toBeFocused()

  await work.getByRole('button', { name: 'View findings' }).click()
  await expect(tools).toBeHidden()
  await expect(page.getByText('demo letters')).toBeHidden()
})
