import type { Page } from '@playwright/test'
import { fieldsOf } from '../src/lib/read.ts'
import { expect, test } from './app.ts'
import { canvas, openDesign, openStudio, studio } from './studio.ts'
import { answerDialogs, press, pressAtOnce, questions, say } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

const showTab = (page: Page, name: string) =>
  studio(page).getByRole('tab', { name, exact: true }).click()

test('a brief is kept until the chat has received it, and the resulting design opens', async ({
  page,
}) => {
  await openStudio(page)
  const brief = () => studio(page).getByRole('textbox', { name: 'What are we making?' })
  await brief().fill('A flyer for our open house')
  await showTab(page, 'Designs')
  await showTab(page, 'Home')
  await expect(brief()).toHaveValue('A flyer for our open house')
  await page.reload()
  await openStudio(page)
  await expect(brief()).toHaveValue('A flyer for our open house')

  await press(studio(page), 'Create with Quorvin')
  await expect(canvas(page)).toHaveAccessibleName('Open house')
  await showTab(page, 'Home')
  await expect(brief()).toHaveValue('')
  await expect(studio(page).getByRole('button', { name: /^Continue Open house/ })).toBeVisible()

  await press(studio(page), 'Close Creatives')
  // Wait for the end of the answer. Otherwise the next message would be added to it.
  await expect(page.getByRole('button', { name: 'Good response' })).toBeVisible()
  await say(page, 'Design a poster for the yard sale')
  await expect(canvas(page)).toHaveAccessibleName('Yard sale')
})

test('sending a brief makes the chat visible, and the next brief has to wait for the answer', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await press(studio(page), 'Expand Creatives')
  const brief = studio(page).getByRole('textbox', { name: 'What are we making?' })
  await service.stage('POST /api/v2/chat/send', { hold: 'answer' })
  await brief.fill('A flyer for our open house')
  await press(studio(page), 'Create with Quorvin')
  await expect(brief).toHaveValue('')
  await expect(studio(page).getByRole('button', { name: 'Expand Creatives' })).toBeVisible()

  await brief.fill('A poster for the yard sale')
  await press(studio(page), 'Create with Quorvin')
  await expect(studio(page).getByRole('alert')).toContainText('Your brief is kept.')
  await expect(brief).toHaveValue('A poster for the yard sale')
  await expect(questions(page)).toHaveCount(1)
  await service.release('answer')
  await expect(page.getByRole('button', { name: 'Good response' })).toBeVisible()
  await press(studio(page), 'Create with Quorvin')
  await expect(brief).toHaveValue('')
  await expect(questions(page)).toHaveCount(2)
})

test('a design from the chat doesn’t move the buttons while the user is clicking one', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await studio(page).getByRole('textbox', { name: 'What are we making?' }).fill('A flyer')
  await service.stage('POST /api/v2/chat/send', { hold: 'design' })
  await say(page, 'Design a poster for the yard sale')
  await studio(page).getByRole('button', { name: 'Browse templates' }).hover()
  await page.mouse.down()
  await service.release('design')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText('is in Creatives')
  await page.mouse.up()
  await expect(studio(page).getByRole('tab', { name: 'Templates' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(studio(page).getByText('Quorvin saved “Yard sale”')).toBeVisible()
})

test('unsaved changes to a design are restored after a reload, even if someone else has archived it', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Yard sign')
  const title = studio(page).getByRole('textbox', { name: 'Design title' })
  const told = studio(page).getByText('Save it or discard it before continuing.')
  await title.fill('Door sign')
  await page.reload()
  await openStudio(page)
  await expect(title).toHaveValue('Door sign')
  await expect(told).toBeVisible()
  await expect(canvas(page).locator('image')).toHaveCount(1)

  // Someone else archives the design.
  const { designs } = await service.ask<{ designs: { id: number; title: string }[] }>(
    'GET /api/creatives/designs',
  )
  const { id } = designs.find((design) => design.title === 'Yard sign')!
  await service.ask(`POST /api/creatives/designs/${id}/archive`, {
    expected_revision: 1,
    archived: true,
  })
  await page.reload()
  await openStudio(page)
  await press(studio(page), 'Restore to library')
  await expect(told).toBeVisible()
  await press(studio(page), 'Save')
  await expect(studio(page).getByRole('combobox', { name: 'Design version' })).toHaveText(
    /Version 2/,
  )
  await page.reload()
  await openStudio(page)
  await expect(studio(page).getByRole('tab', { name: 'Home' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
})

test('artwork can be generated for a design, and can replace existing artwork', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await say(page, 'hello')
  await press(studio(page), 'Storm season')
  await showTab(page, 'Assets')
  await studio(page).getByText('Create or edit with Quorvin').click()
  const prompt = studio(page).getByRole('textbox', { name: 'Describe the artwork' })
  await prompt.fill('A house in the rain')
  await service.stage('POST /api/creatives/media', { status: 500, body: { message: 'Lost.' } })
  await press(studio(page), 'Generate artwork')
  await expect(studio(page).getByRole('alert')).toContainText('keeps the same request ID')
  await service.stage('POST /api/creatives/media', { body: { success: false } })
  await press(studio(page), 'Generate artwork')
  await expect(studio(page).getByRole('alert')).toHaveText('Artwork could not be created.')
  await press(studio(page), 'Generate artwork')
  await press(studio(page), 'Add artwork to this page')
  await expect(canvas(page).locator('image')).toHaveCount(1)
  const sent = await service.log('POST /api/creatives/media')
  expect(new Set(sent.map(({ body }) => fieldsOf(body)['client_request_id'])).size).toBe(1)

  await press(studio(page), 'Edit with Quorvin')
  await prompt.fill('The same in the sun')
  await press(studio(page), 'Generate artwork')
  await press(studio(page), 'Replace Generated artwork')
  await expect(canvas(page).locator('image')).toHaveCount(1)
})

test('saving a design waits for artwork that is being generated, and keeps its error message', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await say(page, 'hello')
  await press(studio(page), 'Storm season')
  await showTab(page, 'Assets')
  await studio(page).getByText('Create or edit with Quorvin').click()
  const prompt = studio(page).getByRole('textbox', { name: 'Describe the artwork' })
  const title = studio(page).getByRole('textbox', { name: 'Design title' })
  const saves = () => service.log('POST /api/creatives/designs/*')
  const saveDuringArtwork = async (answer: object, typed: string) => {
    await service.stage('POST /api/creatives/media', { hold: 'artwork', ...answer })
    await press(studio(page), 'Generate artwork')
    await title.focus()
    await page.keyboard.press('End')
    await page.keyboard.type(typed)
    await page.keyboard.press('Control+s')
    await page.keyboard.type('!')
    await page.keyboard.press('Control+s')
    const before = (await saves()).length
    await service.release('artwork')
    await expect.poll(async () => (await saves()).length).toBe(before + 1)
    await expect(studio(page).getByText(/^Saved as version/)).toBeVisible()
    await expect(studio(page).getByText('Unsaved changes')).toHaveCount(0)
  }
  await prompt.fill('A house in the rain')
  await saveDuringArtwork({ status: 422, body: { message: 'No people, please.' } }, ' in May')
  await expect(studio(page).getByText(/^No people, please\./)).toBeVisible()

  await press(studio(page), 'Generate artwork')
  await press(studio(page), 'Add artwork to this page')
  await press(studio(page), 'Edit with Quorvin')
  await prompt.fill('The same in the sun')
  await saveDuringArtwork({}, ' and June')
  await press(studio(page), 'Replace Generated artwork')
  await expect(canvas(page).locator('image')).toHaveCount(1)
  expect(await service.log('POST /api/creatives/media')).toHaveLength(3)
})

test('a design can be archived, restored and found by the search', async ({ page }) => {
  answerDialogs(page, 'yes')
  await openStudio(page)
  await showTab(page, 'Designs')
  const designs = studio(page).getByRole('list', { name: 'Your designs' }).getByRole('listitem')
  await press(designs.filter({ hasText: 'Yard sign' }), 'Archive design')
  await expect(designs.filter({ hasText: 'Yard sign' })).toHaveCount(0)
  await press(studio(page), 'Archived')
  await press(designs.filter({ hasText: 'Yard sign' }), 'Restore to library')
  await expect(designs.filter({ hasText: 'Yard sign' })).toHaveCount(0)
  await press(studio(page), 'Active designs')
  await studio(page).getByRole('searchbox', { name: 'Search designs' }).fill('yard')
  await expect(designs).toHaveCount(1)
})

test('archiving two designs quickly never archives a third', async ({ page, service }) => {
  const asked = answerDialogs(page, 'yes')
  await openStudio(page)
  await showTab(page, 'Designs')
  const shown = studio(page)
    .getByRole('list', { name: 'Your designs' })
    .getByRole('listitem')
    .filter({ visible: true })
  await expect(shown.first()).toBeVisible()
  const titles = await shown.getByRole('heading').allTextContents()
  const route = 'POST /api/creatives/designs/*/archive'
  await service.stage(route, { hold: 'first', status: 422, body: { message: 'It is shared.' } })
  await service.stage(route, { hold: 'second' })
  const pressAgain = await pressAtOnce(
    shown.first().getByRole('button', { name: 'Archive design' }),
  )
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(1))
  await pressAgain()
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(2))
  await service.release('second')
  await expect(studio(page).getByText(/archived\./i)).toBeVisible()
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(2))
  await service.release('first')
  await expect(studio(page).getByText(`${titles[0]}: It is shared.`)).toBeVisible()
  await expect(shown.getByRole('heading')).toHaveText([titles[0]!, ...titles.slice(2)])
  expect(asked.map((question) => /“(.+)”/.exec(question)?.[1])).toEqual(titles.slice(0, 2))
})
