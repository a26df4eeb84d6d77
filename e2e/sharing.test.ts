import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, clickWithoutWaitingForResponse, sendMessage } from './user.ts'

const getConversationsMenu = (page: Page) => page.getByRole('navigation', { name: 'Conversations' })

async function chooseConversationAction(page: Page, title: string, action: string) {
  await getConversationsMenu(page).getByRole('button', { name: title, exact: true }).hover()
  await page.getByRole('button', { name: `Actions for ${title}` }).click()
  await page.getByRole('menuitem', { name: action }).click()
}

test('a conversation can be shared with three people, and one of them can be removed again', async ({
  page,
  service,
}) => {
  const dialog = page.getByRole('dialog', { name: 'Share this thread' })
  const getCheckbox = (name: string) => dialog.getByRole('checkbox', { name })
  const save = dialog.getByRole('button', { name: 'Save sharing' })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await chooseConversationAction(page, 'Ladder safety talk', 'Share this thread')
  await expect(dialog).toContainText('Ladder safety talk')
  await expect(dialog).toContainText('0 people selected')
  await getCheckbox('Noor').check()
  await expect(dialog).toContainText('1 person selected')
  await dialog.getByRole('searchbox').fill('staff')
  await expect(getCheckbox('Noor')).toBeHidden()
  await getCheckbox('Tom').check()
  await getCheckbox('Priya').check()

  await service.stageResponse('PUT /api/chat/threads/*', {
    status: 500,
    body: { error: 'Not just now.' },
  })
  await save.click()
  await expect(dialog.getByRole('alert')).toContainText('Not just now.')
  await expect(save).toBeDisabled()
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect(dialog).toBeHidden()

  await page.getByRole('button', { name: 'Open conversations' }).click()
  await chooseConversationAction(page, 'Ladder safety talk', 'Share this thread')
  await expect(dialog).toContainText('3 people selected')
  await getCheckbox('Tom').uncheck()
  await save.click()
  await expect(dialog).toBeHidden()

  // Saving replaces the whole list of people, so it is disabled until the current list has loaded.
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await service.stageResponse('GET /api/chat/threads/*', { status: 500, body: {} })
  await chooseConversationAction(page, 'Ladder safety talk', 'Share this thread')
  await expect(dialog).toContainText('The current sharing list could not be loaded.')
  await expect(dialog).not.toContainText('No matching account users.')
  await expect(save).toBeDisabled()
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect(dialog).toContainText('2 people selected')
  await expect(getCheckbox('Tom')).not.toBeChecked()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
})

test('while the sharing of a conversation is being saved, no other people can be selected', async ({
  page,
  service,
}) => {
  const dialog = page.getByRole('dialog', { name: 'Share this thread' })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await chooseConversationAction(page, 'Ladder safety talk', 'Share this thread')
  await dialog.getByRole('checkbox', { name: 'Noor' }).check()
  await service.stageResponse('PUT /api/chat/threads/*', { hold: 'save' })
  await dialog.getByRole('button', { name: 'Save sharing' }).click()
  await clickWithoutWaitingForResponse(dialog.getByText('Tom', { exact: false }).first())
  await expect(dialog).toContainText('1 person selected')
  await service.release('save')
  await expect(dialog).toBeHidden()
})

test('if saving takes long, the dialog for sharing a conversation can be closed, and a later error is still reported', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.clock.install()
  const dialog = page.getByRole('dialog', { name: 'Share this thread' })
  const close = dialog.getByRole('button', { name: 'Close sharing dialog' })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await chooseConversationAction(page, 'Ladder safety talk', 'Share this thread')
  await dialog.getByRole('checkbox', { name: 'Noor' }).check()
  await service.stageResponse('PUT /api/chat/threads/*', { hold: 'slow', status: 403 })
  await dialog.getByRole('button', { name: 'Save sharing' }).click()
  await expect(close).toBeDisabled()
  await page.clock.runFor(8000)
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Leave anyway' }).click()
  await expect(dialog).toBeHidden()
  await service.release('slow')
  await expect.poll(() => dialogTexts).toEqual(['Ladder safety talk: Staged failure.'])
})

test('an answer is shared with colleagues exactly as the preview shows it', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('Which of our quotes are open?')
  await field.press('Enter')
  await page.getByRole('button', { name: 'Share options' }).click()
  await service.stageResponse('POST /api/shared-responses/preview', { hold: 'preview' })
  await page.getByRole('menuitem', { name: 'Share this Response' }).click()
  const dialog = page.getByRole('dialog', { name: 'Share this response' })
  const send = dialog.getByRole('button', { name: 'Share response', exact: true })
  await dialog.getByRole('checkbox', { name: 'Tom' }).check()
  await expect(dialog).toContainText('Quorvin is preparing the preview…')
  await expect(send).toBeDisabled()
  await service.release('preview')
  await expect(dialog).toContainText('Maya Lindqvist asked me:Which of our quotes are open?')

  // A rejected preview can't be sent again.
  await service.stageResponse('POST /api/shared-responses/send', { status: 409, body: {} })
  await send.click()
  await expect(dialog.getByRole('alert')).toContainText('Nothing was sent.')
  await expect(send).toBeDisabled()
  await dialog.getByRole('button', { name: 'Try again' }).click()
  // The answer is shared, but the response gets lost. Trying again must not share it twice.
  await service.stageResponse('POST /api/shared-responses/send', { lose: true })
  await send.click()
  await expect(dialog.getByRole('alert')).toContainText('No one will get it twice')
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect(dialog).toBeHidden()
  await expect.poll(() => dialogTexts).toEqual(['The response was shared with 1 person.'])
  const tokens = (await service.getRequests('POST /api/shared-responses/send')).map(
    ({ body }) => body,
  )
  expect(tokens).toEqual([expect.anything(), tokens[2], tokens[2]])
  expect(tokens[0]).not.toEqual(tokens[1])
})

test('the dialog for sharing a long answer fits on a low screen, and still works after the window is enlarged', async ({
  page,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.setViewportSize({ width: 1280, height: 600 })
  await page.goto('/')
  await sendMessage(page, 'The crew was there at seven and looked at both sides. '.repeat(60))
  await page.getByRole('button', { name: 'Share options' }).click()
  await page.getByRole('menuitem', { name: 'Share this Response' }).click()
  const dialog = page.getByRole('dialog', { name: 'Share this response' })
  await dialog.getByRole('checkbox', { name: 'Tom' }).check()
  expect((await dialog.boundingBox())!.height).toBeLessThanOrEqual(0.92 * 600)
  await page.setViewportSize({ width: 1920, height: 1080 })
  await dialog.getByRole('button', { name: 'Share response', exact: true }).click()
  await expect.poll(() => dialogTexts).toEqual(['The response was shared with 1 person.'])
})

test('if the response to sharing an answer is lost, a dialog asks the user to check before sharing it again', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.clock.install()
  await page.goto('/')
  await sendMessage(page, 'Which of our quotes are open?')
  await page.getByRole('button', { name: 'Share options' }).click()
  await page.getByRole('menuitem', { name: 'Share this Response' }).click()
  const dialog = page.getByRole('dialog', { name: 'Share this response' })
  await dialog.getByRole('checkbox', { name: 'Tom' }).check()
  await service.stageResponse('POST /api/shared-responses/send', { hold: 'slow', lose: true })
  await dialog.getByRole('button', { name: 'Share response', exact: true }).click()
  await page.clock.runFor(8000)
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Leave anyway' }).click()
  await expect(dialog).toBeHidden()
  await service.release('slow')
  await expect
    .poll(() => dialogTexts)
    .toEqual([
      'We couldn’t confirm that the response was shared. Check with the recipients before you send it again.',
    ])
})

test('a conversation can be linked to related work, and a colleague’s newer links are kept', async ({
  page,
  service,
}) => {
  const dialog = page.getByRole('dialog', { name: 'Related work' })
  const link = dialog.getByRole('button', { name: 'Continue this work in this conversation' })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Open quotes this week', exact: true }).hover()
  await page.getByRole('button', { name: 'Actions for Open quotes this week' }).click()
  await expect(page.getByRole('menuitem', { name: 'Rename' })).toBeFocused()
  // The menu stays open if the app scrolls the list, but closes if the user scrolls it.
  await page.locator('.qv-menu-chats').evaluate(
    (list) =>
      new Promise((done) => {
        list.addEventListener('scroll', done, { once: true })
        list.scrollBy(0, 5)
      }),
  )
  await expect(page.getByRole('menuitem', { name: 'Rename' })).toBeFocused()
  await page.mouse.wheel(0, -200)
  await expect(page.getByRole('menuitem')).toHaveCount(0)
  await chooseConversationAction(page, 'Ladder safety talk', 'Related work')
  await expect(dialog.getByRole('listitem')).toHaveCount(3)

  const work = dialog.getByLabel('Work to continue')
  const selectedOption = work.locator('option:checked')
  await service.stageResponse('GET /api/work-continuity/contexts', {
    status: 503,
    body: {},
    hold: 'slow',
  })
  await work.selectOption('Winter marketing')
  await expect(work).toBeDisabled()
  await expect(selectedOption).toHaveText('Winter marketing')
  await service.release('slow')
  await expect(dialog.getByRole('alert')).toContainText('Related work is temporarily unavailable.')
  await expect(dialog.getByRole('heading', { name: 'Harbor Street roof' })).toBeVisible()
  await expect(selectedOption).toHaveText('Harbor Street roof')
  await work.selectOption('Winter marketing')
  await expect(dialog).toContainText('No accessible linked sources.')
  await link.click()
  await expect(dialog.getByRole('listitem')).toContainText('Ladder safety talk')
  await expect(link).toBeHidden()
  await dialog.getByRole('listitem').hover()
  await dialog.getByRole('button', { name: 'Unlink' }).click()
  await expect(link).toBeVisible()

  // A colleague links another conversation in the meantime.
  const CONTEXTS = '/api/work-continuity/contexts'
  const [lastRequest] = (await service.getRequests(`GET ${CONTEXTS}`)).toReversed()
  const { current } = await service.request<{ current: { id: number; revision: number } }>(
    `GET ${CONTEXTS}?${new URLSearchParams(lastRequest!.query)}`,
  )
  await service.request(`POST ${CONTEXTS}`, {
    action: 'link',
    context_id: current.id,
    revision: current.revision,
    source_id: '1',
  })
  await link.click()
  await expect(dialog.getByRole('alert')).toContainText(
    'This work has changed since you opened it.',
  )
  await expect(dialog.getByRole('listitem')).toHaveCount(1)
  await link.click()
  await expect(dialog.getByRole('listitem')).toHaveCount(2)

  await dialog.getByLabel('Work to continue').selectOption('Harbor Street roof')
  await dialog.getByText('Recent changes (2)').click()
  await dialog.getByRole('button', { name: 'Mark these changes reviewed' }).click()
  await expect(dialog.getByText('Recent changes (0)')).toBeVisible()
  await dialog.getByText('Working preferences (2)').click()
  await dialog.getByText('Amounts without cents').hover()
  await dialog.getByRole('button', { name: 'Forget' }).first().click()
  await expect(dialog.getByText('Working preferences (1)')).toBeVisible()
  // Escape closes the dialog, but not the menu behind it.
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await expect(getConversationsMenu(page)).toBeVisible()
})
