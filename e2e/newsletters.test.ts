import type { Page } from '@playwright/test'
import { getViolations } from './accessibility.ts'
import { expect, test } from './app.ts'
import { answerDialogs, clickButton, clickImmediately } from './user.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Newsletters', exact: true })
const email = (page: Page) => page.frameLocator('iframe[title="Full newsletter preview"]')
const QUESTION = 'Discard unsaved Newsletter changes?'

async function open(page: Page, view: string) {
  await page.goto('/?openNewsletters=1')
  await panel(page).getByRole('tab', { name: view }).click()
}

const countRequestIds = (log: { body: unknown }[]) =>
  new Set(log.map(({ body }) => (body as { client_request_id: string }).client_request_id)).size

test('importing a design as an email template and using it for a newsletter creates no duplicates', async ({
  page,
  service,
}) => {
  const designs = '/api/marketing/mailchimp/design-templates'
  await open(page, 'Templates')
  await clickButton(panel(page), 'Choose from Quorvin designs')
  await panel(page).getByRole('button', { name: 'Storm season' }).click()
  await panel(page).getByLabel('Design page').selectOption('2. What we do')
  await clickButton(panel(page), 'Preview email layout')
  await expect(
    page.frameLocator('iframe[title="Email template preview"]').getByText('every shingle'),
  ).toBeVisible()
  await panel(page).getByLabel('Template name').fill('What we do')
  await service.stageResponse(`POST ${designs}`, { lose: true })
  await clickButton(panel(page), 'Import this email template')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await clickButton(panel(page), 'Import this email template')

  await panel(page)
    .getByRole('region', { name: 'What we do' })
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors')
  const drafts = `POST ${designs}/*/use`
  await service.stageResponse(drafts, { hold: 'draft' })
  await panel(page).getByLabel('Email subject').fill('What we do for you')
  await page.keyboard.type('\n, neighbors\n')
  await service.release('draft')
  await expect(email(page).getByText('every shingle')).toBeVisible()
  await expect(panel(page).getByText('Nothing was sent.')).toBeVisible()
  await panel(page).getByRole('tab', { name: 'Templates' }).click()
  await expect(panel(page).getByRole('button', { name: /What we do$/ })).toHaveCount(1)
  const sent = await service.getRequests(`POST ${designs}`)
  expect([sent.length, countRequestIds(sent)]).toEqual([2, 1])
  const made = await service.getRequests(drafts)
  expect(made.map(({ body }) => body)).toMatchObject([{ subject: 'What we do for you' }])
})

test('newsletter templates are shown immediately when the user returns to their tab, and disappear if access is denied', async ({
  page,
  service,
}) => {
  const route = 'GET /api/marketing/mailchimp/design-templates'
  const template = panel(page).getByRole('button', { name: /Spring roof check/ })
  const leave = () => panel(page).getByRole('tab', { name: 'Drafts' }).click()
  const comeBack = () => panel(page).getByRole('tab', { name: 'Templates' }).click()
  await open(page, 'Templates')
  await expect(template).toBeVisible()
  await leave()
  await service.stageResponse(route, {
    hold: 'refusal',
    status: 403,
    body: { message: 'Not yours.' },
  })
  await comeBack()
  await expect(template).toBeVisible()
  await service.release('refusal')
  await expect(panel(page).getByText('Not yours.')).toBeVisible()
  await expect(template).toBeHidden()
})

test('newsletter templates, audiences and drafts also work if the service sends their IDs as strings', async ({
  page,
  service,
}) => {
  const designs = '/api/marketing/mailchimp/design-templates'
  const template = { id: 'a1', name: 'Plain letter', html: '<p>Dear neighbor</p>' }
  const list = {
    ready: true,
    templates: [template],
    audiences: [{ id: '0123', name: 'Neighbors' }],
  }
  await service.stageResponse(`GET ${designs}`, { body: list, times: 9 })
  await service.stageResponse(`GET ${designs}/a1`, { body: template, times: 9 })
  await service.stageResponse(`POST ${designs}/a1/use`, {
    body: { draft_id: 'd1', message: 'Made.' },
  })
  await service.stageResponse('GET /api/marketing/mailchimp/draft-designs/d1', {
    body: { ...template, id: 'd1', subject: 'Spring' },
    times: 9,
  })
  await open(page, 'Templates')
  await clickButton(panel(page), /Plain letter$/)
  await panel(page)
    .getByRole('region', { name: 'Plain letter' })
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors')
  await clickButton(panel(page), 'Create newsletter draft')
  await expect(email(page).getByText('Dear neighbor')).toBeVisible()
  const [sent] = await service.getRequests(`POST ${designs}/a1/use`)
  expect(sent?.body).toMatchObject({ list_id: '0123' })
})

test('an image in a newsletter can be selected by click or keyboard, and is replaced only once', async ({
  page,
  service,
}) => {
  await open(page, 'Drafts')
  await panel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  const gutters = panel(page).getByRole('button', { name: 'Select image: Gutters on Oak Lane' })
  const image = panel(page).getByRole('button', { name: 'Image 3' })
  await expect(gutters).toBeVisible()
  // A button above the image receives the click.
  await email(page).getByAltText('Gutters on Oak Lane').click({ force: true })
  await expect(image).toHaveAttribute('aria-pressed', 'true')
  await clickButton(panel(page), 'Add an image')
  await gutters.press('Enter')
  await expect(image).toHaveAttribute('aria-pressed', 'true')
  await panel(page).getByLabel('What should the image show?').fill('A desk with a letter')

  const asked = answerDialogs(page, 'no')
  await panel(page).getByRole('tab', { name: 'Reports' }).click()
  await clickButton(panel(page), 'Image 1')
  await panel(page).getByLabel('Newsletter draft').selectOption({ index: 2 })
  expect(asked).toEqual([QUESTION, QUESTION, QUESTION])
  await expect(image).toHaveAttribute('aria-pressed', 'true')

  await clickButton(panel(page), 'Generate image')
  await expect(panel(page).getByLabel('Image description')).toHaveValue('Gutters on Oak Lane')
  await panel(page).getByLabel('Image description').fill('A letter on a desk')
  const list = await service.request<{ drafts: { id: number }[] }>(
    'GET /api/marketing/mailchimp/draft-designs',
  )
  const apply = `POST /api/marketing/mailchimp/draft-designs/${list.drafts[0]?.id}/apply-image`
  await service.stageResponse(apply, { lose: true })
  await clickButton(panel(page), 'Use this image in newsletter')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await clickButton(panel(page), 'Reload drafts')
  await expect(email(page).getByAltText('A letter on a desk')).toBeVisible()
  await clickButton(panel(page), 'Use this image in newsletter')
  await expect(panel(page).getByText('was replaced')).toBeVisible()
  await expect(panel(page).getByLabel('What should the image show?')).toHaveValue('')
  expect(countRequestIds(await service.getRequests(apply))).toBe(1)
  await expect(email(page).locator('img')).toHaveCount(3)
  // The preview keeps its scroll position, so that the image stays visible.
  const top = () =>
    panel(page)
      .getByRole('region', { name: 'Newsletter', exact: true })
      .evaluate(({ scrollTop }) => scrollTop)
  await expect.poll(top).toBeGreaterThan(0)
})

test('a newsletter draft stays open and keeps its image instructions while another tab is shown', async ({
  page,
}) => {
  await open(page, 'Drafts')
  const draft = panel(page).getByLabel('Newsletter draft')
  await draft.selectOption({ index: 1 })
  const chosen = await draft.inputValue()
  await panel(page).getByText('Brand Kit, style & inspiration').click()
  const style = panel(page).getByLabel('Image instructions')
  await style.fill('Warm evening light')
  await panel(page).getByRole('tab', { name: 'Templates' }).click()
  await panel(page).getByRole('tab', { name: 'Drafts' }).click()
  await expect(draft).toHaveValue(chosen)
  await panel(page).getByText('Brand Kit, style & inspiration').click()
  await expect(style).toHaveValue('Warm evening light')
  const asked = answerDialogs(page, 'no')
  await panel(page).getByRole('tab', { name: 'Programs' }).click()
  await clickButton(panel(page), 'Monthly roof letter')
  await clickButton(panel(page), 'Back to Newsletters')
  await clickButton(panel(page), 'Close')
  expect(asked).toEqual([QUESTION])
})

test('an image for a newsletter that is finished late doesn’t replace text typed in the meantime', async ({
  page,
  service,
}) => {
  await open(page, 'Drafts')
  await panel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  await panel(page).getByLabel('What should the image show?').fill('A desk with a letter')
  await service.stageResponse('POST /api/marketing/mailchimp/draft-designs/*', { hold: 'picture' })
  await clickButton(panel(page), 'Generate image')
  answerDialogs(page, 'yes')
  await panel(page).getByRole('tab', { name: 'Templates' }).click()
  await panel(page).getByRole('tab', { name: 'Drafts' }).click()
  await panel(page).getByText('Brand Kit, style & inspiration').click()
  const style = panel(page).getByLabel('Image instructions')
  await style.fill('Warm evening light')
  await service.release('picture')
  await expect(panel(page).getByText('Your image is ready')).toBeVisible()
  await expect(style).toHaveValue('Warm evening light')
})

test('a monthly newsletter that requires approval can be set up for one audience', async ({
  page,
}) => {
  await open(page, 'Programs')
  await panel(page).getByText('Set up automatic newsletters').click()
  await expect(panel(page).getByText('Choose an audience first.')).toBeVisible()
  await panel(page)
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors · 1,380 contacts')
  const brief = panel(page).getByLabel('What should Quorvin write about?')
  await brief.fill('What neighbors can do before a storm')
  const asked = answerDialogs(page, 'no')
  await panel(page).getByLabel('Audience', { exact: true }).selectOption('All audiences')
  expect(asked).toEqual([QUESTION])
  await expect(brief).toHaveValue('What neighbors can do before a storm')
  await panel(page).getByLabel('Repeat').selectOption('Every month')
  await panel(page).getByLabel('Approval').selectOption('Ask me to approve each newsletter')
  await clickButton(panel(page), 'Suggest topics')
  await clickButton(panel(page), 'Approve topics & start')
  const program = panel(page).getByRole('button', { name: /^What neighbors can do before/ })
  await program.click()
  await expect(panel(page).getByText('monthly at 12:00 PM')).toBeVisible()
  await expect(panel(page).getByText('Approval each time')).toBeVisible()
})

test('if a newsletter schedule can’t be paused after the user has left it, a dialog shows the reason', async ({
  page,
  service,
}) => {
  const pause = 'POST /api/marketing/mailchimp/programs/*'
  const body = { error: 'Mailchimp is away.' }
  await service.stageResponse(pause, { status: 503, body, hold: 'pause' })
  await open(page, 'Programs')
  await clickButton(panel(page), 'Monthly roof letter')
  const said = answerDialogs(page, 'no')
  await clickButton(panel(page), 'Pause')
  await clickImmediately(panel(page).getByRole('button', { name: 'Back to Newsletters' }))
  await expect(panel(page).getByRole('tab', { name: 'Programs' })).toBeVisible()
  await expect.poll(() => service.getRequests(pause)).toHaveLength(1)
  await service.release('pause')
  await expect.poll(() => said).toEqual(['Monthly roof letter: Mailchimp is away.'])
})

for (const isHurried of [false, true])
  test(`a removed newsletter schedule disappears before the list reloads${isHurried ? ', even after going back early' : ''}`, async ({
    page,
    service,
  }) => {
    await open(page, 'Programs')
    const schedule = panel(page).getByRole('button', { name: 'Summer of gutters' })
    await schedule.click()
    const removal = 'DELETE /api/marketing/editorial-plans/*'
    await service.stageResponse(removal, { hold: 'removal' })
    await clickButton(panel(page), 'Remove stopped schedule')
    await expect.poll(() => service.getRequests(removal)).toHaveLength(1)
    if (isHurried) {
      await clickImmediately(panel(page).getByRole('button', { name: 'Back to Newsletters' }))
      await expect(schedule).toBeVisible()
    }
    await service.stageResponse('GET /api/marketing/mailchimp/programs', { hold: 'list', times: 9 })
    await service.release('removal')
    await expect(panel(page).getByRole('button', { name: 'Monthly roof letter' })).toBeVisible()
    await expect(schedule).toHaveCount(0)
    await service.clearStagedResponses()
  })

test('users with read-only access can’t change newsletters, and a loading error isn’t shown as “not connected”', async ({
  page,
  service,
}) => {
  await service.signIn({ user: { id: 12 } })
  await service.stageResponse('GET /api/marketing/mailchimp/programs', { status: 500 })
  await page.goto('/?openMailchimp=1')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await expect(panel(page).getByText('not connected')).toBeHidden()
  await clickButton(panel(page), 'Try again')
  await expect(panel(page).getByRole('button', { name: 'Draft newsletter' })).toBeDisabled()
  expect(await getViolations(page, '.qv-newsletters')).toEqual([])
  await clickButton(panel(page), 'Review drafts')
  await panel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  await expect(email(page).getByAltText('Gutters on Oak Lane')).toBeVisible()
  await expect(panel(page).getByRole('button', { name: /^Select image/ })).toHaveCount(0)
  await expect(panel(page).getByRole('button', { name: 'Generate image' })).toBeDisabled()
})

test('all tabs of Newsletters are accessible', async ({ page }) => {
  await open(page, 'Campaigns')
  for (const view of ['Campaigns', 'Drafts', 'Templates', 'Reports', 'Programs']) {
    await panel(page).getByRole('tab', { name: view }).click()
    await page.waitForLoadState('networkidle')
    expect(await getViolations(page, '.qv-newsletters'), view).toEqual([])
  }
  // Check the controls next to the email. The email itself is in a frame that the check can't
  // access.
  const beside = '.qv-newsletters-beside > :last-child'
  await panel(page).getByRole('tab', { name: 'Drafts' }).click()
  await panel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  await expect(panel(page).getByRole('button', { name: 'Image 3' })).toBeVisible()
  expect(await getViolations(page, beside)).toEqual([])
  await panel(page).getByRole('tab', { name: 'Templates' }).click()
  await clickButton(panel(page), /Preview & use template/)
  await expect(panel(page).getByLabel('Email subject')).toBeVisible()
  expect(await getViolations(page, beside)).toEqual([])
})
