/*
 * Works the controls beside the canvas of the design editor and compares them with what the
 * canvas, fields and messages then show. Each test opens the same design. Many fields act on the
 * selected object, so a helper selects a layer and opens its tab before they are used; elsewhere,
 * adding or double-clicking an object selects it. Checks wait for the expected state, which lets a
 * test type or click on as soon as one has passed. Failed and lost responses are staged before the
 * action that triggers the request.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { getDesignCanvas, openDesign, getStudioRegion } from './studio.ts'
import { answerBrowserDialogs, clickButton } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

async function selectLayer(page: Page, layer: string) {
  await getStudioRegion(page).getByRole('tab', { name: 'Layers' }).click()
  // The name of a protected layer's button starts with “Protected”, so a test can find the layer
  // before and after protecting it. The anchor keeps out layers that have the word later in their
  // name.
  await clickButton(getStudioRegion(page), new RegExp(`^(Protected )?${layer}`))
  await getStudioRegion(page).getByRole('tab', { name: 'Object' }).click()
}

const getField = (page: Page, name: string) => getStudioRegion(page).getByRole('textbox', { name })
/**
 * Role names match parts of a name by default, so without `exact`, “Font” would also find “Font
 * weight”.
 */
const getDropdown = (page: Page, name: string) =>
  getStudioRegion(page).getByRole('combobox', { name, exact: true })

test('colored letters in a design keep their color when text is inserted, and a font that failed to load can be selected again', async ({
  page,
  service,
}) => {
  // The studio's home tab requests the font, too.
  await service.stageResponse('GET /api/creatives/fonts/*', { status: 503, body: '', times: 99 })
  await openDesign(page, 'Spring roof check')
  await selectLayer(page, 'Headline')
  const text = getStudioRegion(page).getByRole('textbox', { name: 'Object text' })
  // In “Spring roof check”, the caret goes from 17 to 12, before “check”, then to 11, after
  // “roof”. The last key extends the selection back to 7, so exactly “roof” is selected.
  for (const key of ['End', 'Control+ArrowLeft', 'ArrowLeft', 'Control+Shift+ArrowLeft'])
    await text.press(key)
  await clickButton(getStudioRegion(page), 'Apply to selection')
  // The four characters put in front move “roof” from 7–11 to 11–15, and the color has to move
  // with it.
  await text.press('Control+Home')
  await text.pressSequentially('Our ')
  const colored = getDesignCanvas(page).locator('tspan[fill="#ff7d24"]')
  await expect(colored).toHaveText('roof')
  // Typing and coloring are separate steps for “Undo”.
  await clickButton(getStudioRegion(page), 'Undo')
  await expect(text).toHaveValue('Spring roof check')
  await expect(colored).toHaveText('roof')
  await clickButton(getStudioRegion(page), 'Undo')
  await expect(colored).toHaveCount(0)

  await getStudioRegion(page).getByRole('searchbox', { name: 'Search fonts' }).fill('lat')
  await clickButton(getStudioRegion(page), /^Lato/)
  await expect(
    getStudioRegion(page).getByText('Font could not be loaded. Please try again.'),
  ).toBeVisible()
  await expect(getDropdown(page, 'Font')).toHaveValue('Lato')
  await service.clearStagedResponses()
  await getDropdown(page, 'Font').selectOption('Georgia')
  await getDropdown(page, 'Font').selectOption('Lato')
  await expect(
    getStudioRegion(page).getByText('Font could not be loaded. Please try again.'),
  ).toBeHidden()
  // The text of a dropdown is that of all its options in a row, so the pattern wants Bold · 700 to
  // be the last weight offered.
  await expect(getDropdown(page, 'Font weight')).toHaveText(/Bold · 700$/)
})

test('new text in a design can be typed immediately, and existing text can be edited after a double click', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await clickButton(getStudioRegion(page), 'Add text')
  const words = getStudioRegion(page).getByLabel('Object text')
  // `page.keyboard` types into whatever has the focus, so the focus must have arrived before the
  // first key.
  await expect(words).toBeFocused()
  await page.keyboard.type('Ask for a date')
  await expect(getDesignCanvas(page)).toContainText('Ask for a date')
  await getDesignCanvas(page).getByText('Free until').dblclick()
  await expect(words).toBeFocused()
  // Nothing is cleared first: the old words disappear only if the double click has left them
  // selected.
  await page.keyboard.type('Only this week')
  await expect(getDesignCanvas(page)).not.toContainText('Free until')
  await getStudioRegion(page).getByRole('tab', { name: 'Arrange' }).click()
  await clickButton(getStudioRegion(page), 'Duplicate object')
  await expect(getDesignCanvas(page).getByText('Only this week')).toHaveCount(2)
  await page.keyboard.press('Control+z')
  await expect(getDesignCanvas(page).getByText('Only this week')).toHaveCount(1)
  // The next shortcut goes to the focused element, so undoing must not drop the focus from the
  // studio.
  await expect(getStudioRegion(page).locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Control+y')
  await expect(getDesignCanvas(page).getByText('Only this week')).toHaveCount(2)
})

test('a shape in a design can have a border, and the effect of one object can be applied to others', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await selectLayer(page, 'Offer field')
  await getStudioRegion(page).getByRole('checkbox', { name: 'Enable border' }).check()
  const size = getField(page, 'Border width')
  await size.fill('55')
  await size.press('Enter')
  await expect(size).toHaveValue('40')
  await size.fill('')
  await size.blur()
  await expect(size).toHaveValue('0.1')

  await getStudioRegion(page).getByRole('checkbox', { name: 'Protect object from edits' }).check()
  await expect(size).toBeDisabled()
  await selectLayer(page, 'Band')
  await getDropdown(page, 'Appearance').selectOption('glow')
  // Must come before the click, which opens the dialog; Playwright dismisses dialogs that nobody
  // listens to.
  answerBrowserDialogs(page, 'yes')
  await clickButton(getStudioRegion(page), 'Apply to compatible page items')
  await selectLayer(page, 'Offer field')
  await expect(getDropdown(page, 'Appearance')).toHaveValue('')
  await selectLayer(page, 'Headline')
  await expect(getDropdown(page, 'Appearance')).toHaveValue('glow')
})

test('saving a design component again after a lost response creates no duplicate, and components are inserted as a group', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  await selectLayer(page, 'Offer field')
  await getStudioRegion(page).getByText('Reusable components').click()
  await getStudioRegion(page).getByRole('textbox', { name: 'Component name' }).fill('Offer')
  // The editor can't tell whether the lost request was carried out. The second click therefore has
  // to lead to the same component, and just one option may start with “Offer”.
  await service.stageResponse('POST /api/creatives/workspace', { lose: true })
  await clickButton(getStudioRegion(page), 'Save component')
  await expect(getStudioRegion(page).getByRole('alert')).toBeVisible()
  await clickButton(getStudioRegion(page), 'Save component')
  await expect(getStudioRegion(page).getByText('Saved reusable component.')).toBeVisible()
  const saved = getDropdown(page, 'Saved component')
  await expect(saved.getByRole('option', { name: /^Offer/ })).toHaveCount(1)
  await saved.selectOption({ label: 'Contact line · revision 1' })
  await clickButton(getStudioRegion(page), 'Insert copy')
  await expect(getDesignCanvas(page)).toContainText('(555) 010-0100')
  await expect(getStudioRegion(page).getByText('2 selected')).toBeVisible()
})

test('a design can be animated, and its scene can’t be made shorter than the animations in it', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await getStudioRegion(page).getByRole('tab', { name: 'Animation' }).click()
  await clickButton(getStudioRegion(page), 'Enable animation')
  await clickButton(getStudioRegion(page), 'Energetic')
  await getStudioRegion(page).getByText('Fine-tune an item').click()
  await getDropdown(page, 'Selected item').selectOption({ label: 'Headline' })
  await getDropdown(page, 'Animation').selectOption('custom')
  const handle = getStudioRegion(page).getByRole('slider', { name: 'Item start handle' })
  // The scene has a length of 4, and End moves the start to 3.95. A length of 2 would cut this
  // item off, so the entry is refused and the field returns to 4.
  await handle.press('End')
  await expect(handle).toHaveValue('3.95')
  await getStudioRegion(page).getByText('Timing & transitions').click()
  const length = getField(page, 'Scene length')
  await length.fill('2')
  await length.press('Enter')
  await expect(
    getStudioRegion(page).getByText('Adjust item timing before shortening'),
  ).toBeVisible()
  await expect(length).toHaveValue('4')

  const playhead = getStudioRegion(page).getByRole('slider', { name: 'Animation playhead' })
  // Playing from the end has to start over. If it didn't, the playhead would still be at 4 after
  // the pause.
  await playhead.press('End')
  await clickButton(getStudioRegion(page), 'Play')
  await clickButton(getStudioRegion(page), 'Pause')
  expect(Number(await playhead.inputValue())).toBeLessThan(4)
})
