import { expect, test } from './app.ts'

test('a fault is reported, also when the first attempt fails', async ({ page, service }) => {
  // A phone whose keyboard is open.
  await page.setViewportSize({ width: 390, height: 500 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open tools and settings' }).click()
  await page.getByRole('button', { name: 'MY WORKSPACE' }).click()
  await page.getByRole('button', { name: 'Report a Bug' }).click()
  const dialog = page.getByRole('dialog', { name: 'Report a Bug' })
  const submit = dialog.getByRole('button', { name: 'Submit Bug Report' })
  await dialog.getByLabel('Description').fill('The export ends with an empty page.')
  await dialog.getByLabel('Title').fill('  ')
  await submit.click()
  await expect(dialog.getByRole('alert')).toHaveText('Title and description are required')
  await expect(dialog.getByRole('alert')).toBeInViewport()

  await page.keyboard.press('Escape')
  await dialog.getByLabel('Title').fill('Export fails')
  await service.stage('POST /api/bug-reports', { status: 500 })
  await dialog.getByLabel('Title').press('Enter')
  await expect(dialog.getByRole('alert')).toHaveText(
    'Failed to submit bug report. Please try again.',
  )
  await submit.click()
  await expect(dialog).toContainText('Thanks for the report!')
  const [, sent] = await service.log('POST /api/bug-reports')
  expect(sent?.body).toMatchObject({
    title: 'Export fails',
    steps_to_reproduce: null,
    severity: 'medium',
    thread_id: null,
    device: 'Desktop',
  })
  await dialog.getByRole('button', { name: 'Close', exact: true }).last().click()
  await expect(dialog).toBeHidden()
})
