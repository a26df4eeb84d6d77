import type { Page } from '@playwright/test'
import { toObjectOrEmpty } from '../src/lib/read.ts'
import { expect, test } from './app.ts'
import { getDesignCanvas, openDesign, openStudio, getStudioRegion } from './studio.ts'
import {
  answerBrowserDialogs,
  clickButton,
  clickWithoutWaitingForResponse,
  getUserMessages,
  sendMessage,
} from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

const openStudioTab = (page: Page, name: string) =>
  getStudioRegion(page).getByRole('tab', { name, exact: true }).click()

test('a design brief stays in its field until it is sent to the chat, and the finished design opens', async ({
  page,
}) => {
  await openStudio(page)
  const getBriefField = () =>
    getStudioRegion(page).getByRole('textbox', { name: 'What are we making?' })
  await getBriefField().fill('A flyer for our open house')
  await openStudioTab(page, 'Designs')
  await openStudioTab(page, 'Home')
  await expect(getBriefField()).toHaveValue('A flyer for our open house')
  await page.reload()
  await openStudio(page)
  await expect(getBriefField()).toHaveValue('A flyer for our open house')

  await clickButton(getStudioRegion(page), 'Create with Quorvin')
  await expect(getDesignCanvas(page)).toHaveAccessibleName('Open house')
  await openStudioTab(page, 'Home')
  await expect(getBriefField()).toHaveValue('')
  await expect(
    getStudioRegion(page).getByRole('button', { name: /^Continue Open house/ }),
  ).toBeVisible()

  await clickButton(getStudioRegion(page), 'Close Creatives')
  // Wait until the answer is complete. Otherwise the next message would be sent as a follow-up.
  await expect(page.getByRole('button', { name: 'Good response' })).toBeVisible()
  await sendMessage(page, 'Design a poster for the yard sale')
  await expect(getDesignCanvas(page)).toHaveAccessibleName('Yard sale')
})

test('sending a design brief reveals the chat, and the next brief can’t be sent until the answer is complete', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await clickButton(getStudioRegion(page), 'Expand Creatives')
  const brief = getStudioRegion(page).getByRole('textbox', { name: 'What are we making?' })
  await service.stageResponse('POST /api/v2/chat/send', { hold: 'answer' })
  await brief.fill('A flyer for our open house')
  await clickButton(getStudioRegion(page), 'Create with Quorvin')
  await expect(brief).toHaveValue('')
  await expect(
    getStudioRegion(page).getByRole('button', { name: 'Expand Creatives' }),
  ).toBeVisible()

  await brief.fill('A poster for the yard sale')
  await clickButton(getStudioRegion(page), 'Create with Quorvin')
  await expect(getStudioRegion(page).getByRole('alert')).toContainText('Your brief is kept.')
  await expect(brief).toHaveValue('A poster for the yard sale')
  await expect(getUserMessages(page)).toHaveCount(1)
  await service.release('answer')
  await expect(page.getByRole('button', { name: 'Good response' })).toBeVisible()
  await clickButton(getStudioRegion(page), 'Create with Quorvin')
  await expect(brief).toHaveValue('')
  await expect(getUserMessages(page)).toHaveCount(2)
})

test('a new design from the chat doesn’t move the studio’s buttons while one of them is being clicked', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await getStudioRegion(page).getByRole('textbox', { name: 'What are we making?' }).fill('A flyer')
  await service.stageResponse('POST /api/v2/chat/send', { hold: 'design' })
  await sendMessage(page, 'Design a poster for the yard sale')
  await getStudioRegion(page).getByRole('button', { name: 'Browse templates' }).hover()
  await page.mouse.down()
  await service.release('design')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText('is in Creatives')
  await page.mouse.up()
  await expect(getStudioRegion(page).getByRole('tab', { name: 'Templates' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(getStudioRegion(page).getByText('Quorvin saved “Yard sale”')).toBeVisible()
})

test('unsaved changes to a design are restored after a reload, even if a colleague has archived the design', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Yard sign')
  const title = getStudioRegion(page).getByRole('textbox', { name: 'Design title' })
  const unsavedNotice = getStudioRegion(page).getByText('Save it or discard it before continuing.')
  await title.fill('Door sign')
  await page.reload()
  await openStudio(page)
  await expect(title).toHaveValue('Door sign')
  await expect(unsavedNotice).toBeVisible()
  await expect(getDesignCanvas(page).locator('image')).toHaveCount(1)

  // A colleague archives the design.
  const { designs } = await service.request<{ designs: { id: number; title: string }[] }>(
    'GET /api/creatives/designs',
  )
  const { id } = designs.find((design) => design.title === 'Yard sign')!
  await service.request(`POST /api/creatives/designs/${id}/archive`, {
    expected_revision: 1,
    archived: true,
  })
  await page.reload()
  await openStudio(page)
  await clickButton(getStudioRegion(page), 'Restore to library')
  await expect(unsavedNotice).toBeVisible()
  await clickButton(getStudioRegion(page), 'Save')
  await expect(getStudioRegion(page).getByRole('combobox', { name: 'Design version' })).toHaveText(
    /Version 2/,
  )
  await page.reload()
  await openStudio(page)
  await expect(getStudioRegion(page).getByRole('tab', { name: 'Home' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
})

test('generated artwork can be added to a design and can replace artwork on the page', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await sendMessage(page, 'hello')
  await clickButton(getStudioRegion(page), 'Storm season')
  await openStudioTab(page, 'Assets')
  await getStudioRegion(page).getByText('Create or edit with Quorvin').click()
  const prompt = getStudioRegion(page).getByRole('textbox', { name: 'Describe the artwork' })
  await prompt.fill('A house in the rain')
  await service.stageResponse('POST /api/creatives/media', {
    status: 500,
    body: { message: 'Lost.' },
  })
  await clickButton(getStudioRegion(page), 'Generate artwork')
  await expect(getStudioRegion(page).getByRole('alert')).toContainText('keeps the same request ID')
  await service.stageResponse('POST /api/creatives/media', { body: { success: false } })
  await clickButton(getStudioRegion(page), 'Generate artwork')
  await expect(getStudioRegion(page).getByRole('alert')).toHaveText('Artwork could not be created.')
  await clickButton(getStudioRegion(page), 'Generate artwork')
  await clickButton(getStudioRegion(page), 'Add artwork to this page')
  await expect(getDesignCanvas(page).locator('image')).toHaveCount(1)
  const sent = await service.getRequests('POST /api/creatives/media')
  expect(new Set(sent.map(({ body }) => toObjectOrEmpty(body)['client_request_id'])).size).toBe(1)

  await clickButton(getStudioRegion(page), 'Edit with Quorvin')
  await prompt.fill('The same in the sun')
  await clickButton(getStudioRegion(page), 'Generate artwork')
  await clickButton(getStudioRegion(page), 'Replace Generated artwork')
  await expect(getDesignCanvas(page).locator('image')).toHaveCount(1)
})

test('saving a design waits until its artwork is generated, and shows an error if generating the artwork fails', async ({
  page,
  service,
}) => {
  await openStudio(page)
  await sendMessage(page, 'hello')
  await clickButton(getStudioRegion(page), 'Storm season')
  await openStudioTab(page, 'Assets')
  await getStudioRegion(page).getByText('Create or edit with Quorvin').click()
  const prompt = getStudioRegion(page).getByRole('textbox', { name: 'Describe the artwork' })
  const title = getStudioRegion(page).getByRole('textbox', { name: 'Design title' })
  const getSaveRequests = () => service.getRequests('POST /api/creatives/designs/*')
  const saveDuringArtwork = async (answer: object, addedText: string) => {
    await service.stageResponse('POST /api/creatives/media', { hold: 'artwork', ...answer })
    await clickButton(getStudioRegion(page), 'Generate artwork')
    await title.focus()
    await page.keyboard.press('End')
    await page.keyboard.type(addedText)
    await page.keyboard.press('Control+s')
    await page.keyboard.type('!')
    await page.keyboard.press('Control+s')
    const before = (await getSaveRequests()).length
    await service.release('artwork')
    await expect.poll(async () => (await getSaveRequests()).length).toBe(before + 1)
    await expect(getStudioRegion(page).getByText(/^Saved as version/)).toBeVisible()
    await expect(getStudioRegion(page).getByText('Unsaved changes')).toHaveCount(0)
  }
  await prompt.fill('A house in the rain')
  await saveDuringArtwork({ status: 422, body: { message: 'No people, please.' } }, ' in May')
  await expect(getStudioRegion(page).getByText(/^No people, please\./)).toBeVisible()

  await clickButton(getStudioRegion(page), 'Generate artwork')
  await clickButton(getStudioRegion(page), 'Add artwork to this page')
  await clickButton(getStudioRegion(page), 'Edit with Quorvin')
  await prompt.fill('The same in the sun')
  await saveDuringArtwork({}, ' and June')
  await clickButton(getStudioRegion(page), 'Replace Generated artwork')
  await expect(getDesignCanvas(page).locator('image')).toHaveCount(1)
  expect(await service.getRequests('POST /api/creatives/media')).toHaveLength(3)
})

test('designs can be searched, archived and restored', async ({ page }) => {
  answerBrowserDialogs(page, 'yes')
  await openStudio(page)
  await openStudioTab(page, 'Designs')
  const designs = getStudioRegion(page)
    .getByRole('list', { name: 'Your designs' })
    .getByRole('listitem')
  await clickButton(designs.filter({ hasText: 'Yard sign' }), 'Archive design')
  await expect(designs.filter({ hasText: 'Yard sign' })).toHaveCount(0)
  await clickButton(getStudioRegion(page), 'Archived')
  await clickButton(designs.filter({ hasText: 'Yard sign' }), 'Restore to library')
  await expect(designs.filter({ hasText: 'Yard sign' })).toHaveCount(0)
  await clickButton(getStudioRegion(page), 'Active designs')
  await getStudioRegion(page).getByRole('searchbox', { name: 'Search designs' }).fill('yard')
  await expect(designs).toHaveCount(1)
})

test('clicking “Archive” quickly on two designs doesn’t archive another one that moves into their place', async ({
  page,
  service,
}) => {
  const asked = answerBrowserDialogs(page, 'yes')
  await openStudio(page)
  await openStudioTab(page, 'Designs')
  const shown = getStudioRegion(page)
    .getByRole('list', { name: 'Your designs' })
    .getByRole('listitem')
    .filter({ visible: true })
  await expect(shown.first()).toBeVisible()
  const titles = await shown.getByRole('heading').allTextContents()
  const route = 'POST /api/creatives/designs/*/archive'
  await service.stageResponse(route, {
    hold: 'first',
    status: 422,
    body: { message: 'It is shared.' },
  })
  await service.stageResponse(route, { hold: 'second' })
  const pressAgain = await clickWithoutWaitingForResponse(
    shown.first().getByRole('button', { name: 'Archive design' }),
  )
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(1))
  await pressAgain()
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(2))
  await service.release('second')
  await expect(getStudioRegion(page).getByText(/archived\./i)).toBeVisible()
  await expect(shown.getByRole('heading')).toHaveText(titles.slice(2))
  await service.release('first')
  await expect(getStudioRegion(page).getByText(`${titles[0]}: It is shared.`)).toBeVisible()
  await expect(shown.getByRole('heading')).toHaveText([titles[0]!, ...titles.slice(2)])
  expect(asked.map((question) => /“(.+)”/.exec(question)?.[1])).toEqual(titles.slice(0, 2))
})
