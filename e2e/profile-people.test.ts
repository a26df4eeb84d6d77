import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import { answerBrowserDialogs, clickButton, clickWithoutWaitingForResponse } from './user.ts'

const openPeople = async (page: Page) => {
  await page.goto('/?openProfile=1')
  await page.getByRole('combobox', { name: 'Profile section' }).selectOption('facts')
}
const getPerson = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`^${name} `) }).first()
const getField = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })

test('a person’s birthday can be added and corrected without losing a reminder that was added elsewhere', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/my-facts', { status: 419 })
  await openPeople(page)
  await clickButton(page, 'Add entry')
  await getField(page, 'Who').fill('she')
  const date = page.getByLabel(/^Date \*/)
  await date.focus()
  await page.keyboard.type('5/2/45')
  await getField(page, 'Who').focus()
  await expect(date).toHaveValue('1945-05-02')
  await date.fill('1984-05-02')
  await clickButton(page, 'Save entry')
  await expect(page.getByRole('alert')).toContainText('rather than a pronoun')
  await getField(page, 'Who').fill('Ada')
  await clickButton(page, 'Save entry')
  await expect(page.getByRole('alert')).toContainText('is already stored for this person')
  await getField(page, 'Who').fill('Erik')
  await service.stageResponse('POST /api/my-facts', { lose: true })
  await clickButton(page, 'Save entry')
  await expect(page.getByRole('alert')).toContainText('could not be reached')
  await clickButton(page, 'Save entry')
  await expect(page.getByRole('form', { name: 'Add entry' })).toBeHidden()

  await getPerson(page, 'Erik Lindqvist').click()
  await clickButton(page, 'Edit birthday, May 2, 1984')
  await page.getByLabel(/^Date \*/).fill('1984-05-03')
  const { people } = await service.request<{
    people: { dates: { id: number; the_date: string }[] }[]
  }>('GET /api/my-facts')
  const birthday = people.flatMap(({ dates }) => dates).find((it) => it.the_date === '1984-05-02')
  await service.request(`POST /api/my-facts/date/${birthday?.id}/remind`, {})
  answerBrowserDialogs(page, 'yes')
  await clickButton(page, 'Delete favorite food')
  // The list has reloaded by now, but the open form keeps its input.
  await expect(page.getByText('Cardamom buns')).toBeHidden()
  await clickButton(page, 'Save all changes')
  await expect(page.getByRole('alert')).toContainText('changed in another session')
  await clickButton(page, 'Save all changes')
  await expect(page.getByText('May 3, 1984 · yearly')).toBeVisible()
  await expect(page.getByText(/reminder 1 months before/)).toBeVisible()
})

test('a preference in the profile is created only once, even if the user keeps typing while it is being saved', async ({
  page,
  service,
}) => {
  await openPeople(page)
  await clickButton(page, 'Add entry')
  await page.getByLabel(/^Save/).selectOption('Preference')
  await service.stageResponse('POST /api/my-facts', { hold: 'entry' })
  await page.getByRole('textbox', { name: /^Preference/ }).click()
  await page.keyboard.type('Tea\n and cake\n')
  await service.release('entry')
  await expect(page.getByRole('form', { name: 'Add entry' })).toBeHidden()
  const sent = (await service.getRequests('POST /api/my-facts')).map(({ body }) => body)
  expect(sent).toEqual([expect.objectContaining({ value: 'Tea' })])
})

test('a person deleted from the profile disappears immediately, and reappears with the reason if the deletion fails', async ({
  page,
  service,
}) => {
  await openPeople(page)
  const asked = answerBrowserDialogs(page, 'yes')
  await service.stageResponse('DELETE /api/my-facts/subject/*', {
    hold: 'deletion',
    status: 500,
    body: { error: 'Not just now.' },
  })
  const pressAgain = await clickWithoutWaitingForResponse(
    page.getByRole('button', { name: 'Delete Dana Whitfield' }),
  )
  await expect(getPerson(page, 'Dana Whitfield')).toBeHidden()
  await pressAgain()
  await service.release('deletion')
  await expect(getPerson(page, 'Dana Whitfield')).toBeVisible()
  await expect(page.getByRole('alert')).toHaveText('Dana Whitfield: Not just now.')
  expect(asked).toHaveLength(1)
})

test('if deleting a person fails after the user has switched tabs in the profile, a dialog names the person', async ({
  page,
  service,
}) => {
  await openPeople(page)
  const said = answerBrowserDialogs(page, 'yes')
  await service.stageResponse('DELETE /api/my-facts/*', {
    status: 500,
    body: { error: 'Not just now.' },
    hold: 'deletion',
  })
  await clickButton(page, 'Delete Erik Lindqvist')
  await page.getByRole('combobox', { name: 'Profile section' }).selectOption('profile')
  await service.release('deletion')
  await expect.poll(() => said.at(-1)).toBe('Erik Lindqvist: Not just now.')
})

test('two cards of the same person can be merged, and merging can be retried after a lost response', async ({
  page,
  service,
}) => {
  await openPeople(page)
  const questions = answerBrowserDialogs(page, 'yes')
  await clickButton(page, 'Merge duplicate Dana W.')
  await page.getByLabel('Keep this person').selectOption('Dana Whitfield — customer')
  await service.stageResponse('POST /api/my-facts/subject/*', { lose: true })
  await clickButton(page, 'Merge records')
  await expect(page.getByRole('alert')).toBeVisible()
  await clickButton(page, 'Merge records')
  await expect(page.getByText('takes calls after five:')).toBeVisible()
  await expect(getPerson(page, 'Dana W\\.')).toBeHidden()
  expect([...new Set(questions)]).toEqual([
    'Merge Dana W. into Dana Whitfield? Dana Whitfield will be kept and the other name will become an alias.',
  ])
})

test('leaving a person’s form with unsaved input always asks for confirmation, except with “Cancel”', async ({
  page,
}) => {
  await openPeople(page)
  const questions = answerBrowserDialogs(page, 'no')
  await clickButton(page, 'Edit Dana Whitfield')
  await getField(page, 'Name').fill('Dana Whitfield-Moore')
  // This form is already open, so nothing is discarded.
  await clickButton(page, 'Edit Dana Whitfield')
  expect(questions).toEqual([])
  await clickButton(page, 'Edit Ada Lindqvist')
  await page.getByRole('combobox', { name: 'Profile section' }).selectOption('news')
  await clickButton(page, 'Close My Profile')
  await expect(getField(page, 'Name')).toHaveValue('Dana Whitfield-Moore')
  expect(questions).toEqual(Array(3).fill('Discard unsaved Profile changes?'))
  await page
    .getByRole('form', { name: 'Edit person' })
    .getByRole('button', { name: 'Cancel' })
    .click()
  await clickButton(page, 'Close My Profile')
  await expect(page.getByRole('heading', { name: 'My Profile' })).toBeHidden()
  expect(questions).toHaveLength(3)
})

test('with 300 people in the profile, only the visible ones are rendered, and typing doesn’t re-render them', async ({
  page,
  service,
}) => {
  const createFacts = (id: number) =>
    Array.from({ length: 10 }, (_, place) => ({
      id: `${id}-${place}`,
      category: 'note',
      attribute_key: `note_${place}`,
      value_type: 'text',
      value: 'x',
      display_value: 'x',
      source: 'stated',
      mention_count: 1,
      revision: 1,
    }))
  const people = Array.from({ length: 300 }, (_, id) => ({
    subject_id: id + 1,
    display_name: `Person ${id + 1}.`,
    relationship_to_owner: 'customer',
    revision: 1,
    facts: createFacts(id + 1),
  }))
  await service.stageResponse('GET /api/my-facts', { body: { people }, times: 9 })
  await startRecordingComponentRenders(page)
  await openPeople(page)
  await clickButton(page, 'Expand all')
  await expect(page.getByText('note 9:').first()).toBeVisible()
  expect(await page.locator('.qv-profile-entries').count()).toBeLessThan(100)
  await page.locator('.qv-list-end').scrollIntoViewIfNeeded()
  await expect(page.getByText('Person 41.', { exact: true })).toBeAttached()

  await clickButton(page, 'Edit Person 2.')
  const name = getField(page, 'Name')
  await name.press('End')
  const renders = await getReactRendersDuring(page, () => name.press('w'))
  expect(renders).not.toContain('qv-list')
})
