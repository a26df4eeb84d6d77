import type { Page } from '@playwright/test'
import { getAccessibilityViolations } from './accessibility.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import {
  answerBrowserDialogs,
  simulateReturnToPage,
  openToolFromMenu,
  waitForFrames,
  clickButton,
  clickWithoutWaitingForResponse,
} from './user.ts'

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()
const getRow = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name })
const selectSearchType = (page: Page, name: string) =>
  page.getByRole('combobox', { name: 'Search type' }).selectOption(name)
const getPanel = (page: Page) =>
  page.getByRole('region', { name: 'Market Intelligence', exact: true })

async function searchBusinesses(page: Page, text: string) {
  await page.getByLabel('Business name or category and location').fill(text)
  await clickButton(page, 'Search')
}

async function openBusinessList(page: Page, service: ServiceControl, title: string) {
  const { jobs } = await service.request<{ jobs: { id: number; title: string }[] }>(
    'GET /api/mi/jobs',
  )
  const { id } = jobs.find((list) => list.title === title)!
  await page.goto(`/?mi_job_id=${id}`)
  await expect(page.getByRole('heading', { name: title })).toBeVisible()
  // The name of the company arrives with another response, so wait for that.
  await expect(page.getByText('Saved company')).toHaveCount(0)
}

/** Confirms all dialogs, and returns their texts. */
const confirmDialogs = (page: Page): string[] => answerBrowserDialogs(page, 'yes')

/** Returns the first names of the people who were looked up. */
async function getLookedUpNames(service: ServiceControl): Promise<string[]> {
  const { jobs } = await service.request<{ jobs: { id: number; title: string }[] }>(
    'GET /api/mi/jobs',
  )
  const { id } = jobs.find((list) => list.title === 'Landlords near the harbor')!
  const list = await service.request<{ results: { id: number }[] }>(`GET /api/mi/jobs/${id}`)
  const log = await Promise.all(
    list.results.map((business) =>
      service.getRequests(`POST /api/mi/results/${business.id}/apollo-reveal`),
    ),
  )
  return log.flat().map(({ body }) => (body as { first_name: string }).first_name)
}

test('in Market Intelligence, company names that load late don’t move other controls, and an error is announced only once', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/companies', { hold: 'names' })
  const runs = [{ id: 1, kind: 'enrichment', status: 'needs_attention', note: 'No credits left.' }]
  await service.stageResponse('GET /api/mi/runs', { body: { runs } })
  await page.goto('/?openMarketIntel=1')
  const company = page.getByRole('combobox', { name: 'Research company' })
  const alert = getPanel(page).getByRole('alert')
  await expect(alert).toContainText('No credits left.')
  const before = await company.boundingBox()
  await service.release('names')
  await expect(company).toContainText('Brightwater Roofing')
  expect(await company.boundingBox()).toEqual(before)

  const read = await alert.elementHandle()
  await openTab(page, 'Competitors')
  await expect(page.getByText('Understand your competitors')).toBeVisible()
  // If this element were replaced, screen readers would announce it again.
  expect(await read?.evaluate((element) => element.isConnected)).toBe(true)
})

test('businesses found by a search can be saved as a list, and one of them can become a lead with a contact', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openToolFromMenu(page, 'SALES & MARKETING', 'Market Intelligence')
  const answered = page.waitForResponse('**/api/mi/search?*')
  await searchBusinesses(page, 'property managers in Port Alder')
  const found = (await (await answered).json()) as { results: { name: string }[] }
  const heard = page.locator('.qv-toasts')
  await expect(heard).toHaveText(`${found.results.length} businesses found.`)
  await clickButton(page, 'Clear')
  for (const name of ['Quayside Rentals', 'Tideway Homes', 'Saltmarsh Estates'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check()
  await service.stageResponse('POST /api/mi/save', { lose: true })
  await clickButton(page, 'Save list & research (3)')
  await expect(page.getByRole('alert')).toContainText('could not be reached')
  await expect(page.getByRole('checkbox', { name: 'Select Tideway Homes' })).toBeChecked()
  await clickButton(page, 'Save list & research (3)')
  await expect(page.getByText(/^Enriching/)).toBeVisible()
  await expect(getRow(page, 'Lighthouse Row')).toHaveCount(0)
  const saves = await service.getRequests('POST /api/mi/save')
  expect(
    new Set(
      saves.map(({ body }) => (body as object & { client_request_id: string }).client_request_id),
    ).size,
  ).toBe(1)
  // The businesses are sent as they were received, including null and unused fields.
  const { results } = saves[0]!.body as typeof found
  const names = results.map(({ name }) => name)
  expect(results).toEqual(found.results.filter(({ name }) => names.includes(name)))

  await service.finishJobs()
  await expect(heard).toHaveText('Research finished.')
  await expect(page.getByText(/Research finished — 3 of 3/)).toBeVisible()
  await getRow(page, 'Tideway Homes').hover()
  await getRow(page, 'Tideway Homes').getByRole('button', { name: 'Save / review updates' }).click()
  await clickButton(page, 'Add business to Lead Tracker')
  const saved = 'Tideway Homes is in your Lead Tracker.'
  await expect(page.getByText(saved)).toBeVisible()
  // The clicked button has disappeared, so the message gets the focus.
  await expect(page.locator(':focus')).toHaveAccessibleName(saved)
  await page.getByRole('button', { name: 'Add to Contacts' }).first().click()
  await expect(page.getByText('is in your contacts.')).toBeVisible()
  const { leads } = await service.request<{ leads: { title: string }[] }>('GET /api/lead-tracker')
  expect(leads.map(({ title }) => title)).toContain('Tideway Homes')
})

test('the results of a business search are kept if the next search fails, and are replaced only after a confirmation', async ({
  page,
  service,
}) => {
  const questions = answerBrowserDialogs(page, 'no')
  await page.goto('/?openMarketIntel=1')
  await searchBusinesses(page, 'dentists')
  await expect(getRow(page, 'Bright Cove Dental')).toBeVisible()
  await service.stageResponse('GET /api/mi/search', { status: 502, body: {} })
  await searchBusinesses(page, 'roofers')
  await expect(page.getByRole('alert')).toContainText('HTTP 502')
  await expect(getRow(page, 'Bright Cove Dental')).toBeVisible()
  await clickButton(page, 'New search')
  await expect(getRow(page, 'Bright Cove Dental')).toBeVisible()
  expect(questions).toEqual(['Start a new search? Unsaved results will be replaced.'])

  // Pressing Enter starts a new search although the first one is still pending.
  await service.stageResponse('GET /api/mi/search', { hold: 'slow' })
  await searchBusinesses(page, 'restaurants')
  const words = page.getByLabel('Business name or category and location')
  await words.fill('roofers')
  await words.press('Enter')
  await expect(getRow(page, 'Ridgeline Roofing')).toBeVisible()
  await service.release('slow')

  await service.stageResponse('GET /api/mi/search', { hold: 'late' })
  await searchBusinesses(page, 'restaurants')
  await openTab(page, 'Competitors')
  await searchBusinesses(page, 'roofers')
  await expect(getRow(page, 'Ridgeline Roofing')).toBeVisible()
  await service.release('late')
  await openTab(page, 'Find Leads')
  await expect(getRow(page, 'Noodle Pier')).toBeVisible()
  await openTab(page, 'Competitors')
  await expect(getRow(page, 'Noodle Pier')).toHaveCount(0)
})

test('the results of a business search are scrolled into view below a long form', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1100, height: 700 })
  await page.goto('/?openMarketIntel=1')
  await selectSearchType(page, 'Company Search')
  await page.getByLabel('Industry / Keywords').fill('roof')
  await clickButton(page, 'Search Companies')
  await expect(getRow(page, 'Ridgeline Roofing')).toBeInViewport()
})

test('contact details of several people are looked up one after another, at the price that the user has confirmed', async ({
  page,
  service,
}) => {
  const questions = confirmDialogs(page)
  await openBusinessList(page, service, 'Landlords near the harbor')
  const office = getRow(page, 'Quayside Rentals').first()
  await office.hover()
  await office.getByRole('button', { name: 'Research options' }).click()
  await clickButton(page, /^Find contact details/)
  await expect(page.getByRole('checkbox', { name: 'Select Greta Sato' })).toBeDisabled()
  for (const name of ['Ilse Marsh', 'Leila Kaur', 'Theo Birch'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check()
  const route = 'POST /api/mi/results/*'
  await service.stageResponse(route, {
    with: { first_name: 'Leila' },
    status: 503,
    body: { error: 'The provider rests.' },
  })
  await clickButton(page, 'Email + phone')
  await expect(page.getByText('1 of 3 processed. Stopped at Leila Kaur.')).toBeVisible()
  expect(questions.at(-1)).toContain('approximately 27 Apollo provider credits')
  await expect(page.getByRole('checkbox', { name: 'Select Theo Birch' })).toBeChecked()
  await expect(page.getByText('ilse.marsh@people.example')).toBeVisible()

  await page.getByRole('button', { name: 'Accept this match' }).first().click()
  await expect(page.getByText('The match was accepted.').first()).toBeVisible()
  await expect(page.getByRole('link', { name: 'petra@quayside.example' }).first()).toBeVisible()
  // The status of the lookup is shown next to the people, so it must not appear above the list,
  // too.
  await expect(page.getByText('Contact lookup · In progress')).toHaveCount(1)
})

test('looking up contact details continues while the user opens another tab of Market Intelligence', async ({
  page,
  service,
}) => {
  confirmDialogs(page)
  await openBusinessList(page, service, 'Landlords near the harbor')
  const office = getRow(page, 'Quayside Rentals').first()
  await office.hover()
  await office.getByRole('button', { name: 'Research options' }).click()
  await clickButton(page, /^Find contact details/)
  for (const name of ['Ilse Marsh', 'Leila Kaur', 'Theo Birch'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check()
  const route = 'POST /api/mi/results/*'
  await service.stageResponse(route, { with: { first_name: 'Ilse' }, hold: 'first' })
  await clickButton(page, 'Check email')
  await expect(page.getByText('Checking Ilse Marsh · 1 of 3…')).toBeVisible()
  await openTab(page, 'Competitors')
  await service.release('first')
  await expect.poll(() => getLookedUpNames(service)).toEqual(['Ilse', 'Leila', 'Theo'])
  await openTab(page, 'Find Leads')
  await expect(page.getByText('3 contact checks processed.')).toBeVisible()
  await expect(page.getByText('ilse.marsh@people.example')).toBeVisible()

  // Closing the panel stops the lookup, because each additional person costs credits.
  for (const name of ['Ilse Marsh', 'Leila Kaur'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check()
  await service.stageResponse(route, { with: { first_name: 'Ilse' }, hold: 'last' })
  await clickButton(page, 'Recheck email')
  await expect(page.getByText('Checking Ilse Marsh · 1 of 2…')).toBeVisible()
  await clickButton(page, 'Close Market Intelligence')
  await expect(getPanel(page)).toHaveCount(0)
  const answered = page.waitForResponse('**/apollo-reveal')
  await service.release('last')
  await (await answered).finished()
  await page.evaluate(() => fetch('/api/mi/runs'))
  expect(await getLookedUpNames(service)).toEqual(['Ilse', 'Leila', 'Theo', 'Ilse'])
})

test('switching tabs and returning to a list of businesses doesn’t reload the list', async ({
  page,
  service,
}) => {
  await openBusinessList(page, service, 'Landlords near the harbor')
  await expect(getRow(page, 'Tideway Homes')).toBeVisible()
  const id = new URL(page.url()).searchParams.get('mi_job_id')
  const countLoads = async () => (await service.getRequests(`GET /api/mi/jobs/${id}`)).length
  const before = await countLoads()
  await openTab(page, 'Competitors')
  await openTab(page, 'Find Leads')
  await expect(getRow(page, 'Tideway Homes')).toBeVisible()
  await clickButton(page, 'Saved lists')
  await clickButton(page, 'Current results')
  await expect(getRow(page, 'Tideway Homes')).toBeVisible()
  expect(await countLoads()).toBe(before)
})

test('the “Deep Dive” into a business shows its progress and then its report', async ({
  page,
  service,
}) => {
  const questions = confirmDialogs(page)
  await openBusinessList(page, service, 'Landlords near the harbor')
  await page.getByRole('checkbox', { name: 'Select Tideway Homes' }).check()
  await clickButton(page, /^Deep Dive \(1/)
  await expect(page.getByText('Deep Dive Analysis Running')).toBeVisible()
  expect(questions).toEqual(['Start deep research for Brightwater Roofing?'])
  await service.finishJobs()
  await expect(page.getByRole('article', { name: 'Tideway Homes' })).toBeVisible()
  await expect(page.getByText('2 businesses analyzed')).toBeVisible()
})

test('market research and plans also work if the service sends their IDs as strings', async ({
  page,
  service,
}) => {
  confirmDialogs(page)
  await openBusinessList(page, service, 'Landlords near the harbor')
  const job_id = Number(new URL(page.url()).searchParams.get('mi_job_id'))
  await service.stageResponse('POST /api/mi/deep-dive', {
    body: { deep_dive_ids: ['run-a', 'run-b'] },
  })
  const status = { status: 'complete', complete: 1, total: 1, failed: 0 }
  await service.stageResponse('GET /api/mi/deep-dive/status', {
    body: status,
    with: { ids: 'run-a,run-b' },
  })
  const dives = [{ id: 'dive-a', result_id: 1, job_id, company_id: null, name: 'Tideway Homes' }]
  await page.getByRole('combobox', { name: 'Research company' }).selectOption('General Research')
  await page.getByRole('checkbox', { name: 'Select Tideway Homes' }).check()
  await service.stageResponse('GET /api/mi/deep-dive/results', { body: { dives }, times: 9 })
  await clickButton(page, /^Deep Dive \(1/)
  await expect(page.getByRole('article', { name: 'Tideway Homes' })).toBeVisible()

  const plans = [{ id: 'plan-a', title: 'Spring plan' }]
  await service.stageResponse('GET /api/mi/plans', { body: { plans }, times: 9 })
  await openTab(page, 'All Saved Research')
  await openTab(page, 'Business Plans')
  await clickButton(page, 'Delete plan Spring plan')
  await expect.poll(() => service.getRequests('DELETE /api/mi/plans/plan-a')).toHaveLength(1)
})

test('saving nearby businesses sends their data exactly as the search returned it, and visit lists can have text IDs such as “round-a”', async ({
  page,
  service,
}) => {
  const place = { google_place_id: 'p1', name: 'Quayside', phone: null, distance_miles: '1.20' }
  const body = { results: [place], query: { near: 'Harbor Street', miles: 5 } }
  const near = 'GET /api/mi/search'
  await service.stageResponse(near, { with: { nearby_action: 'search' }, body })
  await service.stageResponse(near, {
    with: { nearby_action: 'lists' },
    body: { lists: [{ id: '0012', title: 'Old round' }] },
  })
  await page.goto('/?openMarketIntel=1')
  await selectSearchType(page, 'Find nearby businesses')
  const answered = page.waitForResponse('**/api/mi/search?nearby_action=search&*')
  await clickButton(page, 'Find nearby businesses')
  const { results, query } = (await (await answered).json()) as typeof body
  await page.getByRole('checkbox', { name: 'Select Quayside' }).check()

  const save = 'POST /api/mi/save'
  await service.stageResponse(save, { body: { id: 'round-a' } })
  await clickButton(page, 'Save visit list')
  await page.getByLabel('Notes').fill('Ask for Hugo')
  const round = { id: 'round-a', total: 1, items: [{ place_id: 'p1', status: 'not_visited' }] }
  await service.stageResponse(near, {
    with: { nearby_action: 'list', list_id: 'round-a' },
    body: round,
  })
  await service.stageResponse(save, { body: {} })
  await clickButton(page, 'Save visit details')
  await expect(page.getByText('Visit updated.')).toBeVisible()
  await clickButton(page, 'Close visit list')
  await page.getByText(/^Saved visit lists/).click()
  confirmDialogs(page)
  await service.stageResponse(save, { body: {} })
  await clickButton(page, 'Delete Old round')
  await expect(page.getByText('Old round')).toHaveCount(0)
  await clickButton(page, 'Save to research / Lead Tracker')
  await expect.poll(() => service.getRequests(save)).toHaveLength(4)
  const sent = (await service.getRequests(save)).map(({ body }) => body)
  expect(sent).toMatchObject([
    { nearby_action: 'visit_save', results },
    { nearby_action: 'visit_update', list_id: 'round-a', place_id: 'p1' },
    { nearby_action: 'visit_delete', list_id: '0012' },
    { results, query },
  ])
})

test('going back from a “Deep Dive” report scrolls to its business in the list', async ({
  page,
  service,
}) => {
  await openBusinessList(page, service, 'Landlords near the harbor')
  await page.getByRole('button', { name: 'Quayside Rentals' }).first().click()
  await clickButton(page, 'View full deep dive report →')
  await expect(page.getByRole('article', { name: 'Quayside Rentals' })).toBeInViewport()
  await clickButton(page, 'Back to results list')
  await expect(page.getByRole('checkbox', { name: 'Select Quayside Rentals' })).toBeInViewport()
  await expect(page.getByText('View Deep Dives')).not.toBeInViewport()
})

test('a list of businesses to visit near an address can be created, edited and printed', async ({
  page,
  service,
}) => {
  await page.goto('/?openMarketIntel=1')
  await selectSearchType(page, 'Find nearby businesses')
  const address = page.getByLabel('Near this location')
  await expect(address).toHaveValue(/Harbor Street/)
  await address.fill('Springfield')
  await clickButton(page, 'Find nearby businesses')
  await expect(page.getByRole('button', { name: 'Springfield, IL' })).toBeFocused()
  await address.fill('12 Harbor Street')
  await page.getByText('Map', { exact: true }).click()
  await clickButton(page, 'Use this map area')
  await expect(page.getByText('Starting point: Selected map area')).toBeVisible()
  await expect(address).toHaveValue('12 Harbor Street')
  await clickButton(page, 'Find location')
  await expect(page.getByText(/^Starting point: 12 Harbor Street/)).toBeVisible()
  await page.getByLabel('Within').selectOption('Custom distance')
  await page.getByLabel('Custom distance in miles').fill('1')
  await page.getByLabel('Custom distance in miles').fill('12')
  await clickButton(page, 'Find nearby businesses')
  await page.getByRole('checkbox', { name: 'Select all' }).check()
  await service.stageResponse('GET /api/mi/search', {
    with: { nearby_action: 'lists' },
    status: 500,
  })
  await clickButton(page, 'Save visit list')
  await expect(page.getByText('Visit list saved.')).toBeVisible()

  const visit = page.getByRole('group', { name: 'Quayside Rentals' })
  await visit.getByLabel('Notes').fill('Ask for Hugo')
  const asked = page.waitForEvent('dialog')
  const turn = clickButton(page, 'Next')
  const question = await asked
  expect(question.message()).toBe('Discard unsaved visit details?')
  await question.dismiss()
  await turn
  await expect(visit.getByLabel('Notes')).toHaveValue('Ask for Hugo')
  await visit.getByRole('button', { name: 'Save visit details' }).click()
  await expect(page.getByText('Visit updated.')).toBeVisible()

  const opened = page.waitForEvent('popup')
  await clickButton(page, 'Print this page')
  const paper = await opened
  await expect(paper.getByText('Ask for Hugo')).toBeVisible()
  await expect(paper.getByText(/^Google Maps · Page 1/)).toBeVisible()

  // The results must still be there after switching tabs. Opening a visit list must scroll it into
  // view.
  await service.clearStagedResponses()
  await openTab(page, 'Import')
  await openTab(page, 'Find Leads')
  await expect(address).toHaveValue(/^12 Harbor Street/)
  await expect(page.getByRole('checkbox', { name: 'Select Quayside Rentals' })).toBeVisible()
  await page.getByText(/^Saved visit lists/).click()
  await clickButton(page, 'Harbor round, December')
  await expect(page.getByRole('heading', { name: 'Harbor round, December' })).toBeInViewport()

  // Changing only the status keeps a note that someone else has written in the meantime.
  const lists = '/api/mi/search?nearby_action=lists'
  const { lists: rounds } = await service.request<{ lists: { id: number; title: string }[] }>(
    `GET ${lists}`,
  )
  const round = rounds.find(({ title }) => title === 'Harbor round, December')
  const page1 = `/api/mi/search?nearby_action=list&page=1&list_id=${round?.id}`
  const { items } = await service.request<{ items: { place_id: string; name: string }[] }>(
    `GET ${page1}`,
  )
  const place = items.find(({ name }) => name === 'Quayside Rentals')
  const note = 'Dog in the yard'
  const written = { nearby_action: 'visit_update', list_id: round?.id, ...place, note }
  await service.request('POST /api/mi/save', written)
  await visit.getByLabel('Visit status').selectOption('Follow up')
  await clickButton(visit, 'Save visit details')
  await expect(visit.getByLabel('Notes')).toHaveValue(note)
  await expect(visit.getByLabel('Visit status')).toHaveValue('follow_up')

  // The list can't be closed during a save, because a note that couldn't be saved would be lost.
  await visit.getByLabel('Notes').fill('Nobody there')
  await service.stageResponse('POST /api/mi/*', { hold: 'visit', status: 500 })
  await clickButton(visit, 'Save visit details')
  await expect(page.getByRole('button', { name: 'Close visit list' })).toBeDisabled()
  await service.release('visit')
  await expect(page.getByRole('button', { name: 'Close visit list' })).toBeEnabled()
  await expect(visit.getByLabel('Notes')).toHaveValue('Nobody there')
})

test('in a visit list, the next visit can be edited while the previous one is being saved', async ({
  page,
  service,
}) => {
  confirmDialogs(page)
  const near = 'GET /api/mi/search'
  const createVisit = (name: string) => ({ place_id: name, name, status: 'not_visited', note: '' })
  // The service may send the ID of the same visit list as a number or as a string.
  const lists = [
    { id: 12, title: 'Harbor round' },
    { id: 13, title: 'Oak Lane' },
  ]
  const round = {
    ...lists[0],
    id: '12',
    total: 2,
    items: [createVisit('Quayside'), createVisit('Seaview')],
  }
  await service.stageResponse(near, { with: { nearby_action: 'lists' }, body: { lists } })
  await service.stageResponse(near, { with: { nearby_action: 'list' }, times: 2, body: round })
  await page.goto('/?openMarketIntel=1')
  await selectSearchType(page, 'Find nearby businesses')
  await page.getByText(/^Saved visit lists/).click()
  await clickButton(page, 'Harbor round')

  const getNotesField = (name: string) => page.getByRole('group', { name }).getByLabel('Notes')
  const save = 'POST /api/mi/save'
  await service.stageResponse(save, { hold: 'visit', body: {} })
  await getNotesField('Quayside').click()
  await page.keyboard.type('Ask for Hugo')
  await clickWithoutWaitingForResponse(
    page.getByRole('group', { name: 'Quayside' }).getByRole('button', { name: /^Save/ }),
  )
  await getNotesField('Seaview').click()
  await page.keyboard.type('Dog in ')
  await service.release('visit')
  await expect(page.getByText('Visit updated.')).toBeVisible()
  await page.keyboard.type('the yard')
  await expect(getNotesField('Seaview')).toHaveValue('Dog in the yard')
  await expect(getNotesField('Quayside')).toHaveValue('Ask for Hugo')

  await service.stageResponse(save, { hold: 'deleted', body: {} })
  await clickWithoutWaitingForResponse(page.getByRole('button', { name: 'Delete Harbor round' }))
  await expect(page.getByRole('button', { name: 'Harbor round', exact: true })).toBeHidden()
  await service.release('deleted')
  await expect(getNotesField('Seaview')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Oak Lane', exact: true })).toBeVisible()
})

test('changing two notification settings of Market Intelligence quickly saves both of them', async ({
  page,
  service,
}) => {
  await page.goto('/?openMarketIntel=1')
  await service.stageResponse('POST /api/mi/notifications', { hold: 'first' })
  await clickButton(page, 'Completion notifications')
  const choices = page.getByRole('dialog', { name: 'Completion notifications' })
  await choices.getByRole('switch', { name: 'Email me' }).click()
  await choices.getByRole('switch', { name: 'Notify my devices' }).click()
  await service.release('first')
  await expect(choices.getByRole('switch', { name: 'Notify my devices' })).toBeChecked()
  expect(await service.request('GET /api/mi/notifications')).toMatchObject({
    email_enabled: false,
    push_enabled: true,
  })
})

test('the details of twenty residential areas are loaded with at most two requests at a time', async ({
  page,
  service,
}) => {
  const { research } = await service.request<{ research: { id: number; status: string }[] }>(
    'GET /api/mi/residential',
  )
  const { id } = research.find(({ status }) => status === 'complete')!
  const route = `GET /api/mi/residential/${id}`
  await service.stageResponse(route, { with: { overview: '1' }, hold: 'details', times: 99 })
  await page.goto('/?openMarketIntel=1')
  await selectSearchType(page, 'Find residential areas')
  await clickButton(page, 'Saved lists')
  await getRow(page, 'Port Alder, OR').getByRole('button').click()
  await expect(page.getByText(/^20 ZIP areas compared/)).toBeVisible()
  const countDetailRequests = async () =>
    (await service.getRequests(route)).filter(({ query }) => query['area_details']).length
  await expect.poll(countDetailRequests).toBe(2)
  await service.clearStagedResponses()
  await expect(page.getByText(/median income/)).toHaveCount(20)
  expect(await countDetailRequests()).toBe(20)

  await page.getByText('ZIP 97138 · 9,200 households').click()
  await page.getByText('See map & mailing routes').click()
  await expect(page.getByRole('img', { name: 'Census ZIP area 97138 boundary map' })).toBeVisible()
  const area = page.getByRole('region', { name: 'ZIP 97141' })
  await area.getByRole('button', { name: 'Save area' }).click()
  await expect(area.getByRole('button', { name: 'Remove saved area' })).toBeVisible()
  await area.getByRole('button', { name: 'Plan with Quorvin' }).click()
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(/ZIP area 97141/)
})

test('a market report opens once it is finished, and a retry after a lost response doesn’t request a second one', async ({
  page,
  service,
}) => {
  await page.goto('/?openMarketIntel=1')
  await openTab(page, 'Market Report')
  await page.getByLabel('Address or Location').fill('Harrow Bay')
  await service.stageResponse('GET /api/mi/location-analysis', { lose: true })
  await clickButton(page, 'Generate Market Report')
  await expect(page.getByRole('alert')).toContainText('could not be reached')
  await clickButton(page, 'Generate Market Report')
  await expect(page.getByText('This typically takes')).toBeVisible()
  await openTab(page, 'Import')
  await service.finishJobs()
  await expect(page.getByText('Report for Harrow Bay')).toBeVisible()
  const asked = await service.getRequests('GET /api/mi/location-analysis')
  expect(new Set(asked.map(({ query }) => query['client_request_id'])).size).toBe(1)
})

test('a CSV file of businesses can be imported as a list after its columns were assigned', async ({
  page,
  service,
}) => {
  await page.goto('/?openMarketIntel=1')
  await openTab(page, 'Import')
  const buffer = Buffer.from('Firm,Phone,Town\nHarbor Flats,555-1,Port Alder\n,555-2,Millbrook\n')
  const chooser = page.waitForEvent('filechooser')
  await clickButton(page, 'Select CSV file')
  await (await chooser).setFiles({ name: 'harbor.csv', mimeType: 'text/csv', buffer })
  await clickButton(page, 'Preview & Map Columns')
  await expect(page.getByText('(no name mapped)').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'Import & Enrich 2 Rows' })).toBeDisabled()
  await page.getByRole('combobox', { name: 'Map name' }).selectOption('firm')
  await service.stageResponse('POST /api/mi/import', {
    status: 422,
    body: { error: 'Line 2 has no name.' },
  })
  await clickButton(page, 'Import & Enrich 2 Rows')
  await expect(page.getByRole('alert')).toContainText('Line 2 has no name.')
  await expect(page.getByRole('combobox', { name: 'Map name' })).toHaveValue('firm')
  await clickButton(page, 'Import & Enrich 2 Rows')
  await expect(page.getByRole('heading', { name: 'harbor' })).toBeVisible()
  await expect(getRow(page, 'Harbor Flats')).toBeVisible()
})

test('the new title of a business list stays in its field if it is rejected, and the list closes when it is deleted', async ({
  page,
  service,
}) => {
  confirmDialogs(page)
  await openBusinessList(page, service, 'Landlords near the harbor')
  // After switching tabs, the focus stays on the selected tab.
  await openTab(page, 'Competitors')
  await openTab(page, 'Find Leads')
  await expect(page.getByRole('heading', { name: 'Landlords near the harbor' })).toBeVisible()
  await expect(page.getByRole('tab', { name: 'Find Leads' })).toBeFocused()
  await clickButton(page, 'Saved lists')
  await clickButton(page, 'List title: Landlords near the harbor')
  const title = page.getByRole('textbox', { name: 'List title' })
  await title.fill('Landlords')
  await service.stageResponse('PATCH /api/mi/jobs/*', { status: 500, body: { error: 'Not now.' } })
  await title.press('Enter')
  await expect(page.getByText('Not now.')).toBeVisible()
  await expect(title).toHaveValue('Landlords')
  await title.press('Enter')

  // Opening the title without changing it must not overwrite a colleague's new title.
  await clickButton(page, 'List title: Landlords')
  const [renamed] = await service.getRequests('PATCH /api/mi/jobs/*')
  await service.request(`PATCH ${renamed!.path}`, { title: 'Harbor landlords' })
  const lists = page.waitForResponse((answer) => /\/api\/mi\/jobs(\?|$)/.test(answer.url()))
  await simulateReturnToPage(page)
  await (await lists).finished()
  await waitForFrames(page, 3)
  await title.blur()
  await clickButton(page, 'List actions: Harbor landlords')
  await service.stageResponse('DELETE /api/mi/jobs/*', { hold: 'deleted' })
  await page.getByRole('menuitem', { name: 'Delete saved list' }).click()
  await expect(getRow(page, 'Harbor landlords')).toBeHidden()
  await service.release('deleted')
  await expect(getRow(page, 'Harbor landlords')).toHaveCount(0)
  await clickButton(page, 'New search')
  await expect(page.getByLabel('Business name or category and location')).toBeVisible()
})

test('a list of 1,200 businesses renders only the rows in view, and selecting a business re-renders only its row', async ({
  page,
  service,
}) => {
  await startRecordingComponentRenders(page)
  await openBusinessList(page, service, 'Harbor County directory')
  await expect(getRow(page, 'Harbor County Business 1').first()).toBeVisible()
  expect(await page.locator('[data-mi-result-id]').count()).toBeLessThanOrEqual(100)
  const renders = await getReactRendersDuring(page, () =>
    page.getByRole('checkbox', { name: 'Select Harbor County Business 7', exact: true }).check(),
  )
  expect(renders.length).toBeLessThan(40)
})

test('“View affected business” scrolls to the business, even far down in a long list', async ({
  page,
  service,
}) => {
  const { jobs } = await service.request<{ jobs: { id: number; title: string }[] }>(
    'GET /api/mi/jobs',
  )
  const { id } = jobs.find(({ title }) => title === 'Harbor County directory')!
  const { results } = await service.request<{ results: { id: number; name: string }[] }>(
    `GET /api/mi/jobs/${id}`,
  )
  const { id: result_id, name } = results[900]!
  const run = { id: 1, kind: 'apollo_phone', status: 'needs_attention', resource_id: id, result_id }
  await service.stageResponse('GET /api/mi/runs', { body: { runs: [run] }, times: 99 })
  await page.goto('/?openMarketIntel=1')
  await clickButton(page, 'View affected business')
  const business = page.locator(`[data-mi-result-id="${result_id}"]`)
  await expect(business).toBeFocused()
  await expect(business).toBeInViewport()
  await expect(business).toContainText(name)
})

test('clicking “Save / review updates” of a person again scrolls back to the review', async ({
  page,
  service,
}) => {
  await openBusinessList(page, service, 'Landlords near the harbor')
  const business = getRow(page, 'Quayside Rentals')
  await business.getByRole('button', { name: 'Research options' }).click()
  await clickButton(page, /^Find contact details/)
  await clickButton(
    business.getByRole('listitem').filter({ hasText: 'Ilse Marsh' }),
    'Accept this match',
  )
  const person = business
    .getByRole('listitem')
    .getByRole('button', { name: 'Save / review updates' })
  const review = page.getByRole('heading', { name: 'Save / review updates' })
  await person.click()
  await expect(review).toBeInViewport()
  await person.click()
  await expect(review).toBeInViewport()
})

test.describe('phones with animations', () => {
  test.use({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    contextOptions: { reducedMotion: 'no-preference' },
  })
  test('on a phone, a section of a business that was just expanded stays in view while the section above it collapses', async ({
    page,
    service,
  }) => {
    await openBusinessList(page, service, 'Landlords near the harbor')
    await clickButton(page, /^Quayside Rentals/)
    const people = page.locator('summary', { hasText: /^People/ })
    await people.click()
    const overview = page.locator('details[data-mi-section="overview"]')
    await expect(overview).not.toHaveAttribute('open')
    await expect(people).toBeInViewport()
  })
})

for (const [name, device] of Object.entries({
  wide: {},
  phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
}))
  test.describe(name, () => {
    test.use(device)
    test('the business lists of Market Intelligence are accessible', async ({ page, service }) => {
      await openBusinessList(page, service, 'Landlords near the harbor')
      await clickButton(page, /^Quayside Rentals/)
      const expectNoViolations = async () => {
        expect(await getAccessibilityViolations(page, '.qv-market')).toEqual([])
      }
      await expect(getPanel(page).getByText('View on Maps').first()).toBeVisible()
      await expectNoViolations()
      await clickButton(page, 'Saved lists')
      await expect(getRow(page, 'Restaurants with flat roofs')).toBeVisible()
      await expectNoViolations()
    })
  })
