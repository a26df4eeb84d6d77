import { expect, test } from './app.ts'
import { answerBrowserDialogs, openToolFromMenu, clickButton } from './user.ts'

test('a bug report can be submitted again after the first attempt has failed', async ({
  page,
  service,
}) => {
  // Height of a phone's screen that is left while the keyboard is open.
  await page.setViewportSize({ width: 390, height: 500 })
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Report a Bug')
  const dialog = page.getByRole('dialog', { name: 'Report a Bug' })
  const submit = dialog.getByRole('button', { name: 'Submit Bug Report' })
  await dialog.getByLabel('Description').fill('The export ends with an empty page.')
  await dialog.getByLabel('Title').fill('  ')
  await submit.click()
  await expect(dialog.getByText('Title and description are required')).toBeInViewport()
  await expect(dialog.getByLabel('Title')).toBeFocused()

  const dialogTexts = answerBrowserDialogs(page, 'no')
  await page.keyboard.press('Escape')
  await clickButton(dialog, 'Close panel')
  expect(dialogTexts).toEqual(['Discard unsaved changes?'])
  await dialog.getByLabel('Title').fill('Export fails')
  await expect(dialog.getByText('Title and description are required')).toBeHidden()
  await service.stageResponse('POST /api/bug-reports', { status: 500 })
  await dialog.getByLabel('Title').press('Enter')
  await expect(dialog.getByRole('alert')).toHaveText(
    'Failed to submit bug report. Please try again.',
  )
  // Text typed while the report is being submitted is ignored, because it would end up in a second
  // report.
  await service.stageResponse('POST /api/bug-reports', { hold: 'slow' })
  await submit.click()
  await expect(dialog.getByRole('button', { name: 'Submitting...' })).toBeVisible()
  await dialog.getByLabel('Title').press('x')
  await service.release('slow')
  await expect(dialog).toContainText('Thanks for the report!')
  const [, sent] = await service.getRequests('POST /api/bug-reports')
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

test('closing a bug report while it is being submitted doesn’t ask for confirmation', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Report a Bug')
  const dialog = page.getByRole('dialog', { name: 'Report a Bug' })
  await dialog.getByLabel('Title').fill('Export fails')
  await dialog.getByLabel('Description').fill('The export ends with an empty page.')
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await service.stageResponse('POST /api/bug-reports', { hold: 'slow' })
  await clickButton(dialog, 'Submit Bug Report')
  await clickButton(dialog, 'Close panel')
  await expect(dialog.getByText('Saving your changes first…')).toBeVisible()
  await service.release('slow')
  await expect(dialog).toBeHidden()
  expect(dialogTexts).toEqual([])
})
