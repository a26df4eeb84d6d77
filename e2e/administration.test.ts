import { expect, test } from './app.ts'
import { answerBrowserDialogs, openToolFromMenu, clickButton } from './user.ts'

test('an administrator can review and resolve a bug report', async ({ page, service }) => {
  await service.request('POST /api/bug-reports', {
    title: 'The map is upside down',
    description: 'Since this morning.',
    severity: 'low',
  })
  await page.goto('/')
  await openToolFromMenu(page, 'TEAM ADMINISTRATION', 'Bug Reports')
  const panel = page.getByRole('region', { name: 'Bug Reports' })
  await expect(panel.getByText('The map is upside down')).toBeVisible()
  await panel.getByRole('combobox', { name: 'Severity', exact: true }).selectOption('High')
  await panel
    .getByRole('button', { name: /estimate shows last year/ })
    .first()
    .click()
  const dialog = page.getByRole('dialog', { name: /^Bug Report #/ })
  answerBrowserDialogs(page, 'yes', 'Seen it myself')
  await clickButton(dialog, 'Agree')
  await expect(dialog.getByText('Human: agree')).toBeVisible()
  await clickButton(dialog, 'Open in QA Inspector')
  await expect(dialog.getByText(/Only a super admin/)).toBeVisible()
  await dialog.getByLabel('Admin Notes').fill('Prices are read at the end now.')
  await dialog.getByLabel('Status').selectOption('Resolved')
  await service.stageResponse('POST /api/admin/bug-reports/*', { body: { error: 'Not now.' } })
  await clickButton(dialog, 'Update Bug Report')
  await expect(dialog.getByRole('alert')).toHaveText('Not now.')
  await clickButton(dialog, 'Update Bug Report')
  await expect(panel.getByText(/updated to "Resolved"/)).toBeVisible()
})

test('saving notes on a bug report first shows newer notes of another administrator instead of overwriting them', async ({
  page,
  service,
}) => {
  await page.goto('/?openBugReports=1')
  const row = page.getByRole('button', { name: /estimate shows last year/ }).first()
  await expect(row).toBeVisible()
  const { reports } = await service.request<{ reports: { id: number }[] }>(
    'GET /api/admin/bug-reports/data',
  )
  const saveNoteOfColleague = (text: string) =>
    service.request(`POST /api/admin/bug-reports/${reports[0]!.id}/update`, { admin_notes: text })
  await saveNoteOfColleague('Tom looks into it.')
  await row.click()
  const notes = page.getByLabel('Admin Notes')
  await expect(notes).toHaveValue('Tom looks into it.')
  await notes.fill('It is the price list.')
  await saveNoteOfColleague('Tom has found it.')
  await clickButton(page, 'Update Bug Report')
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('“Tom has found it.”')
  await expect(notes).toHaveValue('It is the price list.')
  await clickButton(page, 'Update Bug Report')
  await expect(page.getByText(/^Bug #\d+ updated/)).toBeVisible()
})

test('administrators see message volume and users in Usage & Analytics, and can reload it after an error', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/admin/dashboard/data', {
    status: 500,
    body: { error: 'Away.' },
  })
  await page.goto('/?openUsageAnalytics=1')
  const panel = page.getByRole('region', { name: 'Usage & Analytics' })
  await expect(panel.getByText('Away.')).toBeVisible()
  await clickButton(panel, 'Refresh')
  await expect(panel.getByText('Message Volume (14 Days)')).toBeVisible()
  await panel.getByRole('tab', { name: 'Users' }).click()
  await expect(panel.getByRole('row', { name: /Joan Milton/ })).toContainText('Never')
})

test('a super admin can inspect a user’s conversation and return to the QA reviews', async ({
  page,
  service,
}) => {
  await page.goto('/superadmin/qa-reviews')
  await page.getByRole('link', { name: 'Sign in as Maya' }).click()
  const inspector = page.getByRole('region', { name: 'Live Thread Inspector' })
  await expect(inspector.getByText(/^Start a DEV test thread/)).toBeVisible()
  await expect(page).not.toHaveURL(/qa_live/)
  const { threads } = await service.request<{ threads: { id: number }[] }>('GET /api/chat/threads')
  await page.goto(`/?thread=${threads[0]!.id}&qa_live=1`)
  await clickButton(inspector.getByRole('article').last(), 'Flag for review')
  await expect(inspector.getByLabel('Concern')).toBeFocused()
  await page.keyboard.type('The prices are old.')
  // Closing the panel gives access to the conversation behind it. “QA Trace” opens the panel again.
  await clickButton(inspector, 'Close panel')
  await clickButton(page, /^QA Trace/)
  await clickButton(inspector, 'Run bounded review')
  await expect(inspector.getByText('87%')).toBeVisible()

  await service.stageResponse('POST /superadmin/stop-impersonation', { status: 500 })
  await clickButton(page, '← Return to Super Admin')
  await expect(inspector.getByRole('alert')).toBeVisible()
  await clickButton(page, '← Return to Super Admin')
  await expect(page).toHaveURL(/\/superadmin\/qa-reviews$/)
})
