/*
 * Follows project notes through the browser, from preparing one out of an answer to editing,
 * deleting and finding its source. The tests move between a conversation, the note dialog and the
 * project panel, and check that these stay in step. The service fixture makes requests fail or
 * wait, so that input must survive an error and late results must still reach the user. Recorded
 * dialog texts show what the user was asked or told, and in what order.
 */
import { expect, test } from './app.ts'
import { answerBrowserDialogs, sendMessage } from './user.ts'

test('a project note can be created from an answer, edited and deleted', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  const menu = page.getByRole('navigation', { name: 'Conversations' })
  await menu.getByRole('button', { name: 'Ladder safety talk', exact: true }).click()
  await page.getByRole('button', { name: 'Share options' }).click()
  await page.getByRole('menuitem', { name: 'Add as Project Note' }).click()

  const dialog = page.getByRole('dialog', { name: 'Add as Project Note' })
  const text = dialog.getByRole('textbox', { name: 'Project note' })
  const project = dialog.getByLabel('Project', { exact: true })
  const save = dialog.getByRole('button', { name: 'Save Project Note' })
  await project.selectOption('Milton Bakery gutters — Milton Bakery')
  await dialog.getByRole('button', { name: 'Prepare note with Quorvin' }).click()
  await expect(text).toHaveValue(/^Maya asked: I need five minutes on ladder safety/)
  // The prepared text belongs to the chosen project, so the project can't be changed any more.
  await expect(project).toBeDisabled()
  // Text that consists only of spaces counts as empty and can't be saved.
  await text.fill('  ')
  await expect(save).toBeDisabled()
  await text.fill('Four questions before anyone climbs. ')
  // Escape must not close the dialog and lose the text. The list of dialog texts checked below
  // also shows that it asks no question.
  await page.keyboard.press('Escape')
  // The first attempt to save fails and the second one succeeds with the same input. The project
  // must have one note afterwards, as the count in its heading shows.
  await service.stageResponse('POST /api/projects/*', { drop: true })
  await save.click()
  await expect(dialog.getByRole('alert')).toContainText('Nothing was changed.')
  await save.click()
  await expect(dialog).toBeHidden()
  await expect.poll(() => dialogTexts).toEqual(['The note was added to Milton Bakery gutters.'])
  // Empties the array in place, because later dialogs are added to this same array. The check at
  // the end then sees only the question about deleting.
  dialogTexts.length = 0

  await page.getByRole('button', { name: 'Open conversations' }).click()
  await menu.getByRole('button', { name: /^PROJECTS/ }).click()
  await menu.getByRole('button', { name: /^Milton Bakery gutters/ }).click()
  await page.getByText('Project Notes (1)').click()
  const notes = page.locator('.qv-project-notes')
  const edit = notes.getByRole('button', { name: 'Edit' })
  await expect(notes).toContainText('Four questions before anyone climbs.')
  await edit.click()
  await notes.getByLabel('Title').fill('Ladders')
  // The empty body gives no reason for the failure, so the app has to show its own sentence.
  await service.stageResponse('PUT /api/projects/*', { status: 500, body: {} })
  // Starts waiting before the click, because a request sent earlier than that would be missed. The
  // result is needed later to learn the address of the note, whose ID the test doesn't know.
  const saveRequest = page.waitForRequest((request) => request.method() === 'PUT')
  await notes.getByRole('button', { name: 'Save' }).click()
  await expect(notes.getByRole('alert')).toContainText('The project note could not be updated.')
  await expect(notes.getByLabel('Title')).toHaveValue('Ladders')
  // A colleague extends the text of the note in the meantime.
  const { pathname } = new URL((await saveRequest).url())
  const longer = { title: 'Safety', note: 'Five questions before anyone climbs.' }
  await service.request(`PUT ${pathname}`, longer)
  // The user changed only the title, the colleague changed both title and text. The result must
  // combine them: “Ladders” from the user and “Five questions” from the colleague. Saving the text
  // that was loaded with the form would bring back “Four questions”.
  await notes.getByRole('button', { name: 'Save' }).click()
  await expect(notes.getByRole('heading', { name: 'Ladders' })).toBeVisible()
  await expect(notes).toContainText('Five questions before anyone climbs.')
  // The form is gone after saving, so keyboard users need the focus back on the button that opened
  // it.
  await expect(edit).toBeFocused()

  await notes.getByRole('button', { name: 'Delete' }).click()
  await expect(notes).toContainText('No project notes yet.')
  expect(dialogTexts).toEqual(['Delete the project note “Ladders”?'])
})

test('if deleting a project note fails after the user has opened a conversation, a dialog names the note', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await service.stageResponse('GET /api/projects/*/notes', {
    body: { notes: [{ id: 1, title: 'Ladders', note: 'Four questions.', can_delete: true }] },
    times: 9,
  })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  const menu = page.getByRole('navigation', { name: 'Conversations' })
  await menu.getByRole('button', { name: /^PROJECTS/ }).click()
  await menu.getByRole('button', { name: /^Milton Bakery gutters/ }).click()
  await page.getByText('Project Notes (1)').click()
  // The failure is held until the user has moved on. By then the notes are no longer on the page
  // and can't show an error themselves.
  await service.stageResponse('DELETE /api/projects/*', {
    hold: 'deletion',
    status: 500,
    body: { error: 'Not just now.' },
  })
  await page.locator('.qv-project-notes').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await menu.getByRole('button', { name: 'Ladder safety talk', exact: true }).click()
  // Releasing the answer earlier would test the error inside the notes instead.
  await expect(page.locator('.qv-project-notes')).toHaveCount(0)
  await service.release('deletion')
  // The first text in the list is the question about deleting, so only the last one is compared.
  // It puts the title of the note before the reason from the service.
  await expect.poll(() => dialogTexts.at(-1)).toBe('Ladders: Not just now.')
})

test('if the projects can’t be loaded while adding an answer as a project note, the dialog shows an error instead of “no projects”', async ({
  page,
  service,
}) => {
  // The high repeat count makes every load fail, including any that happen before the dialog
  // opens, until the staged responses are cleared.
  await service.stageResponse('GET /api/projects', { status: 500, times: 99 })
  await page.goto('/')
  await sendMessage(page, 'demo json')
  await page.getByRole('button', { name: 'Share options' }).click()
  await page.getByRole('menuitem', { name: 'Add as Project Note' }).click()
  const dialog = page.getByRole('dialog', { name: 'Add as Project Note' })
  await expect(dialog.getByRole('alert')).toContainText('Your projects could not be loaded.')
  // A failed load must not look like an empty list of projects.
  await expect(dialog).not.toContainText('You do not have an assigned project')
  await service.clearStagedResponses()
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect(dialog.getByLabel('Project', { exact: true })).toBeEnabled()

  // “Cancel” discards the input without asking.
  const questions = answerBrowserDialogs(page, 'no')
  await dialog.getByRole('button', { name: 'Prepare note with Quorvin' }).click()
  await dialog.getByLabel('Title').fill('Half a title')
  await dialog.getByRole('button', { name: 'Cancel' }).click()
  await expect(dialog).toBeHidden()
  expect(questions).toEqual([])
})

test('the project panel opens next to its conversation, and shows a new note immediately', async ({
  page,
}) => {
  answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Harbor Street: order list', exact: true }).click()
  const panel = page.getByRole('region', { name: 'Project Context' })
  await expect(panel).toContainText('Maya Lindqvist · Lead')
  await panel.getByText('Project Notes (2)').click()

  await page.getByRole('button', { name: 'Share options' }).last().click()
  await page.getByRole('menuitem', { name: 'Add as Project Note' }).click()
  const dialog = page.getByRole('dialog', { name: 'Add as Project Note' })
  // The project of the open conversation is already selected, so the user doesn't have to choose
  // it.
  await expect(dialog.locator('option:checked')).toHaveText('Harbor Street roof — Whitfield Homes')
  await dialog.getByRole('button', { name: 'Prepare note with Quorvin' }).click()
  await dialog.getByRole('button', { name: 'Save Project Note' }).click()
  // The count goes from 2 to 3 without reloading the page: the panel has to learn of a note that
  // was saved in the dialog.
  await expect(panel.getByText('Project Notes (3)')).toBeVisible()

  await panel.getByRole('button', { name: 'Close project context' }).click()
  await expect(panel).toBeHidden()
  await page.getByRole('button', { name: 'View context' }).click()
  await expect(panel.getByRole('heading', { name: 'Shingles: 49 bundles' })).toBeVisible()

  const dialogTexts = answerBrowserDialogs(page, 'no')
  await panel.getByRole('button', { name: 'Edit' }).first().click()
  await panel.getByLabel('Title').fill('Half a title')
  // The first note is being edited, and this button belongs to another one. Opening it would
  // discard the new title, so the app asks, and “no” must keep the first form with its input.
  await panel.getByRole('button', { name: 'Edit' }).last().click()
  expect(dialogTexts.at(-1)).toBe('Discard unsaved changes?')
  await expect(panel.getByLabel('Title')).toHaveValue('Half a title')
})

test('on a phone, opening the source of a project note shows its conversation', async ({
  page,
}) => {
  // The narrow window is set before the page loads. At this width the project panel must close
  // when a source is opened, or the conversation wouldn't be visible.
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Harbor Street: order list', exact: true }).click()
  await page.getByRole('button', { name: 'View context' }).click()
  await page.getByText('Project Notes (2)').click()
  await page.getByRole('button', { name: 'Source' }).first().click()
  await expect(page.getByRole('button', { name: 'Close project context' })).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible()
})
