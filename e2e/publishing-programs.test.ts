import { expect, test } from './kit.ts'
import { answerBrowserDialogs, clickButton } from './user.ts'

test('a publishing schedule can be planned, and starting it again after a lost response creates no duplicate', async ({
  page,
  kit,
  service,
}) => {
  await kit.connectToService()
  await kit.open('programs')
  const newsletters = page.getByRole('figure', { name: 'Of newsletters' })
  const cards = newsletters.getByRole('list', { name: 'Automatic newsletters' }).locator('h3')
  await expect(cards).toHaveCount(3)
  await newsletters.getByText('Set up automatic newsletters').click()
  const brief = newsletters.getByLabel('What should Quorvin write about?')
  const suggest = newsletters.getByRole('button', { name: 'Suggest topics' })
  await brief.fill('Nine char   ')
  await expect(suggest).toBeDisabled()
  await brief.fill('Refuse this, please')
  await suggest.click()
  await expect(newsletters.getByRole('alert')).toHaveText(/Try a different/)

  const topics = newsletters.getByRole('group', { name: 'Choose the topics you want' })
  await brief.fill('Roofs before the winter')
  await service.stageResponse('POST /api/marketing/editorial-plans/propose', { hold: 'topics' })
  await suggest.click()
  // Other settings require other topics, so the settings are disabled while the topics load.
  for (const field of ['Repeat', 'Minute', 'Calendar timezone'])
    await expect(newsletters.getByLabel(field)).toBeDisabled()
  await service.release('topics')
  await expect(topics.getByRole('checkbox', { checked: true })).toHaveCount(6)
  await newsletters.getByLabel('Minute').selectOption('30')
  await expect(topics).toBeHidden()
  await suggest.click()
  await topics.getByRole('checkbox').first().uncheck()

  const start = 'POST /api/marketing/editorial-plans/start'
  const denied = { success: false, status: 'denied', message: 'Your plan has no schedules.' }
  await service.stageResponse(start, { body: denied, hold: 'start' })
  await clickButton(newsletters, 'Approve topics & start')
  // The topics can't be changed while the schedule is being started.
  await topics.getByRole('checkbox').last().click({ force: true })
  await expect(topics.getByRole('checkbox', { checked: true })).toHaveCount(5)
  await service.release('start')
  await expect(newsletters.getByRole('alert')).toHaveText(denied.message)
  await service.stageResponse(start, { lose: true })
  await clickButton(newsletters, 'Approve topics & start')
  await expect(newsletters.getByRole('alert')).toHaveText(/could not be reached/)
  await clickButton(newsletters, 'Approve topics & start')
  await expect(page.getByText(/^Schedule started/)).toBeVisible()
  await expect(cards).toHaveCount(4)
  await expect(brief).toHaveValue('Roofs before the winter')

  // The schedule reloads as soon as the window gets the focus again.
  const started = newsletters.getByRole('listitem').filter({ hasText: 'Roofs before the winter' })
  await expect(started).toContainText('preparing')
  await service.finishJobs()
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(started).toContainText('· scheduled')
})

test('a publishing schedule can be ended and then removed, and shows an error if a change is rejected', async ({
  page,
  kit,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await kit.connectToService()
  await kit.open('programs')
  const website = page.getByRole('figure', { name: 'Of a website' })
  await clickButton(website, 'Storm season')
  await clickButton(website, 'Resume')
  await expect(website.getByRole('alert')).toHaveText(/This plan has ended/)

  await clickButton(website, 'Back to programs')
  await clickButton(website, 'Roof advice on Fridays')
  await expect(website.getByRole('alert')).toHaveCount(0)
  await clickButton(website, 'End')
  expect(dialogTexts).toEqual([expect.stringMatching(/^End “Roof advice on Fridays”\?/)])
  await expect(website.getByText('ACTIVE', { exact: true })).toBeVisible()

  answerBrowserDialogs(page, 'yes')
  const change = 'POST /api/marketing/wordpress/programs/*'
  await service.stageResponse(change, { lose: true })
  await clickButton(website, 'End')
  await expect(website.getByRole('alert')).toHaveText(/could not be reached/)
  await clickButton(website, 'End')
  await expect(
    page.locator('[data-tone="warning"]', { hasText: 'already being published' }),
  ).toBeVisible()
  await expect(website.getByRole('button', { name: 'End' })).toHaveCount(0)
  await clickButton(website, 'Discuss with Quorvin')
  await expect(page.getByLabel('Asked')).toHaveText(/^Review WordPress editorial program #\d+/)

  await clickButton(website, 'Remove stopped schedule')
  await expect(website.getByRole('button', { name: 'Storm season' })).toBeVisible()
  await expect(website.getByRole('button', { name: 'Roof advice on Fridays' })).toHaveCount(0)
})

test('a team member can get access to newsletters, even if a colleague has changed the access in the meantime', async ({
  page,
  kit,
  service,
}) => {
  const address = '/api/company-tool-access/newsletters/0'
  await service.stageResponse(`GET ${address}`, { status: 500 })
  await kit.connectToService()
  await kit.open('access')
  await clickButton(page, 'Retry')
  await page.getByText('1 shared · Edit').click()
  const priya = page.getByLabel('Priya Raman: access')
  await priya.selectOption('Work')
  await service.request(`PUT ${address}`, { version: 1, grants: [] })
  await clickButton(page, 'Save access')
  await expect(page.getByRole('alert')).toHaveText(/Someone else has changed/)
  await expect(page.getByLabel('Tom Okafor: access')).toHaveValue('')
  await expect(priya).toHaveValue('work')
  await service.stageResponse(`PUT ${address}`, { lose: true })
  await clickButton(page, 'Save access')
  await expect(page.getByRole('alert')).toHaveText(/could not be reached/)
  await clickButton(page, 'Save access')
  await expect(page.getByText('Team access saved.')).toBeVisible()
  const { grants } = await service.request<{ grants: object[] }>(`GET ${address}`)
  expect(grants).toEqual([{ user_id: 13, permission: 'work' }])
})

test('staff members see whether they can edit a website or only view it', async ({
  page,
  service,
}) => {
  await service.signIn({ user: { id: 12 } })
  await page.goto('/?openWebsiteManager=1')
  await clickButton(page, 'Open WordPress Sites')
  const getSite = (name: string) => page.getByRole('listitem').filter({ hasText: name }).first()
  await expect(getSite('Brightwater Roofing')).toContainText('Shared with you · Work access')
  await expect(getSite('Harbor Gutters')).toContainText('Shared with you · View only.')
})
