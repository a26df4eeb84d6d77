/*
 * Checks saving, versions, restoring, printing and downloading in the design editor, above all
 * when responses are late or report an error. A test stages a response before the action that
 * requests it; a held one stays back until the test releases it by name. In between, the test goes
 * on editing, opens another tool, reloads or closes the page, and afterwards it checks messages,
 * version numbers or how many designs were created. Changes by a colleague are requests sent
 * straight to the service, based on the revision read just before. Browser dialogs are answered by
 * a helper whose returned list shows what was asked.
 */
import type { Page } from '@playwright/test'
import type { CreativeDesign } from '../src/creatives/document/records.ts'
import { expect, test, type ServiceControl } from './app.ts'
import {
  getDesignCanvas,
  openDesign,
  openStudio,
  getDesignApiPath,
  openStudioWithoutReload,
  getStudioRegion,
} from './studio.ts'
import { answerBrowserDialogs, openToolFromMenu, clickButton } from './user.ts'

test('a page can be added to a design and edited, and saving can be retried after an error', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  await clickButton(getStudioRegion(page), 'Add page')
  await clickButton(getStudioRegion(page), 'Add text')
  await expect(getDesignCanvas(page)).toContainText('Your text')
  await expect(getStudioRegion(page).getByRole('tab', { name: 'Object' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await clickButton(getStudioRegion(page), 'Undo')
  await expect(getDesignCanvas(page)).not.toContainText('Your text')
  // The search at the end of the test needs this text, so it is brought back.
  await clickButton(getStudioRegion(page), 'Redo')

  await service.stageResponse('POST /api/creatives/designs/*', {
    status: 500,
    body: { message: 'No.' },
  })
  const title = getStudioRegion(page).getByRole('textbox', { name: 'Design title' })
  await title.fill('Autumn roof check')
  await title.press('Control+s')
  await expect(getStudioRegion(page).getByRole('alert')).toContainText('No.')
  await expect(title).toBeFocused()
  await title.press('Control+s')
  await expect(getStudioRegion(page).getByRole('combobox', { name: 'Design version' })).toHaveText(
    /Version 5 · Current/,
  )
  await expect(
    getStudioRegion(page).getByRole('button', { name: 'Save', exact: true }),
  ).toBeDisabled()

  // A number is saved even if its field still has the focus. It is limited to the maximum width of
  // a page.
  await getStudioRegion(page).getByRole('tab', { name: 'Canvas' }).click()
  const width = getStudioRegion(page).getByRole('textbox', { name: 'width (px)' })
  await width.fill('9000')
  // The shortcut has to commit the entry first. Otherwise, the design would equal version 5 and
  // the field would still say 9000.
  await width.press('Control+s')
  await expect(getStudioRegion(page).getByRole('combobox', { name: 'Design version' })).toHaveText(
    /Version 6/,
  )
  await expect(width).toHaveValue('4096')
  await expect(width).toBeFocused()

  await title.press('Control+f')
  await page.keyboard.type('your TEXT')
  // Going back to the first page makes the click on the result switch pages, too. The search
  // itself ignores case: “your TEXT” finds “Your text”.
  await clickButton(getStudioRegion(page), 'Previous page')
  await clickButton(getStudioRegion(page), /Page 2 · Text/)
  await expect(getDesignCanvas(page)).toContainText('Your text')
  await expect(getDesignCanvas(page)).toBeFocused()
})

test('an earlier version of a design can be previewed and restored', async ({ page }) => {
  await openDesign(page, 'Spring roof check')
  await getStudioRegion(page).getByRole('tab', { name: 'Versions' }).click()
  const picture = getStudioRegion(page).getByRole('listitem').locator('img').first()
  // A broken image still counts as visible, but its natural width is 0.
  await expect(picture).not.toHaveJSProperty('naturalWidth', 0)
  await expect(picture, 'the whole page is in the viewport').toBeInViewport({ ratio: 0.99 })
  await clickButton(getStudioRegion(page), 'Version 2')
  const earlier = getStudioRegion(page).getByRole('region', { name: 'Saved version 2 preview' })
  await expect(earlier.getByRole('img')).toBeVisible()
  await expect(getStudioRegion(page).getByRole('textbox', { name: 'Design title' })).toBeDisabled()
  // The answers are used in order. “No” has to leave the preview open, or its button couldn't be
  // clicked a second time; “yes” restores the version.
  const questions = answerBrowserDialogs(page, ['no', 'yes'])
  await clickButton(earlier, 'Restore as current version')
  await clickButton(earlier, 'Restore as current version')
  await expect(getDesignCanvas(page)).not.toContainText('Free until')
  expect(questions).toHaveLength(2)
})

test('if a colleague has changed a design, “Review & print” first shows the change and prints only after another click', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  const path = await getDesignApiPath(service, 'Spring roof check')
  const { revision, document } = await service.request<CreativeDesign>(`GET ${path}`)
  // The colleague's save uses the revision just read and changes only the title. The editor opened
  // the design earlier, so its copy is outdated from here on.
  await service.request(`POST ${path}`, {
    document: { ...document, title: 'Autumn roof check' },
    expected_revision: revision,
    editor_version: 7,
  })
  await clickButton(getStudioRegion(page), 'Review & print')
  await expect(getStudioRegion(page).getByRole('alert')).toContainText(
    'Someone else has changed this',
  )
  await expect(getStudioRegion(page).getByRole('textbox', { name: 'Design title' })).toHaveValue(
    'Autumn roof check',
  )
  await clickButton(getStudioRegion(page), 'Review & print')
  await expect(page.getByRole('dialog', { name: /Autumn roof check/ })).toBeVisible()
})

test('a design that a colleague has archived can be restored in the editor and saved', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  const path = await getDesignApiPath(service, 'Spring roof check')
  const { revision } = await service.request<CreativeDesign>(`GET ${path}`)
  await getStudioRegion(page).getByLabel('Design title').fill('Autumn roof check')
  // The title is already edited but not saved when the design is archived, so the test also shows
  // that this edit survives the restoring.
  await service.request(`POST ${path}/archive`, { expected_revision: revision, archived: true })
  await clickButton(getStudioRegion(page), 'Save')
  await service.stageResponse(`POST ${path}/archive`, { hold: 'restored' })
  await clickButton(getStudioRegion(page), 'Restore to library')
  // Staged while the answer to the restoring is still held, so that it catches the requests for
  // the design that follow, not those made before.
  await service.stageResponse(`GET ${path}`, { hold: 'older', times: 2 })
  await service.release('restored')
  await expect(getStudioRegion(page).getByText(/was restored to your library/)).toBeVisible()
  await clickButton(getStudioRegion(page), 'Save')
  await expect(getStudioRegion(page).getByText('Saved as version 5.')).toBeVisible()
  // A response that was requested before the save must not revert the title.
  const older = page.waitForResponse(`**${path}`)
  await service.release('older')
  await (await older).finished()
  // The list must show the new title immediately.
  await clickButton(getStudioRegion(page), 'Designs')
  await expect(
    getStudioRegion(page).getByRole('button', { name: 'Autumn roof check' }),
  ).toBeVisible()
})

test('a design can be downloaded, and previewed as it will look in print', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  await getStudioRegion(page).getByRole('button', { name: 'Download', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: 'Download your design' })
  // The answer reports success but names no file, which the dialog has to treat as a failure. The
  // next attempt isn't staged and gives a link.
  await service.stageResponse('POST /api/creatives/designs/*', {
    body: { success: true, file_id: null },
  })
  await clickButton(dialog, 'Create download')
  await expect(dialog.getByRole('alert')).toContainText('No saved file was verified.')
  await dialog.getByRole('combobox', { name: 'File format' }).selectOption('svg')
  await clickButton(dialog, 'Create download')
  await expect(dialog.getByRole('link', { name: 'Download last verified export' })).toBeVisible()
  await dialog.getByRole('combobox', { name: 'File format' }).selectOption('docx')
  await clickButton(dialog, 'Review & print')
  const preview = page.getByRole('dialog', { name: /DOCX/ })
  await expect(preview.frameLocator('iframe').getByText('Spring roof check')).toBeVisible()
  await expect(preview.getByRole('button', { name: 'Print' })).toBeEnabled()
})

/** Saves a new design. The response is held back until the test releases `saved`. */
async function saveNewDesign(page: Page, service: ServiceControl, answer: object = {}) {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Designs' }).click()
  await clickButton(panel, 'Start a blank design')
  const title = panel.getByRole('textbox', { name: 'Design title' })
  await title.fill('Door hanger')
  // `answer` is merged with the hold, so a test can delay an error just as well as a success. The
  // function returns while the request is still open.
  await service.stageResponse('POST /api/creatives/designs', { hold: 'saved', ...answer })
  await clickButton(panel, 'Save')
  return { panel, title }
}

test('changes made while a new design is being created are saved afterwards, without creating another design', async ({
  page,
  service,
}) => {
  const { panel, title } = await saveNewDesign(page, service)
  await title.focus()
  await page.keyboard.press('End')
  await page.keyboard.type(', blue')
  await page.keyboard.press('Control+s')
  await page.keyboard.press('Control+s')
  await service.release('saved')
  await expect(panel.getByText('Saved as version 2.')).toBeVisible()
  await expect(panel.getByText('Unsaved changes')).toHaveCount(0)
  // One request creates the design as “Door hanger”, and one update adds “, blue”. The two presses
  // of Ctrl+S during the wait are merged into this single update.
  expect(await service.getRequests('POST /api/creatives/designs')).toHaveLength(1)
  expect(await service.getRequests('POST /api/creatives/designs/*')).toHaveLength(1)
  await clickButton(panel, 'Designs')
  await expect(panel.getByRole('button', { name: /^Door hanger, blue/ })).toHaveCount(1)
})

test('if saving a design fails after the user has opened another tool, a dialog shows the reason', async ({
  page,
  service,
}) => {
  const said = answerBrowserDialogs(page, 'no')
  await saveNewDesign(page, service, { status: 422, body: { message: 'The title is taken.' } })
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
  // The failure must arrive after the editor has gone, which is the case the dialog is for.
  await expect(getStudioRegion(page)).toBeHidden()
  await service.release('saved')
  await expect
    .poll(() => said)
    .toEqual(['“Door hanger” may not have been saved. The title is taken.'])
  // With `runBeforeUnload`, `close` doesn't wait for the page to close, and the answer “no” keeps
  // it open. The failed design still counts as unsaved, so the browser asks.
  await page.close({ runBeforeUnload: true })
  await expect.poll(() => said.at(-1)).toBe('The browser asks')
})

test('closing the browser tab asks about a design that is being saved, but not about drafts that the browser has stored', async ({
  page,
  service,
}) => {
  const said = answerBrowserDialogs(page, 'no')
  await openStudio(page)
  await getStudioRegion(page).getByRole('tab', { name: 'Images' }).click()
  await clickButton(page, '+ Create new')
  await getStudioRegion(page)
    .getByRole('textbox', { name: 'Description' })
    .fill('A house by the sea')
  await getStudioRegion(page).getByRole('tab', { name: 'Designs' }).click()
  await clickButton(getStudioRegion(page), 'Start a blank design')
  await service.stageResponse('POST /api/creatives/designs', { hold: 'saved' })
  await clickButton(getStudioRegion(page), 'Save')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
  await expect(getStudioRegion(page)).toBeHidden()
  await page.close({ runBeforeUnload: true })
  await expect.poll(() => said).toEqual(['The browser asks'])
  await service.release('saved')
  const hasStoredDraft = () =>
    page.evaluate(() => Object.keys(sessionStorage).join().includes('draft_v1'))
  // The draft is removed some time after the response. Closing before that could bring up the
  // question again.
  await expect.poll(hasStoredDraft).toBe(false)
  const isClosed = page.waitForEvent('close')
  await page.close({ runBeforeUnload: true })
  await isClosed
  // The list still holds only the first question, although the image description was never
  // submitted.
  expect(said).toHaveLength(1)
})

test('editing a design while it is being saved doesn’t show “New information is available.”', async ({
  page,
  service,
}) => {
  const { panel, title } = await saveNewDesign(page, service)
  // The pending response belongs to the old title “Door hanger”. It must neither overwrite this
  // newer one nor be taken for a change by someone else.
  await title.fill('Door hanger, blue')
  await service.release('saved')
  await expect(panel.getByText('Design saved.')).toBeVisible()
  await expect(title).toHaveValue('Door hanger, blue')
  await expect(panel.getByText('New information is available.')).toHaveCount(0)
})

test('a new design is created only once, even if it is reopened and saved again before the first response arrives', async ({
  page,
  service,
}) => {
  const { panel, title } = await saveNewDesign(page, service)
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
  await expect(panel).toBeHidden()
  await openStudioWithoutReload(page)
  await expect(title).toHaveValue('Door hanger')
  await title.fill('Door hanger, blue')
  // This save has to wait for the first one and then update its design, which makes it version 2.
  // Creating another design instead would leave two in the list.
  await clickButton(panel, 'Save')
  await service.release('saved')
  await expect(panel.getByText('Saved as version 2.')).toBeVisible()
  await expect(title).toHaveValue('Door hanger, blue')
  await clickButton(panel, 'Designs')
  // The pattern fits both titles, so a duplicate under the old or the new one would raise the
  // count.
  await expect(panel.getByRole('button', { name: /^Door hanger/ })).toHaveCount(1)
})

test('a new design is created only once, even if it is saved again after a reload', async ({
  page,
  service,
}) => {
  const { panel, title } = await saveNewDesign(page, service)
  await title.fill('Door hanger, blue')
  // Wait until the first save was sent. Otherwise the save after the reload would be held back
  // instead.
  await expect.poll(() => service.getRequests('POST /api/creatives/designs')).toHaveLength(1)
  // Reloading with a save under way can raise the browser's question, and “yes” lets the reload go
  // on.
  answerBrowserDialogs(page, 'yes')
  await page.reload()
  await openStudioWithoutReload(page)
  await expect(title).toHaveValue('Door hanger, blue')
  await clickButton(panel, 'Save')
  // The held response is never released, so the reloaded page hasn't learned the outcome of the
  // first save. Version 2 shows that the second one updated the design created by it.
  await expect(panel.getByText('Saved as version 2.')).toBeVisible()
  await clickButton(panel, 'Designs')
  await expect(panel.getByRole('button', { name: /^Door hanger/ })).toHaveCount(1)
})
