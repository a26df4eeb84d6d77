/*
 * Checks the memory manager: searching, editing, creating and dictating memories, changing their
 * audience, and who may open it. Each test starts on the first page of the full list, and several
 * rely on its total of 51, which becomes 52 once a memory is added. Failed, held and lost requests
 * are staged through the service fixture before the click that sends them, and the requests it has
 * logged show what the page really sent.
 */
import { expect, test } from './app.ts'
import { answerBrowserDialogs, sendMessage } from './user.ts'

test.beforeEach(async ({ page }) => {
  await page.goto('/?openMemoryManager=1')
  // Waits for the loaded list, so that no test acts on an empty one. The count also pins the
  // starting data that the later totals build on.
  await expect(page.getByText('Showing 1 - 25 of 51 memories')).toBeVisible()
})

test('editing the text of a memory doesn’t change who can see it', async ({ page, service }) => {
  const search = page.getByRole('searchbox', { name: 'Search key or value' })
  await search.fill('first Friday')
  await search.press('Enter')
  const edit = page.getByRole('button', { name: /^Edit memory/ })
  // Waits until the search has narrowed the list to one memory. A click before that would throw,
  // because several edit buttons match.
  await expect(edit).toHaveCount(1)
  await edit.click()
  const content = page.getByRole('textbox', { name: 'Content' })
  await content.fill('Partners may come on the second Friday.')
  await service.stageResponse('POST /admin/memory/update', { status: 500 })
  await page.getByRole('button', { name: 'Save Changes' }).click()
  await expect(page.getByRole('alert')).toContainText('Some fields failed to update')
  await page.getByRole('button', { name: 'Save Changes' }).click()
  await expect(page.getByText('Memory updated.')).toBeVisible()
  const sent = await service.getRequests('POST /admin/memory/update')
  // Two saves, the failed one and its repetition, must give exactly two requests, both for the
  // text. If a save also sent the audience, its field would show up here as an extra entry.
  expect(sent.map(({ body }) => (body as { field: string }).field)).toEqual([
    'memory_value',
    'memory_value',
  ])
})

test('text typed while a memory is being saved is kept, and can be saved with another click', async ({
  page,
  service,
}) => {
  await page
    .getByRole('button', { name: /^Edit memory/ })
    .first()
    .click()
  const dialog = page.getByRole('dialog')
  const content = dialog.getByRole('textbox', { name: 'Content' })
  await content.fill('The yard opens at seven')
  await service.stageResponse('POST /admin/memory/update', { hold: 'slow' })
  await dialog.getByRole('button', { name: 'Save Changes' }).click()
  // Typed while the first save is still held, so the text being saved and the text in the field
  // now differ.
  await content.fill('The yard opens at seven, on Fridays at six')
  await service.release('slow')
  await expect(page.getByText('Memory updated.')).toBeVisible()
  // The first save must neither reset the field nor close the dialog. The second one leaves
  // nothing unsaved, and the dialog closes.
  await expect(content).toHaveValue('The yard opens at seven, on Fridays at six')
  await dialog.getByRole('button', { name: 'Save Changes' }).click()
  await expect(dialog).toBeHidden()
  await expect(page.getByText('on Fridays at six')).toBeVisible()
})

test('knowledge for the assistant can be typed or dictated, and its audience can be changed', async ({
  page,
  service,
}) => {
  await page.getByRole('button', { name: 'Create Knowledge' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Category').selectOption('Policy / Procedure')
  await dialog.getByRole('textbox', { name: 'Policy Name' }).fill('Gutter repairs')
  // The key is built from the category and the name, with the space replaced: “Gutter repairs”
  // becomes policy::Gutter_repairs.
  await expect(dialog.getByText('policy::Gutter_repairs')).toBeVisible()
  await dialog.getByRole('textbox', { name: 'Knowledge Content' }).fill('First things first.')
  const speak = dialog.getByRole('button', { name: 'Speak your memory' })
  // This failure is reported through the success flag in the body, and the page must show the
  // error text that comes with it.
  await service.stageResponse('POST /api/transcribe', {
    body: { success: false, error: 'No speech was heard.' },
  })
  await speak.click()
  await dialog.getByRole('button', { name: 'Stop and transcribe' }).click()
  await expect(dialog.getByText('Transcription failed: No speech was heard.')).toBeVisible()
  await speak.click()
  // Knowledge can't be created during a dictation, as the spoken text isn't in the field yet.
  await expect(dialog.getByRole('button', { name: 'Create Knowledge' })).toBeDisabled()
  await dialog.getByRole('button', { name: 'Stop and transcribe' }).click()
  // Dictated text is added after the typed text with a space between them. The failed attempt
  // before it must have left no trace.
  await expect(dialog.getByRole('textbox', { name: 'Knowledge Content' })).toHaveValue(
    'First things first. The local service can’t hear you, so this is a sample.',
  )
  // The page gets no answer to the first attempt, so the user clicks again. Both clicks together
  // may add only one memory: 51 + 1 = 52.
  await service.stageResponse('POST /admin/memory/create', { lose: true })
  await dialog.getByRole('button', { name: 'Create Knowledge' }).click()
  await expect(dialog.getByRole('alert')).toContainText('could not be reached')
  await dialog.getByRole('button', { name: 'Create Knowledge' }).click()
  await expect(page.getByText('Knowledge created successfully!')).toBeVisible()
  await expect(page.getByText('of 52 memories')).toBeVisible()

  await page
    .getByRole('checkbox', { name: /^Select memory/ })
    .first()
    .check()
  await page.getByLabel('Change audience').selectOption('Admins Only')
  await page.getByRole('button', { name: 'Update Audience' }).click()
  await expect(page.getByText('Updated audience to admin for 1 memory.')).toBeVisible()
})

test('when knowledge about a company with a Japanese name is created, the user is asked for a key in Latin letters', async ({
  page,
  service,
}) => {
  await page.getByRole('button', { name: 'Create Knowledge' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Category').selectOption('Company')
  await dialog.getByRole('textbox', { name: 'Company Name' }).fill('山田 Inc')
  await dialog.getByRole('textbox', { name: 'Knowledge Content' }).fill('Sells slate.')
  await dialog.getByRole('button', { name: 'Create Knowledge' }).click()
  const key = dialog.getByRole('textbox', { name: 'Key' })
  // The focus has to move to the key field by itself, since the text below is typed with the
  // keyboard alone and goes wherever the focus is.
  await expect(key).toBeFocused()
  await expect(key).toHaveAccessibleDescription(/^Enter a key using/)
  await page.keyboard.type('company::Yamada')
  await expect(dialog.getByText('Enter a key using')).toHaveCount(0)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Knowledge created successfully!')).toBeVisible()
  // Looks at the last creation request and compares only the key, so other fields in the body
  // don't matter.
  expect((await service.getRequests('POST /admin/memory/create')).at(-1)).toMatchObject({
    body: { key: 'company::Yamada' },
  })
})

test('a memory added by the assistant appears in the list without changing the typed search text', async ({
  page,
}) => {
  const search = page.getByRole('searchbox', { name: 'Search key or value' })
  // Enter isn't pressed, so this text is typed but not yet applied as a search. The new memory
  // doesn't contain “sla” and would be missing if the refreshed list were filtered by it.
  await search.fill('sla')
  await sendMessage(page, 'Remember that the yard closes at five')
  // The exact match keeps out the chat message, which contains the same words after “Remember
  // that”.
  await expect(page.getByText('The yard closes at five', { exact: true })).toBeVisible()
  await expect(search).toHaveValue('sla')

  await page.getByRole('checkbox', { name: 'Select all on this page' }).check()
  await page.getByRole('button', { name: 'Next page' }).click()
  await expect(page.getByText('Showing 26 - 50 of 52 memories')).toBeVisible()
  // All memories on the first page were selected before the page change, and the second page must
  // offer its own selection again.
  await expect(page.getByText('Select all on this page')).toBeVisible()
})

test('only administrators can see memories', async ({ page, service }) => {
  await service.signIn({ user: { id: 12 } })
  // The page was already loaded for the previous user in beforeEach, so it's loaded again after
  // the sign-in.
  await page.goto('/?openMemoryManager=1')
  await expect(page.getByRole('alert')).toContainText('admin-only')
  await expect(page.getByRole('button', { name: 'Filter' })).toBeHidden()
})

test('Escape asks before it discards a memory that is being dictated, but “Cancel” doesn’t', async ({
  page,
}) => {
  const asked = answerBrowserDialogs(page, 'no')
  await page
    .getByRole('button', { name: /^Edit memory/ })
    .first()
    .click()
  const dialog = page.getByRole('dialog', { name: 'Edit Memory' })
  // No text is edited in this test, so the running dictation alone must count as an unsaved
  // change.
  await dialog.getByRole('button', { name: 'Speak your memory' }).click()
  await expect(dialog.getByText('Recording…')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect.poll(() => asked).toEqual(['Discard unsaved changes?'])
  // Answering “no” must leave the dialog open and the recording running, not just keep the text.
  await expect(dialog.getByText('Recording…')).toBeVisible()
  await dialog.getByRole('button', { name: 'Cancel', exact: true }).click()
  await expect(dialog).toBeHidden()
  // Still one question, the one after Escape, so “Cancel” closed the dialog without asking.
  expect(asked).toHaveLength(1)
})
