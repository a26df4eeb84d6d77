import { expect, test } from './app.ts'
import {
  answerBrowserDialogs,
  openToolFromMenu,
  waitForFrames,
  clickButton,
  typeExtraTextIntoField,
} from './user.ts'

test('an automated workflow can be turned on once it has a recipient, and its logs can be read', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openToolFromMenu(page, 'AUTOMATION', 'Workflows')
  const panel = page.getByRole('region', { name: 'Automated Workflows' })
  const support = panel.getByRole('article', { name: 'Tech support' })
  await support.getByRole('switch').click()
  await expect(support.getByRole('alert')).toContainText('Choose who receives it')
  await expect(support.getByRole('switch')).not.toBeChecked()

  await support.getByText('Settings & activity').click()
  await clickButton(support, 'Edit subscribers')
  const dialog = page.getByRole('dialog', { name: 'Edit Subscribers: Tech Support' })
  await dialog.getByRole('checkbox', { name: 'Priya Raman' }).check()
  // A colleague adds another recipient in the meantime, who must be kept.
  const address = '/api/workflows/tech-support/subscribers'
  await service.request(`POST ${address}`, { user_ids: [], roles: ['admin'] })
  await clickButton(dialog, 'Save Subscribers')
  await expect(dialog).toHaveCount(0)
  const { subscribers } = await service.request<{ subscribers: { role?: string }[] }>(
    `GET ${address}`,
  )
  expect(subscribers).toHaveLength(2)
  await support.getByRole('switch').click()
  await expect(support.getByRole('switch')).toBeChecked()

  const estimates = panel.getByRole('article', { name: 'Estimate requests' })
  await estimates.getByText('Settings & activity').click()
  await clickButton(estimates, 'View All Logs →')
  const logs = page.getByRole('region', { name: 'Estimate requests — Logs' })
  await expect(logs.getByText(/customer service did not answer/)).toBeVisible()
  await clickButton(logs, 'Next →')
  await expect(logs.getByText('Page 2 of 3')).toBeVisible()
  await clickButton(logs, 'Back to Workflows')
  await expect(panel).toBeVisible()
})

test('the tool that receives support requests can be selected in the workflow settings', async ({
  page,
  service,
}) => {
  await page.goto('/?openWorkflows=1')
  const panel = page.getByRole('region', { name: 'Automated Workflows' })
  await panel.getByText('Your workflow setup').click()
  await clickButton(panel, 'Support / tasks')
  const editor = panel.getByRole('region', { name: 'Company workflow settings' })
  // An unsaved choice in one section is kept while another section is shown.
  await clickButton(panel, 'Notifications & reminders')
  const reminders = editor.getByLabel('Unclaimed request reminders')
  await reminders.selectOption('No repeat reminders')
  await clickButton(panel, 'Support / tasks')
  await expect(reminders).toBeHidden()
  await clickButton(panel, 'Notifications & reminders')
  await expect(reminders.locator('option:checked')).toHaveText('No repeat reminders')
  await clickButton(panel, 'Support / tasks')
  const support = editor.locator('[data-panel-section="Support destination"]')
  await support.getByRole('listitem').filter({ hasText: 'JobNimbus' }).getByRole('button').click()
  await service.stageResponse('PUT /api/service-requests/settings', { status: 500 })
  const target = support.getByRole('button', { name: /Automatic Tasks/ })
  await target.click()
  await expect(support.getByRole('alert')).toBeVisible()
  await target.click()
  await expect(support.getByText('JobNimbus → Automatic Tasks · Call back')).toBeVisible()
})

test('connecting a website form again after a lost response creates no duplicate, and the form can be tested', async ({
  page,
  service,
}) => {
  await page.goto('/?openWorkflows=1')
  const panel = page.getByRole('region', { name: 'Automated Workflows' })
  await panel.getByText('Website Forms', { exact: true }).click()
  await expect(panel.getByText('No one receives these submissions yet')).toBeVisible()
  await clickButton(panel, 'Connect a form')
  const dialog = page.getByRole('dialog', { name: 'Connect a form' })
  await dialog.getByLabel('Form name').fill('Gutter quiz')
  await dialog.getByLabel('Assigned team member').selectOption('Tom Okafor')
  await service.stageResponse('POST /api/website-form-settings', { lose: true })
  await clickButton(dialog, 'Save connection')
  await expect(dialog.getByRole('alert')).toBeVisible()
  await service.stageResponse('POST /api/website-form-settings', { hold: 'late' })
  await clickButton(dialog, 'Save connection')
  await typeExtraTextIntoField(dialog.getByLabel('Form name'))
  await service.release('late')
  await expect(panel.getByLabel('Website secret')).toHaveValue(/^qvf_/)
  const quiz = panel.getByRole('listitem').filter({ hasText: 'Gutter quiz' })
  await expect(quiz).toHaveCount(1)
  await clickButton(quiz, 'Send test submission')
  await expect(panel.getByText(/Test submission received/)).toBeVisible()
  const { requests } = await service.request<{ requests: { subject: string }[] }>(
    'GET /api/service-requests?status=all',
  )
  expect(requests.map(({ subject }) => subject)).toContain('Test submission: Gutter quiz')

  // The new secret replaces the old one and is shown only once, so it must be scrolled into view.
  answerBrowserDialogs(page, 'yes')
  const old = await panel.getByLabel('Website secret').inputValue()
  await clickButton(quiz, 'Replace secret')
  await expect(panel.getByLabel('Website secret')).not.toHaveValue(old)
  await expect(panel.getByLabel('Website secret')).toBeInViewport()
})

test('after a lost response, the switch of a workflow shows its actual state; a website form can be saved again after an edit conflict', async ({
  page,
  service,
}) => {
  await page.goto('/?openWorkflows=1')
  const panel = page.getByRole('region', { name: 'Automated Workflows' })
  const estimates = panel.getByRole('article', { name: 'Estimate requests' })
  await service.stageResponse('POST /admin/workflows/*', { lose: true })
  await estimates.getByRole('switch').click()
  await expect(estimates.getByRole('alert')).toBeVisible()
  await expect(estimates.getByRole('switch')).not.toBeChecked()

  await panel.getByText('Website Forms', { exact: true }).click()
  await clickButton(panel.getByRole('listitem').filter({ hasText: 'Free roof check' }), 'Edit')
  const dialog = page.getByRole('dialog', { name: 'Edit Free roof check' })
  await dialog.getByLabel('Form name').fill('Roof check')
  const address = '/api/website-form-settings'
  const { forms } = await service.request<{ forms: { id: number; name: string }[] }>(
    `GET ${address}`,
  )
  const form = forms.find(({ name }) => name === 'Free roof check')!
  await service.request(`POST ${address}/${form.id}/edit`, { ...form, category: 'Support' })
  await clickButton(dialog, 'Save connection')
  await expect(dialog.getByRole('alert')).toBeVisible()
  await clickButton(dialog, 'Save connection')
  const card = panel.getByRole('listitem').filter({ hasText: 'Roof check' })
  await expect(card.getByText(/^Support · /)).toBeVisible()

  // The dialog stays open until the list has reloaded. Editing the old version again would cause a
  // conflict.
  await clickButton(card, 'Edit')
  const next = page.getByRole('dialog', { name: 'Edit Roof check' })
  await next.getByLabel('Form name').fill('Roof check by Tom')
  await service.stageResponse(`GET ${address}`, { hold: 'saved' })
  await clickButton(next, 'Save connection')
  await expect(page.getByText('Connection saved.')).toBeVisible()
  await waitForFrames(page, 2)
  await expect(next).toBeVisible()
  await service.release('saved')
  await expect(next).toBeHidden()
  await expect(panel.getByRole('heading', { name: 'Roof check by Tom' })).toBeVisible()
})

test('a workflow for newsletter signups can be tested with a sample email, and saved signups can be sent again', async ({
  page,
  service,
}) => {
  await page.goto('/?openWorkflows=1')
  const panel = page.getByRole('region', { name: 'Automated Workflows' })
  await panel.getByText('Website forms → Mailchimp').click()
  await clickButton(panel, 'Retry saved work')
  await expect(panel.getByText('Saved signups were sent again.')).toBeVisible()
  await clickButton(panel, 'Edit settings')
  const dialog = page.getByRole('dialog', { name: 'Edit signup workflow' })
  await dialog.getByText('Test a sample email').click()
  await dialog.getByLabel('Paste the email body').fill('Name: Rita Moss\nEmail: rita@mail.example')
  await clickButton(dialog, 'Test sample')
  await expect(dialog.getByText('Rita Moss', { exact: true }).first()).toBeVisible()
  await dialog.getByLabel('Name', { exact: true }).first().fill('Storm tips')
  expect(answerBrowserDialogs(page, 'no')).toEqual([])
  await clickButton(dialog, 'Save workflow')
  await expect(panel.getByText('Workflow saved.')).toBeVisible()
  await expect(panel.getByRole('heading', { name: 'Storm tips' })).toBeVisible()

  await clickButton(panel, 'Add signup workflow')
  const other = page.getByRole('dialog', { name: 'New signup workflow' })
  await other.getByLabel('Name', { exact: true }).first().fill('Roof tips')
  await other.getByLabel('Mailchimp audience').selectOption({ index: 1 })
  await service.stageResponse('POST /api/email-forms/save', { hold: 'late' })
  await clickButton(other, 'Save workflow')
  await typeExtraTextIntoField(other.getByLabel('Name', { exact: true }).first())
  await service.release('late')
  await expect(panel.getByRole('heading', { name: 'Roof tips' })).toBeVisible()
  await expect(other).toBeHidden()
})

const SWITCHED_OFF = [
  { name: 'Estimate requests', route: 'POST /admin/workflows/*', press: 'Estimate requests' },
  {
    name: 'Storm tips by email',
    section: 'Website forms → Mailchimp',
    route: 'POST /api/email-forms/*',
    press: 'Pause',
  },
  {
    name: 'Free roof check',
    section: 'Website Forms',
    route: 'POST /api/website-form-settings/*',
    press: 'Disable',
  },
]

for (const { name, section, route, press: label } of SWITCHED_OFF)
  test(`if turning off the workflow “${name}” fails after the panel was closed, a dialog names the workflow`, async ({
    page,
    service,
  }) => {
    const said = answerBrowserDialogs(page, 'yes')
    await page.goto('/?openWorkflows=1')
    const panel = page.getByRole('region', { name: 'Automated Workflows' })
    if (section) await panel.getByText(section, { exact: true }).click()
    await service.stageResponse(route, {
      hold: 'refused',
      status: 422,
      body: { message: 'Not now.' },
    })
    const isAsked = page.waitForRequest((request) => request.method() === 'POST')
    await panel
      .getByRole(section ? 'button' : 'switch', { name: label, exact: true })
      .first()
      .click()
    await isAsked
    await clickButton(panel, 'Close')
    await expect(panel).toBeHidden()
    await service.release('refused')
    await expect.poll(() => said.at(-1)).toBe(`${name}: Not now.`)
  })
