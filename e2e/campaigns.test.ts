import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { answerDialogs, press, say } from './user.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Campaigns', exact: true })
const campaign = (page: Page, name: string) =>
  panel(page).getByRole('listitem').filter({ hasText: name }).getByRole('button', { name })

async function open(page: Page, name?: string) {
  await page.goto('/?openCampaigns=1')
  await expect(campaign(page, 'Spring roof check')).toBeVisible()
  if (name) await campaign(page, name).click()
}

async function pathOf(service: ServiceControl, name: string) {
  const { campaigns } = await service.ask<{ campaigns: { id: number; name: string }[] }>(
    'GET /api/campaigns',
  )
  return `/api/campaigns/${campaigns.find((each) => each.name === name)?.id}`
}

test('a campaign is planned once, gets its channel and goes to the archive and back', async ({
  page,
  service,
}) => {
  const asked = answerDialogs(page, 'no')
  await open(page)
  await press(panel(page), 'New')
  await panel(page).getByLabel('Campaign Name').fill('Gutter week')
  await panel(page).getByLabel('Budget ($)').fill('500')
  await press(panel(page), 'Back to Campaigns')
  expect(asked).toEqual(['Discard unsaved Campaign changes?'])

  // What was made is there, but nothing proves it: the next press asks for the same.
  await service.stage('POST /api/campaigns', { lose: true })
  await press(panel(page), 'Create')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await press(panel(page), 'Create')
  await expect(panel(page).getByRole('heading', { name: 'Gutter week' })).toBeVisible()

  await press(panel(page), 'Add Channel')
  await panel(page).getByLabel('Platform').selectOption('Radio')
  const channels = `POST ${await pathOf(service, 'Gutter week')}/platforms`
  await service.stage(channels, { body: { success: true } })
  await press(panel(page), 'Add Channel')
  await expect(panel(page).getByRole('alert')).toContainText('did not return the saved channel')
  await press(panel(page), 'Add Channel')
  await expect(panel(page).getByRole('listitem').filter({ hasText: 'Radio' })).toHaveCount(1)
  const sent = await service.log(channels)
  expect(new Set(sent.map(({ headers }) => headers['x-client-request-id'])).size).toBe(1)

  answerDialogs(page, 'yes')
  await press(panel(page), 'Archive Campaign')
  await expect(campaign(page, 'Spring roof check')).toBeVisible()
  await expect(campaign(page, 'Gutter week')).toBeHidden()
  await press(panel(page), 'Archived')
  await panel(page)
    .getByRole('listitem')
    .filter({ hasText: 'Gutter week' })
    .getByRole('button', { name: 'Restore' })
    .click()
  await press(panel(page), 'Back to Campaigns')
  await expect(campaign(page, 'Gutter week')).toHaveCount(1)
})

test('an old form keeps the status that was changed in the chat', async ({ page, service }) => {
  await open(page, 'Storm season')
  await press(panel(page), 'Edit')
  await panel(page).getByLabel('Notes').fill('After the first storm')
  await say(page, 'Mark Storm season as active')
  await expect(page.getByText('is marked active in your plan')).toBeVisible()
  await press(panel(page), 'Update')
  await expect(panel(page).getByText('ACTIVE', { exact: true })).toBeVisible()
  const [put] = await service.log(`PUT ${await pathOf(service, 'Storm season')}`)
  expect(put?.body).toMatchObject({ overall_status: 'active', notes: 'After the first storm' })
})

test('a note and a link stay while others are looked at, and are saved once', async ({
  page,
  service,
}) => {
  await open(page, 'Storm season')
  await panel(page).getByRole('tab', { name: 'Log' }).click()
  await panel(page).getByPlaceholder('Add a note…').fill('Wait for the forecast')
  await panel(page).getByRole('tab', { name: 'Tracking links (UTM)' }).click()
  await panel(page).getByLabel('Link name').fill('Flyer')
  await panel(page).getByLabel('Website page').fill('brightwater')
  await press(panel(page), 'Save tracking link')
  await expect(panel(page).getByRole('alert')).toContainText('Enter a whole address')
  await panel(page).getByLabel('Website page').fill('https://brightwater.example/storm')
  await press(panel(page), 'Save tracking link')
  await expect(panel(page).getByText('utm_campaign=flyer')).toBeVisible()
  const sent = await service.log(`POST ${await pathOf(service, 'Storm season')}/utm-builders`)
  expect(sent.at(-1)?.body).toEqual({
    label: 'Flyer',
    destination_url: 'https://brightwater.example/storm',
  })

  await panel(page).getByRole('tab', { name: 'Log' }).click()
  await panel(page).getByPlaceholder('Add a note…').press('Enter')
  await expect(panel(page).getByRole('listitem').filter({ hasText: 'forecast' })).toHaveCount(1)
  await expect(panel(page).getByPlaceholder('Add a note…')).toHaveValue('')
})
