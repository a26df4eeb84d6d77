import { expect, test } from './app.ts'
import { answerBrowserDialogs, clickButton } from './user.ts'

test('pasted notes about the user become suggestions for profile fields, and never replace newer input', async ({
  page,
  service,
}) => {
  await page.goto('/?openProfile=1')
  // The current review can't be loaded at first. A new one must be shown anyway.
  await service.stageResponse('GET /api/guided-setup/current', { status: 500, times: 2 })
  await page.getByText('Update profile with Quorvin').click()
  const setup = page.getByRole('form', { name: 'Guided setup' })
  await setup.getByLabel('Paste your About information').fill('unreadable')
  await clickButton(page, 'Prepare suggestions')
  await expect(setup.getByRole('alert')).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(1)
  expect(await service.getRequests('POST /api/guided-setup')).toHaveLength(0)
  await clickButton(page, 'Prepare suggestions')
  await expect(page.getByText('Working in the background')).toBeVisible()
  await service.finishJobs()
  await expect(page.getByText('This source could not be read.')).toBeVisible()
  await clickButton(page, 'Discard review / start again')

  const source = setup.getByLabel('Paste your About information')
  await expect(source).toHaveValue('unreadable')
  await source.fill('Title: Master roofer\nNationality: Canada\nNeighbor: Nora Quill')
  await clickButton(page, 'Prepare suggestions')
  await expect(page.getByText('Working in the background')).toBeVisible()
  await service.finishJobs()
  await expect(page.getByText('Ready for your review')).toBeVisible()
  const hobbies = page.getByRole('textbox', { name: 'Hobbies', exact: true }).first()
  await hobbies.fill('Sailing')
  const said = answerBrowserDialogs(page, 'no')
  await page.getByRole('combobox', { name: 'Profile section' }).selectOption('People & Dates')
  expect(said).toEqual(['Discard your changes to the suggestions?'])
  await expect(hobbies).toHaveValue('Sailing')
  await page.getByText('Personal Identity').click()
  await page.getByPlaceholder('Country').fill('Iceland')
  await expect(page.getByText('This field changed since the review started.')).toBeVisible()
  const card = page.getByRole('listitem').filter({ hasText: 'Current: ' })
  await card.first().getByRole('button', { name: 'Use in form' }).click()
  await expect(page.getByPlaceholder('Your job title')).toHaveValue('Master roofer')
  await page.getByRole('button', { name: 'Save to People & Dates' }).first().click()
  await expect(page.getByText('People & Dates entry saved')).toBeVisible()
})

test('a pasted price list becomes a company’s products, and no product is added twice', async ({
  page,
  service,
}) => {
  const { company_id } = await service.request<{ company_id: number }>('GET /api/my-company')
  await page.goto(`/?editCompany=${company_id}`)
  await page.getByRole('combobox', { name: 'Company section' }).selectOption('Products & Pricing')
  await page.getByText('Prepare products from a price list').click()
  await page
    .getByLabel('Paste your company information or list')
    .fill('Copper finial, $48\nCopper finial, $52')
  await clickButton(page, 'Prepare suggestions')
  await expect(page.getByText('Working in the background')).toBeVisible()
  await service.finishJobs()
  const add = page.getByRole('button', { name: 'Add editable row' })
  await expect(add).toHaveCount(2)
  await add.first().click()
  await expect(page.getByRole('button', { name: 'Added to form' })).toBeVisible()
  await add.click()
  await expect(page.getByText('A product with this name is already listed.')).toBeVisible()
  await page.getByLabel('Include in downloadable CSV').first().check()
  await clickButton(page, 'Prepare CSV (1 selected)')
  await expect(page.getByRole('link', { name: 'Download product CSV' })).toBeVisible()
})

test('if two suggestions for the same company field are selected, the first one is used', async ({
  page,
  service,
}) => {
  const { company_id } = await service.request<{ company_id: number }>('GET /api/my-company')
  await page.goto(`/?editCompany=${company_id}`)
  await page.getByText('Update company with Quorvin').click()
  await page.getByLabel('Start with').selectOption('Paste information')
  await page
    .getByLabel('Paste your company information or list')
    .fill('Core values: Dry homes\nCore values: Honest prices')
  await clickButton(page, 'Prepare suggestions')
  await expect(page.getByText('Working in the background')).toBeVisible()
  await service.finishJobs()
  const choices = page.getByLabel('Use this suggestion')
  await choices.first().check()
  await choices.nth(1).check()
  await clickButton(page, 'Use selected (2)')
  await expect(page.getByText('1 suggestion added to the form.')).toContainText('were skipped')
  await expect(page.getByText('Current: Dry homes')).toHaveCount(2)
})

test('a suggestion for the profile can fill in a number field, and an error appears if the form doesn’t have the suggested field', async ({
  page,
  service,
}) => {
  const createSuggestion = (values: object) => ({ kind: 'field', values, basis: 'found' })
  const items = [{ shoe_size: '43' }, { years_experience: '16' }].map(createSuggestion)
  const run = { id: 1, status: 'ready', context: { years_experience: '14' }, result: { items } }
  await service.stageResponse('GET /api/guided-setup/current', { times: 9, body: { run } })
  await page.goto('/?openProfile=1')
  await page.getByText('Update profile with Quorvin').click()
  const use = page.getByRole('button', { name: 'Use in form' }).first()
  await use.click()
  await expect(page.getByRole('alert')).toHaveText('This form has no field for that.')
  await expect(use).toBeEnabled()
  await page.getByRole('button', { name: 'Use in form' }).last().click()
  await expect(page.getByLabel('Years Experience', { exact: true })).toHaveValue('16')
})
