import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import {
  allowClipboard,
  answerBrowserDialogs,
  openToolFromMenu,
  clickButton,
  clickWithoutWaitingForResponse,
} from './user.ts'

const openContacts = async (page: Page) => {
  await page.goto('/?openContactManager=1')
  await expect(page.getByText('Amara Osei')).toBeVisible()
}
const getContactRow = (page: Page, name: string | RegExp) =>
  page.getByRole('listitem').filter({ hasText: name })
const getPanelHeading = (page: Page, name: string) => page.getByRole('heading', { name, level: 2 })

test('a contact is created only once after a lost response, and can be searched and edited', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  await clickButton(page, 'Create Contact')
  await expect(page.getByLabel('First Name')).toHaveAccessibleDescription('First name is required.')
  await expect(page.getByLabel('First Name')).toBeFocused()
  await page.keyboard.type('Ada')
  await expect(page.getByText('First name is required.')).toBeHidden()
  await page.getByLabel('Last Name').fill('Fenwick')

  await service.stageResponse('POST /api/contacts/create', { lose: true })
  await clickButton(page, 'Create Contact')
  await expect(page.getByRole('alert')).toHaveText('Save failed')
  await expect(page.getByLabel('First Name')).toHaveValue('Ada')
  await clickButton(page, 'Create Contact')
  await expect(page.getByText('✓ Saved')).toBeVisible()

  await page.getByRole('searchbox', { name: 'Search contacts' }).fill(' fenw ')
  await expect(getContactRow(page, /./)).toHaveCount(1)
  await clickButton(page, /^Ada Fenwick/)
  await clickButton(page, 'Edit')
  await page.getByLabel('Job Title').fill('Architect')
  // A colleague adds a phone number in the meantime. Saving the job title must not remove it.
  const found = await service.request<{ data: { id: number }[] }>(
    'GET /api/contacts/list?search=fenwick',
  )
  const { id } = found.data[0]!
  await service.request(`POST /api/contacts/${id}/save-json`, { first_name: 'Ada', phone: '555' })
  await clickButton(page, 'Save Changes')
  await expect(page.getByText('✓ Saved')).toBeVisible()
  await expect(page.getByLabel('Primary phone')).toHaveValue('555')
  await expect(page.getByLabel('Job Title')).toHaveValue('Architect')
  expect(await service.getRequests('POST /api/contacts/create')).toHaveLength(2)
})

test('saving notes on a contact first shows a colleague’s newer notes instead of overwriting them', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, /^Amara Osei/)
  await clickButton(page, 'Edit')
  const notes = page.getByRole('textbox', { name: 'Notes' })
  await notes.fill('Call before eight. ')
  const { data } = await service.request<{ data: { id: number }[] }>(
    'GET /api/contacts/list?search=amara',
  )
  const save = `POST /api/contacts/${data[0]!.id}/save-json`
  await service.request(save, { first_name: 'Amara', notes: 'Has a dog.' })
  await clickButton(page, 'Save Changes')
  await expect(page.getByRole('alert')).toContainText('“Has a dog.”')
  await expect(notes).toHaveValue('Call before eight. ')

  await service.stageResponse(save, { lose: true })
  await clickButton(page, 'Save Changes')
  await expect(page.getByRole('alert')).toHaveText('Save failed')
  await notes.fill('Call before eight. Has a dog.')
  await clickButton(page, 'Save Changes')
  await expect(page.getByText('✓ Saved')).toBeVisible()
  await expect(notes).toHaveValue('Call before eight. Has a dog.')
})

test('after a new contact is saved, a notice confirms it and can open the contact', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  await page.getByLabel('First Name').fill('Zora')
  await clickButton(page, 'Create Contact')
  await expect(page.getByText('“Zora” is saved.')).toBeInViewport()
  await clickButton(page, 'Open')
  await expect(getPanelHeading(page, 'Zora')).toBeVisible()
  await clickButton(page, 'Back to Contacts')
  await expect(page.getByText('Amara Osei')).toBeVisible()
  await expect(page.getByText('“Zora” is saved.')).toHaveCount(0)

  // The notice also appears if the user leaves the form before the response arrives.
  await service.stageResponse('POST /api/contacts/create', { hold: 'answer' })
  await clickButton(page, 'New contact')
  await page.getByLabel('First Name').fill('Zuri')
  await clickButton(page, 'Create Contact')
  await clickButton(page, 'Back to Contacts')
  await expect(page.getByText('Amara Osei')).toBeVisible()
  await service.release('answer')
  await expect(page.getByText('“Zuri” is saved.')).toBeInViewport()
})

test('double-clicking “Remove” in a contact form removes only one email address', async ({
  page,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  const rows = page.getByRole('textbox', { name: /^Additional email/ })
  for (const [place, address] of ['ann@a.example', 'ben@b.example', 'cy@c.example'].entries()) {
    await clickButton(page, '+ Add email')
    await rows.nth(place).fill(address)
  }
  await page.getByRole('button', { name: 'Remove additional email 1' }).dblclick()
  await expect(rows).toHaveCount(2)
  await expect(rows.first()).toHaveValue('ben@b.example')
})

test('if deleting a contact fails after the panel was closed, a dialog names the contact', async ({
  page,
  service,
}) => {
  const said = answerBrowserDialogs(page, 'yes')
  await openContacts(page)
  await clickButton(page, 'Delete Amara Osei')
  const refused = { status: 500, body: { message: 'Not just now.' } }
  await service.stageResponse('POST /api/contacts/*/archive-json', { ...refused, hold: 'answer' })
  await clickWithoutWaitingForResponse(page.getByRole('button', { name: 'Confirm delete' }))
  await clickWithoutWaitingForResponse(page.getByRole('button', { name: 'Close', exact: true }))
  await expect(page.getByRole('searchbox', { name: 'Search contacts' })).toBeHidden()
  await service.release('answer')
  await expect.poll(() => said).toContain('Amara Osei: Not just now.')
})

test('if turning on alerts about a contact fails after the user has gone back to the list, a dialog names the contact', async ({
  page,
  service,
}) => {
  const said = answerBrowserDialogs(page, 'yes')
  await openContacts(page)
  await clickButton(page, /^Amara Osei/)
  const route = 'PATCH /api/assistant-alerts/people/*'
  await service.stageResponse(route, {
    status: 500,
    body: { message: 'Not just now.' },
    hold: 'answer',
  })
  const alerts = page.getByRole('checkbox', { name: 'Immediate alerts for me' })
  await expect(alerts).toBeEnabled()
  await clickWithoutWaitingForResponse(alerts)
  await expect.poll(() => service.getRequests(route)).toHaveLength(1)
  await clickButton(page, 'Back to Contacts')
  await expect(getPanelHeading(page, 'Amara Osei')).toBeHidden()
  await service.release('answer')
  await expect.poll(() => said).toEqual(['Amara Osei: Not just now.'])
})

test('closing a contact form asks about unsaved input, but “Cancel” doesn’t', async ({ page }) => {
  const questions = answerBrowserDialogs(page, 'no')
  await openContacts(page)
  await clickButton(page, 'New contact')
  await page.getByLabel('First Name').fill('Ada')
  await clickButton(page, 'Close')
  await expect(page.getByLabel('First Name')).toHaveValue('Ada')
  await clickButton(page, 'Cancel')
  await expect(page.getByLabel('First Name')).toBeHidden()
  expect(questions).toEqual(['Discard unsaved Contact changes?'])
})

test('the contact list keeps its search, tab and scroll position when the user returns from a contact', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1400, height: 500 })
  await openContacts(page)
  const search = page.getByRole('searchbox', { name: 'Search contacts' })
  await search.fill('a')
  await page.getByRole('tab', { name: /^Company/ }).click()
  const last = getContactRow(page, /./).last()
  await last.scrollIntoViewIfNeeded()
  // Scrolling renders more rows, so the last row doesn't stay the last one.
  const far = getContactRow(page, (await last.textContent())!)
  await far.getByRole('button').first().click()
  await expect(search).toBeHidden()
  await clickButton(page, 'Back to Contacts')
  await expect(search).toHaveValue('a')
  await expect(page.getByRole('tab', { name: /^Company/ })).toHaveAttribute('aria-selected', 'true')
  await expect(far).toBeInViewport()
  await expect(far.locator(':focus')).toBeVisible()
})

test('clicking a contact right after typing a search opens the contact, even if it doesn’t match the search', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await getContactRow(page, /^Ben Milton/)
    .getByRole('button')
    .first()
    .hover()
  await page.getByRole('searchbox').fill('dana')
  await page.mouse.down()
  // The search must wait until the mouse button is released. If it had been sent, its response
  // would have arrived by the end of these requests.
  for (const search of ['ben', 'dana'])
    await service.request(`GET /api/contacts/list?search=${search}`)
  await page.mouse.up()
  await expect(getPanelHeading(page, 'Ben Milton')).toBeVisible()
  await clickButton(page, 'Back to Contacts')
  await expect(getContactRow(page, /./)).toHaveCount(1)
})

test('alerts about a contact can be turned on once the contact has an email address', async ({
  page,
  service,
}) => {
  await service.request('POST /api/contacts/create', { first_name: 'Zeno' })
  await openContacts(page)
  await page.getByRole('searchbox', { name: 'Search contacts' }).fill('zeno')
  await clickButton(page, /^Zeno/)
  const alerts = page.getByRole('checkbox', { name: 'Immediate alerts for me' })
  await expect(page.getByText('Add an email address or phone number first.')).toBeVisible()
  await clickButton(page, 'Edit')
  await page.getByLabel('Job Title').fill('Zeno <zeno@zeno.example>')
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.press('ControlOrMeta+x')
  await page.getByLabel('Primary email').focus()
  await page.keyboard.press('ControlOrMeta+v')
  await clickButton(page, 'Save Changes')
  await expect(page.getByText('✓ Saved')).toBeVisible()
  await clickButton(page, 'Back to Contact')
  await alerts.click()
  await expect(alerts).toBeChecked()
})

test('text typed while a contact is being created is saved in that contact, not in a second one', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  await page.getByLabel('First Name').fill('Ada')
  await service.stageResponse('POST /api/contacts/create', { hold: 'creation' })
  await clickButton(page, 'Create Contact')
  await page.getByLabel('Job Title').fill('Architect')
  await page.getByRole('textbox', { name: 'Notes' }).fill('Call before eight.')
  await service.release('creation')
  await expect(page.getByRole('button', { name: 'Save Changes' })).toBeEnabled()
  const { data } = await service.request<{ data: { id: number }[] }>(
    'GET /api/contacts/list?search=ada',
  )
  await service.request(`POST /api/contacts/${data[0]!.id}/save-json`, {
    first_name: 'Ada',
    notes: 'Has a dog.',
  })
  await clickButton(page, 'Save Changes')
  await expect(page.getByRole('alert')).toContainText('“Has a dog.”')
  await expect(page.getByLabel('First Name')).toHaveValue('Ada')
  await clickButton(page, 'Save Changes')
  await page.getByRole('searchbox').fill('ada')
  await expect(getContactRow(page, /./)).toHaveCount(1)
  await clickButton(page, /^Ada/)
  await expect(page.getByRole('definition').filter({ hasText: 'Architect' })).toBeVisible()
  expect(await service.getRequests('POST /api/contacts/create')).toHaveLength(1)
})

test('submitting a contact form again while the contact is being created updates that contact', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  await service.stageResponse('POST /api/contacts/create', { hold: 'creation' })
  await expect(page.getByLabel('First Name')).toBeFocused()
  await page.keyboard.type('Ada\n', { delay: 10 })
  await page.keyboard.type(' Zora\n', { delay: 10 })
  await service.release('creation')
  await page.getByRole('searchbox').fill('ada')
  await expect(getContactRow(page, /./)).toHaveText([/^Ada Zora/])
  expect(await service.getRequests('POST /api/contacts/create')).toHaveLength(1)
})

test('if creating a contact fails after the panel was closed, the panel reopens with the input', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'New contact')
  await page.getByLabel('First Name').fill('Ada')
  await service.stageResponse('POST /api/contacts/create', { hold: 'creation', status: 500 })
  await clickButton(page, 'Create Contact')
  await clickButton(page, 'Close')
  await expect(page.getByLabel('First Name')).toBeHidden()
  await service.release('creation')
  await expect(page.getByLabel('First Name')).toHaveValue('Ada')
  await expect(page.getByRole('alert')).toHaveText('Staged failure.')
})

test('saving who a contact is shared with keeps changes that a colleague has made in the meantime', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await page.getByRole('searchbox').fill('signe')
  await expect(getContactRow(page, /./)).toHaveCount(1)
  await clickButton(page, /^Signe Lindqvist/)
  await clickButton(page, 'Share')
  await page.getByRole('checkbox', { name: 'Tom Okafor' }).check()
  const { data } = await service.request<{ data: { id: number }[] }>(
    'GET /api/contacts/list?search=signe',
  )
  const shares = `/api/contacts/${data[0]!.id}/shares`
  await service.request(`POST ${shares}`, { user_ids: [13], expected_user_ids: [] })
  await clickButton(page, 'Save sharing')
  await expect(page.getByRole('alert')).toContainText('has changed the sharing since you opened it')
  await expect(page.getByRole('checkbox', { name: 'Priya Raman' })).toBeChecked()
  await clickButton(page, 'Save sharing')
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await service.request(`GET ${shares}`)).toEqual({ shares: [{ id: 13 }, { id: 12 }] })
})

test('merging two contacts removes only the one that the preview names, even if the merge is retried', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await page.getByRole('searchbox').fill('joan')
  await expect(getContactRow(page, /./)).toHaveCount(2)
  await clickButton(page, /^Joan Milton joan@/)
  await expect(getPanelHeading(page, 'Joan Milton')).toBeVisible()
  await clickButton(page, 'Merge')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('radio', { name: /^Joan Milton/ }).check()
  await service.stageResponse('POST /api/contacts/*', { hold: 'preview' })
  await clickButton(page, 'Review Merge')
  await expect(dialog.getByRole('radio').first()).toBeDisabled()
  await service.release('preview')
  await expect(dialog).toContainText('will be merged into')

  // The contacts are merged, but the response gets lost. Sending the request again must not merge
  // twice.
  await service.stageResponse('POST /api/contacts/*', { lose: true })
  await clickButton(page, 'Confirm Merge')
  await expect(dialog.getByRole('alert')).toHaveText('I could not verify that contact merge.')
  await clickButton(page, 'Confirm Merge')
  await expect(dialog).toBeHidden()
  await page.getByRole('searchbox').fill('joan')
  await expect(getContactRow(page, 'Joan Milton')).toHaveCount(1)
})

test('if a batch of imported contacts fails, only that batch is sent again', async ({
  page,
  service,
}) => {
  await openContacts(page)
  await clickButton(page, 'Import contacts')
  const people = Array.from(
    { length: 7 },
    (_, index) => `Ada,Fenwick ${index},ada${index}@fenwick.example`,
  )
  const text = [
    'First name,Last name,Email',
    ...people,
    'Joan,M,joan@miltonbakery.example',
    ',,x@y.z',
  ]
  await page.getByLabel('Google Contacts, Outlook or Quorvin CSV').setInputFiles({
    name: 'people.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(text.join('\n')),
  })
  await clickButton(page, 'Review contacts')
  await expect(page.getByText('7 selected · 9 reviewed')).toBeVisible()
  await expect(page.getByRole('checkbox', { name: 'Joan M' })).toBeDisabled()

  const route = 'POST /api/contact-exchange/import-save'
  await service.stageResponse(route, { delayMs: 0 })
  await service.stageResponse(route, { status: 503, body: {} })
  await clickButton(page, 'Save selected contacts')
  await expect(page.getByRole('alert')).toContainText('Could not complete this step (503).')
  await expect(page.getByText('5 saved · 0 skipped')).toBeVisible()
  await clickButton(page, 'Save selected contacts')
  await expect(page.getByText('7 saved · 0 skipped')).toBeVisible()
  const sent = (await service.getRequests(route)).map(
    ({ body }) => (body as { indices: number[] }).indices,
  )
  expect(sent).toEqual([
    [0, 1, 2, 3, 4],
    [5, 6],
    [5, 6],
  ])
  await page.keyboard.press('Escape')
  await page.getByRole('searchbox').fill('fenwick')
  await expect(getContactRow(page, 'Fenwick')).toHaveCount(7)
})

test('a contact disappears as soon as it is deleted, and reappears if the deletion fails', async ({
  page,
  service,
}) => {
  await openContacts(page)
  const shown = getContactRow(page, /./).filter({ visible: true })
  const [first, second] = await shown.allTextContents()
  const route = 'POST /api/contacts/*/archive-json'
  await service.stageResponse(route, {
    hold: 'first',
    status: 403,
    body: { error: 'Ask Tom first.' },
  })
  await clickButton(shown.first(), /^Delete/)
  await clickWithoutWaitingForResponse(
    shown.first().getByRole('button', { name: 'Confirm delete' }),
  )
  await expect(shown.first()).toHaveText(second!)
  await service.release('first')
  await expect(shown.first().getByRole('alert')).toHaveText('Ask Tom first.')
  await expect(shown.first()).toContainText(first!.slice(0, 8))
})

test('deleting a contact can be retried after a lost response, and email addresses can be copied', async ({
  page,
  context,
  service,
}) => {
  await allowClipboard(context)
  await openContacts(page)
  const ben = getContactRow(page, 'Ben Milton')
  await service.stageResponse('POST /api/contacts/*/archive-json', { lose: true })
  await clickButton(ben, 'Delete Ben Milton')
  await clickButton(ben, 'Confirm delete')
  await expect(ben.getByRole('alert')).toBeVisible()
  await clickButton(ben, 'Confirm delete')
  await expect(ben).toHaveCount(0)

  await page.getByRole('searchbox', { name: 'Search contacts' }).fill('whitfield')
  await expect(getContactRow(page, /./)).toHaveCount(2)
  await clickButton(page, 'Export contacts / copy emails')
  // A click outside the sheet must not close it.
  await expect(page.getByRole('button', { name: 'Copy email addresses' })).toBeEnabled()
  await page.mouse.click(5, 5)
  await service.stageResponse('POST /api/contact-exchange/copy-emails', { status: 503 })
  await clickButton(page, 'Copy email addresses')
  await expect(page.getByRole('alert')).toHaveText('Staged failure.')
  await clickButton(page, 'Copy email addresses')
  await expect(page.getByText('2 addresses copied. Known opt-outs excluded.')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    'amara@whitfield.example; dana@whitfield.example',
  )
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('a contact can be deleted from its menu', async ({ page }) => {
    await openContacts(page)
    const ben = getContactRow(page, 'Ben Milton')
    const more = ben.getByRole('button', { name: 'More actions for Ben Milton' })
    await more.click()
    await page.getByRole('menuitem', { name: 'Delete contact' }).click()
    await clickButton(ben, 'Cancel')
    await expect(more).toBeFocused()
    await more.click()
    await page.getByRole('menuitem', { name: 'Delete contact' }).click()
    await clickButton(ben, 'Confirm delete')
    await expect(ben).toHaveCount(0)
  })
})

test('the next page of contacts loads automatically, and can be requested again after an error', async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 1400, height: 2400 })
  await service.stageResponse('GET /api/contacts/list', {
    status: 500,
    body: {},
    with: { page: '2' },
  })
  await openContacts(page)
  await expect(getContactRow(page, /./)).toHaveCount(25)
  await page.getByRole('button', { name: 'Try again' }).last().click()
  await expect(getContactRow(page, /./)).toHaveCount(31)
})

test('a long contact list renders only the rows near the viewport, but all contacts can be reached', async ({
  page,
  service,
}) => {
  const names = Array.from({ length: 200 }, (_, place) => `Zed ${place + 1000}`)
  await Promise.all(
    names.map((first_name) => service.request('POST /api/contacts/create', { first_name })),
  )
  await openContacts(page)
  await getContactRow(page, /./).first().hover()
  await expect(async () => {
    await page.mouse.wheel(0, 3000)
    await expect(getContactRow(page, 'Zed 1199')).toBeInViewport({ timeout: 500 })
  }).toPass()
  expect(await getContactRow(page, /./).count()).toBeLessThanOrEqual(75)
})

test('clients only see their own address book', async ({ page, service }) => {
  await service.signIn({ user: { id: 14 } })
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Contacts')
  await expect(getPanelHeading(page, 'Contacts')).toBeVisible()
  await expect(getContactRow(page, /./)).toHaveText([/Theo Whitfield/])
  await expect(page.getByRole('tablist')).toBeHidden()
})
