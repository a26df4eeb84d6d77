/*
 * Browser tests that work through My Files as a user would, then compare what the page shows with
 * the requests that reached the service. Most tests enter through openFiles, act on rows found by
 * their text, and read the request log once the page has settled. Responses can be staged per
 * route to fail, to carry a given body, or to be held under a name until the test releases them.
 * That makes states between a click and its answer observable. Staging must therefore come before
 * the action that triggers the request.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import {
  answerBrowserDialogs,
  openToolFromMenu,
  clickButton,
  sendMessage,
  typeWhileClockIsPaused,
} from './user.ts'

const getRows = (page: Page) => page.locator('.qv-file')
/**
 * A string given to hasText matches any part of the row's text and ignores case. The name must
 * therefore fit one row only, or actions on the result fail because several elements match.
 */
const getRow = (page: Page, name: string) => getRows(page).filter({ hasText: name })
const getTitles = (page: Page) => page.locator('.qv-file .qv-row-title')
const LIST = 'GET /api/files'

/**
 * Loads the page anew and waits until harbor-street.svg heads the list. A test that stages the
 * list before calling this must put that file first, or the wait times out.
 */
async function openFiles(page: Page) {
  await page.goto('/?openMyFiles=1')
  await expect(getTitles(page).first()).toHaveText('harbor-street.svg')
}

test('searching, sorting or paging My Files sends one request per change', async ({
  page,
  service,
}) => {
  await openFiles(page)
  await page.getByRole('button', { name: 'Next page' }).click()
  await expect(getTitles(page).last()).toHaveText('business-license.pdf')
  const search = page.getByRole('searchbox', { name: 'Search files' })
  // The search starts on page 2 on purpose. The last expected request below has page 1 again, so a
  // new search must also reset the page, and the five typed letters must lead to a single request.
  await typeWhileClockIsPaused(search, 'price')
  await expect(getTitles(page)).toHaveText(['Winter price list'])
  await expect(page.getByRole('navigation', { name: 'File pages' })).toBeHidden()
  // This reads the log once, without retrying. It is reliable only because the lines above have
  // already waited for the search result to appear.
  const asked = (await service.getRequests(LIST)).map(({ query }) => query)
  expect(asked).toEqual([
    { sort: 'recent', page: '1', origin: 'uploads', library_view: 'active' },
    { sort: 'recent', page: '2', origin: 'uploads', library_view: 'active' },
    { sort: 'recent', page: '1', origin: 'uploads', library_view: 'active', search: 'price' },
  ])

  // The search for "price" is still active here, so adding the Images filter leaves no match.
  // Clearing the filters has to empty the search field as well as the file type.
  await page.getByRole('combobox', { name: 'File type' }).selectOption('Images')
  await expect(page.getByText('No files match these filters.')).toBeVisible()
  await page.getByRole('button', { name: 'Clear filters' }).click()
  await expect(search).toHaveValue('')
  await page.getByRole('combobox', { name: 'Sort files' }).selectOption('A → Z')
  await expect(getTitles(page).first()).toHaveText('business-license.pdf')

  // The search runs in Uploads, while the match is an output. The button with the number of
  // matches leads to the other tab and keeps the list narrowed to that one file.
  await search.fill('Material order')
  await page.getByRole('button', { name: '1 found in Outputs' }).click()
  await expect(getTitles(page)).toHaveText(['Material order for Harbor Street'])
})

test('a page number that is too high shows an existing page of My Files, and a loading error can be retried', async ({
  page,
  service,
}) => {
  await openFiles(page)
  // Simulates a list that shrank in the meantime. The entered 99 is lowered to 2, the last page
  // known so far. The staged answer for page 2 is empty and reports one page, so page 1 is
  // requested next. That gives the sequence 1, 2, 1 checked below.
  await service.stageResponse(LIST, { body: { files: [], pages: 1 } })
  await page.getByRole('textbox', { name: 'Page number' }).fill('99')
  await page.keyboard.press('Enter')
  await expect(getTitles(page).first()).toHaveText('harbor-street.svg')
  expect((await service.getRequests(LIST)).map(({ query }) => query['page'])).toEqual([
    '1',
    '2',
    '1',
  ])

  // The staged error answers only the request made by "Refresh files". "Retry" then gets the
  // normal list, which shows that the error state can be left without reloading the page.
  await service.stageResponse(LIST, { status: 503 })
  await page.getByRole('button', { name: 'Refresh files' }).click()
  await expect(page.getByRole('alert')).toHaveText(/HTTP 503/)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(getTitles(page).first()).toHaveText('harbor-street.svg')
})

test('“Related outputs” shows what was created from a file', async ({ page, service }) => {
  await openFiles(page)
  await page.getByRole('combobox', { name: 'File type' }).selectOption('Spreadsheets')
  await getRow(page, 'Winter price list')
    .getByRole('button', { name: 'Related outputs (1)' })
    .click()
  await page.getByRole('button', { name: 'Material order for Harbor Street' }).click()
  await expect(getTitles(page).first()).toHaveText('Material order for Harbor Street')
  await expect(page.getByRole('tab', { name: /^Outputs/ })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('Generated together · 3 files')).toBeVisible()
  // Following a related output asks for library_view "all" instead of the usual "active", and
  // passes the numeric id of the file to focus on.
  expect((await service.getRequests(LIST)).at(-1)?.query).toMatchObject({
    library_view: 'all',
    focus_file_id: expect.stringMatching(/^\d+$/),
  })

  // Changing the sort order also resets the filter for related outputs, in the same request.
  await page.getByRole('combobox', { name: 'Sort files' }).selectOption('Z → A')
  // Waiting for the re-sorted list first makes sure that the newest logged request is the one
  // caused by sorting. The pattern allows two ages, so the check does not depend on which of them
  // the title shows.
  await expect(getTitles(page).last()).toHaveText(/^Video · (Yesterday|2d ago) · #\d+$/)
  expect((await service.getRequests(LIST)).at(-1)?.query).not.toHaveProperty('focus_file_id')
})

test('a stored file can be previewed and attached to a message', async ({ page, service }) => {
  await page.goto('/')
  const plus = page.getByRole('button', { name: 'Add or do something' })
  const openFilePicker = async () => {
    await plus.click()
    await page.getByRole('menuitem', { name: 'Add Files or Photos' }).click()
    await page.getByRole('menuitem', { name: 'Quorvin Files' }).click()
  }
  await openFilePicker()
  // Locators are looked up again on each use, so this one also finds the dialog when it is opened
  // a second time further down.
  const dialog = page.getByRole('dialog', { name: 'Attach from Quorvin Files' })
  const search = page.getByRole('searchbox', { name: 'Search files' })
  await search.fill('invoice')
  await search.press('Enter')
  await expect(dialog.getByRole('button', { name: 'Attach invoice_8841.zip' })).toBeDisabled()
  await search.fill('crew')
  const look = dialog.getByRole('button', { name: 'Open preview of crew-plan.csv' })
  await look.press('Enter')
  await expect(page.getByText('Monday,Oak Lane')).toBeVisible()
  await expect(page.getByRole('dialog', { name: /^Preview: / })).toBeFocused()
  // Enter was pressed in the search field and on the preview button. Neither key press may send
  // the chat message behind the dialog.
  expect(await service.getRequests('POST /api/v2/chat/send')).toHaveLength(0)
  // Escape first closes the preview, then the dialog.
  await page.keyboard.press('Escape')
  await expect(page.getByText('Monday,Oak Lane')).toBeHidden()
  // Each layer gives the focus back to the element that opened it: the preview to its button in
  // the dialog, the dialog to the plus button.
  await expect(look).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await expect(plus).toBeFocused()

  await openFilePicker()
  await dialog.getByRole('button', { name: 'Attach Material order for Harbor Street' }).click()
  // Attaching writes a text marker with the file's numeric id into the message field. The pattern
  // is anchored at both ends, so nothing else may be in the field.
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(
    /^\[Attached: Material order for Harbor Street\] #FILE_ID:\d+#$/,
  )
})

test('if saving a file’s new title fails, the title stays in its field, and each attempt sends only one request', async ({
  page,
  service,
}) => {
  await openFiles(page)
  const title = page.getByRole('textbox', { name: 'Title' })
  const startEditing = (name: string) =>
    getRow(page, name).getByRole('button', { name: 'Edit title' }).click()
  // This reads id, which is declared two lines further down. Calling it before that declaration
  // has run would throw a ReferenceError.
  const getSaveRequests = () => service.getRequests(`PUT /api/files/${id}/title`)
  const link = getRow(page, 'crew-plan.csv').getByRole('link', { name: 'Download' })
  // Takes the id out of the download path. Splitting a path such as /api/files/12/download gives
  // an empty string, "api", "files" and "12", so index 3 holds the id.
  const id = (await link.getAttribute('href'))?.split('/')[3]

  await startEditing('crew-plan.csv')
  await title.fill('Plan')
  // The other buttons of the file are hidden, because they would cover the end of the field.
  await expect(getRow(page, 'crew-plan.csv').getByTitle('Share to project')).toBeHidden()
  // Escape drops the title "Plan" without saving. The later count of one save request would be two
  // if this attempt had been sent.
  await page.keyboard.press('Escape')
  await expect(title).toBeHidden()
  await expect(
    getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Edit title' }),
  ).toBeFocused()

  await service.stageResponse(`PUT /api/files/${id}/title`, {
    status: 422,
    body: { error: 'Taken.' },
  })
  await startEditing('crew-plan.csv')
  // The spaces around the title are deliberate. After the failed save the field must still hold
  // them, while the request bodies checked at the end contain the trimmed title.
  await title.fill(' Plan for the crews ')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('Taken.')
  // Renaming another file must not close this field.
  await startEditing('chimney.png')
  // Two title fields are open now, and last() picks the one of chimney.png. The count is still
  // one, so opening the second field did not send the first title again.
  expect(await getSaveRequests()).toHaveLength(1)
  await title.last().fill('Chimney')
  await page.keyboard.press('Enter')
  await expect(getTitles(page).filter({ hasText: 'Chimney' })).toBeVisible()
  // This assertion needs exactly one matching field. It passes only when the field of chimney.png
  // has closed and the field with the rejected title is still open.
  await expect(title).toHaveValue(' Plan for the crews ')
  // Answering "no" to the question keeps My Files open with the unsaved title, so the next Enter
  // can try again. The staged error is used up by then, and the save succeeds.
  const questions = answerBrowserDialogs(page, 'no')
  await clickButton(page, 'Close My Files')
  expect(questions).toEqual(['Discard unsaved changes?'])
  await title.press('Enter')
  await expect(getRow(page, 'crew-plan.csv').locator('.qv-row-title')).toHaveText(
    'Plan for the crews',
  )
  expect((await getSaveRequests()).map(({ body }) => body)).toEqual([
    { title: 'Plan for the crews' },
    { title: 'Plan for the crews' },
  ])
})

test('closing My Files right after typing a new title saves the title without asking', async ({
  page,
}) => {
  const questions = answerBrowserDialogs(page, 'no')
  await openFiles(page)
  await getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Edit title' }).click()
  await page.getByRole('textbox', { name: 'Title' }).fill('Plan')
  // The wait starts before the click. If it started afterwards, a quick response could be missed
  // and the test would hang.
  const saved = page.waitForResponse(/\/api\/files\/\d+\/title$/)
  await clickButton(page, 'Close My Files')
  await expect(getTitles(page).first()).toBeHidden()
  expect(questions).toEqual([])
  // openFiles loads the page again, so the save has to be complete first. Otherwise the new list
  // could be requested while the title is still being stored.
  await (await saved).finished()
  await openFiles(page)
  // The anchored pattern matters: the plain string "Plan" would ignore case and also match the old
  // title crew-plan.csv, so the test would pass without a save.
  await expect(getTitles(page).filter({ hasText: /^Plan$/ })).toBeVisible()
})

test('a file can be archived, restored and shared to a project', async ({ page, service }) => {
  await openFiles(page)
  const alerts = answerBrowserDialogs(page, 'yes')
  const shareToProject = async () => {
    await getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Share to project' }).click()
    await page.getByRole('menuitem', { name: 'Harbor Street roof' }).click()
  }
  await shareToProject()
  await expect.poll(() => alerts).toEqual(['File shared to "Harbor Street roof"'])
  await shareToProject()
  await expect.poll(() => alerts.at(-1)).toMatch(/^This file is already shared/)

  // Holding the answer keeps the archive request pending, which is the only time at which the
  // button of another file can be seen disabled.
  await service.stageResponse('PUT /api/files/*', { hold: 'archive' })
  await getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Archive crew-plan.csv' }).click()
  await expect(page.getByRole('button', { name: 'Archive chimney.png' })).toBeDisabled()
  await service.release('archive')
  await expect(page.getByText(/^Archived. Still available/)).toBeVisible()
  await expect(getRow(page, 'crew-plan.csv')).toBeHidden()
  await page.getByRole('combobox', { name: 'File visibility' }).selectOption('Archived')
  await getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Unarchive' }).click()
  await expect(page.getByText('Returned to active Files.')).toBeVisible()

  // The list still shows archived files at this point. A failed restore must leave the file there
  // and show the message from the response.
  await service.stageResponse('PUT /api/files/*', { status: 500, body: { message: 'Not now.' } })
  await page.getByRole('button', { name: 'Unarchive archive-2025.zip' }).click()
  await expect(page.getByRole('alert')).toContainText('Not now.')
  await expect(getRow(page, 'archive-2025.zip')).toBeVisible()
})

test('if sharing a file fails after My Files was closed, a dialog names the file', async ({
  page,
  service,
}) => {
  const said = answerBrowserDialogs(page, 'yes')
  await openFiles(page)
  const route = 'POST /api/projects/*'
  await service.stageResponse(route, {
    status: 500,
    body: { error: 'Not just now.' },
    hold: 'answer',
  })
  await getRow(page, 'crew-plan.csv').getByRole('button', { name: 'Share to project' }).click()
  await page.getByRole('menuitem', { name: 'Harbor Street roof' }).click()
  // My Files may be closed only after the request has reached the service. The held error is then
  // released with no list on screen, so it has to appear in a browser dialog.
  await expect.poll(() => service.getRequests(route)).toHaveLength(1)
  await clickButton(page, 'Close My Files')
  await expect(getRows(page).first()).toBeHidden()
  await service.release('answer')
  await expect.poll(() => said).toEqual(['crew-plan.csv: Not just now.'])
})

test('“Next page” in My Files keeps the focus, so that Enter can be pressed several times in a row', async ({
  page,
  service,
}) => {
  const file = { id: 1, name: 'harbor-street.svg', mime: 'image/svg+xml', size: 1 }
  // With five pages, "Next page" still has somewhere to go after each of the three turns, which
  // end on page 4. Nine staged answers cover the first load and these turns with some to spare.
  await service.stageResponse(LIST, { times: 9, body: { files: [file], pages: 5 } })
  await openFiles(page)
  // The focus is set only once. Each Enter in the loop reaches the button only if the previous
  // page change left the focus there.
  await page.getByRole('button', { name: 'Next page' }).focus()
  for (const turned of [2, 3, 4]) {
    await page.keyboard.press('Enter')
    await expect(page.getByLabel('Page number')).toHaveValue(String(turned))
    await expect(page.locator('.qv-files-results')).toHaveAttribute('aria-busy', 'false')
  }
})

test('files on several pages can be selected, reviewed and deleted, and failed deletions are reported', async ({
  page,
  service,
}) => {
  await openFiles(page)
  await page.getByRole('button', { name: 'Select files' }).click()
  await page.getByRole('button', { name: 'Select this page' }).click()
  await page.getByRole('button', { name: 'Next page' }).click()
  await page.getByRole('checkbox', { name: 'Select business-license.pdf' }).check()
  // The 12 files of the first page plus business-license.pdf from the next one make 13. That last
  // file is in use, so the review offers 12 for deletion and protects 1.
  await expect(page.getByText('13 selected across pages')).toBeVisible()
  await page.getByRole('button', { name: 'Review deletion' }).click()

  const dialog = page.getByRole('dialog', { name: 'Review file deletion' })
  await expect(dialog).toContainText('12 can be deleted · 1 in use and protected.')
  await expect(dialog).toContainText('This is the license on the company page.')
  const remove = dialog.getByRole('button', { name: 'Delete 12 files permanently' })
  await expect(remove).toBeDisabled()
  await dialog.getByRole('checkbox').check()
  // Staged answers for the same route are used in order: the first deletion gets the 502, and the
  // second one is held until it is released.
  await service.stageResponse('DELETE /api/files/*', { status: 502, body: '<h1>Bad gateway</h1>' })
  await service.stageResponse('DELETE /api/files/*', { hold: 'second' })
  await remove.click()
  await expect(dialog).toContainText('Deleting 2 of 12…')
  // Escape must not close the dialog during a deletion, as the next step still needs its stop
  // button. Stopping lets the held second request finish but starts no third one.
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Stop after this file' }).click()
  await service.release('second')

  const results = page.getByRole('dialog', { name: 'Deletion results' })
  // Of the 13 selected files, one was deleted and one got the 502. The other 11 are the 10
  // deletions that were never started and the protected file.
  const outcome = '1 deleted · 1 need attention · 11 kept or unavailable.'
  await expect(results).toContainText(outcome)
  await expect(results.locator('.qv-toasts')).toHaveText(outcome)
  await expect(results).toContainText('Could not confirm deletion. Refresh Files before retrying.')
  await expect(results.getByRole('button', { name: 'Done' })).toBeFocused()
  await page.keyboard.press('Enter')
  // Only the deleted file leaves the selection, so 13 becomes 12. The file with the unclear result
  // stays selected.
  await expect(page.getByText('12 selected across pages')).toBeVisible()
  await expect(getRow(page, 'permit-scan.pdf')).toBeHidden()
  await expect(getRow(page, 'harbor-street.svg')).toBeVisible()
})

test('if the user closes the dialog while a file is still being deleted, the file disappears from My Files once it is deleted', async ({
  page,
  service,
}) => {
  // The clock has to be installed before the page loads, so that the page's timers use it. The
  // test can then move them forward by eight seconds without waiting that long.
  await page.clock.install()
  await openFiles(page)
  await page.getByRole('button', { name: 'Select files' }).click()
  await page.getByRole('checkbox', { name: 'Select permit-scan.pdf' }).check()
  await page.getByRole('button', { name: 'Review deletion' }).click()
  const dialog = page.getByRole('dialog', { name: 'Review file deletion' })
  await service.stageResponse('DELETE /api/files/*', { hold: 'late' })
  await dialog.getByRole('button', { name: 'Delete 1 file permanently' }).click()
  await expect(dialog).toContainText('Deleting 1 of 1…')
  await page.clock.runFor(8000)
  await dialog.getByRole('button', { name: 'Close deletion review' }).click()
  await dialog.getByRole('button', { name: 'Leave anyway' }).click()
  // The row stays as long as the service has not answered, even though the dialog is gone. After
  // the release it has to disappear without a refresh by the user.
  await expect(getRow(page, 'permit-scan.pdf')).toBeVisible()
  await service.release('late')
  await expect(getRow(page, 'permit-scan.pdf')).toBeHidden()
})

test('a file uploaded from a Mac is found by searching for a name with umlauts', async ({
  page,
  service,
}) => {
  await openFiles(page)
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Upload files' }).click()
  // NFD splits "ü" into "u" and a combining mark, so the name looks the same but consists of
  // different code points. The search below finds it only if both spellings count as equal.
  const name = 'Maße für Oak Lane.csv'.normalize('NFD')
  await (await chooser).setFiles([{ name, mimeType: 'text/csv', buffer: Buffer.from('a,b') }])
  await expect.poll(() => service.getRequests('POST /chat/upload')).toHaveLength(1)
  await service.finishJobs()
  await expect(page.getByText('File uploaded.')).toBeVisible()
  await page.getByRole('searchbox', { name: 'Search files' }).fill('für')
  await expect(getTitles(page)).toHaveCount(1)
})

test('after an upload, My Files switches to the tab with the new files and lists them first', async ({
  page,
  service,
}) => {
  await openFiles(page)
  // Starting on Outputs makes the later switch to Uploads visible.
  await page.getByRole('tab', { name: /^Outputs/ }).click()
  const chooseFiles = async (...names: string[]) => {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Upload files' }).click()
    // The MIME type is left empty for every file, so only the file name can tell a supported file
    // from setup.exe.
    const files = names.map((name) => ({ name, mimeType: '', buffer: Buffer.from('a,b') }))
    await (await chooser).setFiles(files)
  }
  await chooseFiles('sizes.csv', 'setup.exe')
  await expect(page.getByRole('alert')).toHaveText('setup.exe: This file type is not supported.')
  // One unsupported file stops the whole selection: sizes.csv is not uploaded on its own either.
  expect(await service.getRequests('POST /chat/upload')).toEqual([])

  await chooseFiles('sizes.csv', 'slopes.csv')
  await expect(page.getByRole('button', { name: 'Uploading & checking…' })).toBeVisible()
  // Both files travel in a single request. Afterwards slopes.csv, the last one chosen, is at the
  // top.
  await expect.poll(() => service.getRequests('POST /chat/upload')).toHaveLength(1)
  await service.finishJobs()
  await expect(page.getByText('2 files uploaded.')).toBeVisible()
  await expect(getTitles(page).first()).toHaveText('slopes.csv')
  await expect(page.getByRole('tab', { name: 'Uploads (20)' })).toBeVisible()

  // Two files are sent, but the answer names the same id twice. It therefore confirms only one
  // distinct file, and the page must report this instead of a success.
  await service.stageResponse('POST /chat/upload', { body: { files: [{ id: 7 }, { id: 7 }] } })
  await chooseFiles('a.csv', 'b.csv')
  await expect(page.getByRole('alert')).toContainText('Any files already accepted remain')
})

test('on a wide screen, the list of files doesn’t move during an upload', async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 1440, height: 900 })
  await openFiles(page)
  const row = getRows(page).first()
  const place = await row.boundingBox()
  const chooser = page.waitForEvent('filechooser')
  await clickButton(page, 'Upload files')
  await (await chooser).setFiles([{ name: 'a.csv', mimeType: '', buffer: Buffer.from('a,b') }])
  await expect(page.getByRole('button', { name: 'Uploading & checking…' })).toBeVisible()
  // Compares position and size exactly while the upload is still running, so a progress display
  // that pushes the list down by one pixel would fail here.
  expect(await row.boundingBox()).toEqual(place)
  await service.finishJobs()
})

test('if the user changes the tab or search of My Files during an upload, the completed upload doesn’t reset them', async ({
  page,
  service,
}) => {
  await openFiles(page)
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Upload files' }).click()
  await (await chooser).setFiles([{ name: 'a.csv', mimeType: '', buffer: Buffer.from('a,b') }])
  // The tab and the search are changed after the upload has started and before its job is
  // finished, which is when a late reset could overwrite them.
  await expect.poll(() => service.getRequests('POST /chat/upload')).toHaveLength(1)
  await page.getByRole('tab', { name: /^Outputs/ }).click()
  const search = page.getByRole('searchbox', { name: 'Search files' })
  await search.click()
  await page.keyboard.type('roof')
  await service.finishJobs()
  await expect(page.getByText('File uploaded.')).toBeVisible()
  await expect(search).toHaveValue('roof')
  await expect(page.getByRole('tab', { name: /^Outputs/ })).toHaveAttribute('aria-selected', 'true')
})

test('reopening My Files during an upload shows its progress, and then the uploaded file', async ({
  page,
  service,
}) => {
  await openFiles(page)
  let arrive = () => {}
  // The promise runs its callback immediately, so arrive already holds the resolving function
  // before the route below can use the promise.
  const line = new Promise<void>((done) => (arrive = done))
  // This holds the request back in the browser, so the service has not seen it yet. A staged hold
  // is different: there the request is already logged and only the answer waits.
  await page.route('**/chat/upload', (route) => line.then(() => route.continue()))
  const chooser = page.waitForEvent('filechooser')
  await clickButton(page, 'Upload files')
  await (await chooser).setFiles([{ name: 'roof.csv', mimeType: '', buffer: Buffer.from('a,b') }])
  const isBusy = page.getByRole('button', { name: 'Uploading & checking…' })
  await expect(isBusy).toBeVisible()
  await clickButton(page, 'Close My Files')
  await expect(getTitles(page)).toHaveCount(0)
  // My Files is reopened through the menu because openFiles would load the page again and end the
  // running upload.
  await openToolFromMenu(page, 'MY WORKSPACE', 'Files')
  await expect(getTitles(page).first()).toHaveText('harbor-street.svg')
  await expect(isBusy).toBeVisible()
  arrive()
  await expect.poll(() => service.getRequests('POST /chat/upload')).toHaveLength(1)
  await service.finishJobs()
  await expect(getTitles(page).first()).toHaveText('roof.csv')
  await expect(page.getByRole('button', { name: 'Upload files' })).toBeEnabled()
})

test('archiving several files one after the other archives the ones that were clicked', async ({
  page,
  service,
}) => {
  await openFiles(page)
  const shown = getTitles(page).filter({ visible: true })
  const [first = '', second = ''] = await shown.allTextContents()
  const place = await getRows(page).first().boundingBox()
  // The answer is held and will be an error. The row must disappear before the answer arrives and
  // come back once the error is known; the second click then gets a normal answer.
  await service.stageResponse('PUT /api/files/*', { hold: 'archive', status: 500, body: {} })
  await page.getByRole('button', { name: `Archive ${first}` }).click()
  await expect(shown.first()).toHaveText(second)
  await service.release('archive')
  await expect(shown.first()).toHaveText(first)
  await page.getByRole('button', { name: `Archive ${first}` }).click()
  await expect(page.getByText('Archived. Still available')).toBeVisible()
  await expect(shown.first()).toHaveText(second)
  // The next file moves to the position of the archived one, so that it can be clicked without
  // moving the pointer.
  expect((await getRows(page).first().boundingBox())?.y).toBe(place?.y)
  // The page can't be changed while the list is reloading.
  const pager = page.getByRole('navigation', { name: 'File pages' })
  await expect(pager).toHaveAttribute('aria-busy', 'false')
  await pager.getByRole('button', { name: 'Next page' }).click()
  await page.getByRole('button', { name: /^Archive logo-draft/ }).click()
  await expect(getRow(page, 'logo-draft')).toHaveCount(0)
  // Archiving a file on page 2 must not send the user back to the first page.
  await expect(page.getByRole('textbox', { name: 'Page number' })).toHaveValue('2')
  await page.getByRole('button', { name: 'Dismiss archive notice' }).press('Enter')
  await expect(page.getByText('Archived. Still available')).toBeHidden()
})

test('on a phone, the actions of a file in My Files open in a sheet', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await openFiles(page)
  const more = page.getByRole('button', { name: 'More actions for crew-plan.csv' })
  await more.click()
  const sheet = page.getByRole('dialog', { name: 'crew-plan.csv' })
  await sheet.getByRole('button', { name: 'Edit title' }).click()
  // Clicking this button first closes the title field, which makes the sheet smaller. The button
  // must not move away from the pointer.
  await page.getByRole('button', { name: 'Close file actions' }).click()
  await expect(sheet).toBeHidden()

  await more.click()
  await sheet.getByRole('button', { name: 'Edit title' }).click()
  await sheet.getByRole('textbox', { name: 'Title' }).fill('Crews')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Close file actions' }).click()
  await expect(getTitles(page).filter({ hasText: 'Crews' })).toBeVisible()

  // The label of the button contains the title, so after the rename it has to be looked up as
  // "Crews". The reference in the message must use the new title too.
  await page.getByRole('button', { name: 'More actions for Crews' }).click()
  await page.getByRole('button', { name: 'Reference in chat' }).click()
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(
    /^\[Referencing file: "Crews" \(ID: \d+\)\]$/,
  )
})

test('in the grid view of My Files, the actions of a file open in a menu', async ({ page }) => {
  await openFiles(page)
  await page.getByRole('button', { name: 'Grid' }).click()
  const more = page.getByRole('button', { name: 'More actions for chimney.png' })
  await more.click()
  await page.getByRole('button', { name: 'Share to project' }).click()
  // The list of projects must be open before Escape is pressed. Otherwise the key could close the
  // file's menu, and "Edit title" would be gone.
  await page.getByRole('menuitem', { name: 'Harbor Street roof' }).waitFor()
  // Escape closes only the list of projects, and the menu of the file stays open.
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Edit title' }).click()
  await expect(page.getByRole('group', { name: 'File actions' })).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Title' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(more).toBeFocused()
})

test('My Files can search and page through ten thousand files', async ({ page }) => {
  await page.goto('/')
  await sendMessage(page, 'demo library')
  // The reply has to be visible before openFiles loads the page again, as it confirms that the
  // photos were added.
  await expect(
    page.getByRole('region', { name: 'Messages' }).getByText('I’ve added 10,000 photos'),
  ).toBeVisible()
  await openFiles(page)
  // The total is the 10,000 photos plus the files that were there before, so the pattern accepts
  // 10,000 to 10,099. The page still renders only 12 rows.
  await expect(page.getByText(/^10,0\d\d files/)).toBeVisible()
  await expect(getRows(page)).toHaveCount(12)
  await page.getByRole('button', { name: 'Last page' }).click()
  await expect(getTitles(page).last()).toHaveText('business-license.pdf')
  await page.getByRole('searchbox', { name: 'Search files' }).fill('roof-9999')
  await expect(getTitles(page)).toHaveText(['roof-9999.svg'])
})
