import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { canvas, openDesign, studio } from './studio.ts'
import { answerDialogs, press } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

async function select(page: Page, layer: string) {
  await studio(page).getByRole('tab', { name: 'Layers' }).click()
  await press(studio(page), new RegExp(`^(Protected )?${layer}`))
  await studio(page).getByRole('tab', { name: 'Object' }).click()
}

const field = (page: Page, name: string) => studio(page).getByRole('textbox', { name })
const list = (page: Page, name: string) => studio(page).getByRole('combobox', { name, exact: true })

test('colored letters keep their color while text is inserted, and a font can be selected again after an error', async ({
  page,
  service,
}) => {
  // The studio's home tab requests the font, too.
  await service.stage('GET /api/creatives/fonts/*', { status: 503, body: '', times: 99 })
  await openDesign(page, 'Spring roof check')
  await select(page, 'Headline')
  const text = studio(page).getByRole('textbox', { name: 'Object text' })
  for (const key of ['End', 'Control+ArrowLeft', 'ArrowLeft', 'Control+Shift+ArrowLeft'])
    await text.press(key)
  await press(studio(page), 'Apply to selection')
  await text.press('Control+Home')
  await text.pressSequentially('Our ')
  const coloured = canvas(page).locator('tspan[fill="#ff7d24"]')
  await expect(coloured).toHaveText('roof')
  // Typing and coloring are separate steps for “Undo”.
  await press(studio(page), 'Undo')
  await expect(text).toHaveValue('Spring roof check')
  await expect(coloured).toHaveText('roof')
  await press(studio(page), 'Undo')
  await expect(coloured).toHaveCount(0)

  await studio(page).getByRole('searchbox', { name: 'Search fonts' }).fill('lat')
  await press(studio(page), /^Lato/)
  await expect(studio(page).getByText('Font could not be loaded. Please try again.')).toBeVisible()
  await expect(list(page, 'Font')).toHaveValue('Lato')
  await service.clear()
  await list(page, 'Font').selectOption('Georgia')
  await list(page, 'Font').selectOption('Lato')
  await expect(studio(page).getByText('Font could not be loaded. Please try again.')).toBeHidden()
  await expect(list(page, 'Font weight')).toHaveText(/Bold · 700$/)
})

test('a new text can be typed immediately and edited by double click, and “Undo” works anywhere in the studio', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await press(studio(page), 'Add text')
  const words = studio(page).getByLabel('Object text')
  await expect(words).toBeFocused()
  await page.keyboard.type('Ask for a date')
  await expect(canvas(page)).toContainText('Ask for a date')
  await canvas(page).getByText('Free until').dblclick()
  await expect(words).toBeFocused()
  await page.keyboard.type('Only this week')
  await expect(canvas(page)).not.toContainText('Free until')
  await studio(page).getByRole('tab', { name: 'Arrange' }).click()
  await press(studio(page), 'Duplicate object')
  await expect(canvas(page).getByText('Only this week')).toHaveCount(2)
  await page.keyboard.press('Control+z')
  await expect(canvas(page).getByText('Only this week')).toHaveCount(1)
  await expect(studio(page).locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Control+y')
  await expect(canvas(page).getByText('Only this week')).toHaveCount(2)
})

test('a shape can have a border and an effect, which can be applied to all compatible objects', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await select(page, 'Offer field')
  await studio(page).getByRole('checkbox', { name: 'Enable border' }).check()
  const size = field(page, 'Border width')
  await size.fill('55')
  await size.press('Enter')
  await expect(size).toHaveValue('40')
  await size.fill('')
  await size.blur()
  await expect(size).toHaveValue('0.1')

  await studio(page).getByRole('checkbox', { name: 'Protect object from edits' }).check()
  await expect(size).toBeDisabled()
  await select(page, 'Band')
  await list(page, 'Appearance').selectOption('glow')
  answerDialogs(page, 'yes')
  await press(studio(page), 'Apply to compatible page items')
  await select(page, 'Offer field')
  await expect(list(page, 'Appearance')).toHaveValue('')
  await select(page, 'Headline')
  await expect(list(page, 'Appearance')).toHaveValue('glow')
})

test('a component is saved only once after a lost response, and is inserted as a group', async ({
  page,
  service,
}) => {
  await openDesign(page, 'Spring roof check')
  await select(page, 'Offer field')
  await studio(page).getByText('Reusable components').click()
  await studio(page).getByRole('textbox', { name: 'Component name' }).fill('Offer')
  await service.stage('POST /api/creatives/workspace', { lose: true })
  await press(studio(page), 'Save component')
  await expect(studio(page).getByRole('alert')).toBeVisible()
  await press(studio(page), 'Save component')
  await expect(studio(page).getByText('Saved reusable component.')).toBeVisible()
  const saved = list(page, 'Saved component')
  await expect(saved.getByRole('option', { name: /^Offer/ })).toHaveCount(1)
  await saved.selectOption({ label: 'Contact line · revision 1' })
  await press(studio(page), 'Insert copy')
  await expect(canvas(page)).toContainText('(555) 010-0100')
  await expect(studio(page).getByText('2 selected')).toBeVisible()
})

test('a design can be animated, but its scene can’t be shorter than the timing of its items', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await studio(page).getByRole('tab', { name: 'Animation' }).click()
  await press(studio(page), 'Enable animation')
  await press(studio(page), 'Energetic')
  await studio(page).getByText('Fine-tune an item').click()
  await list(page, 'Selected item').selectOption({ label: 'Headline' })
  await list(page, 'Animation').selectOption('custom')
  const handle = studio(page).getByRole('slider', { name: 'Item start handle' })
  await handle.press('End')
  await expect(handle).toHaveValue('3.95')
  await studio(page).getByText('Timing & transitions').click()
  const length = field(page, 'Scene length')
  await length.fill('2')
  await length.press('Enter')
  await expect(studio(page).getByText('Adjust item timing before shortening')).toBeVisible()
  await expect(length).toHaveValue('4')

  const playhead = studio(page).getByRole('slider', { name: 'Animation playhead' })
  await playhead.press('End')
  await press(studio(page), 'Play')
  await press(studio(page), 'Pause')
  expect(Number(await playhead.inputValue())).toBeLessThan(4)
})
