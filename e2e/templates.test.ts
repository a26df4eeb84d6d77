import { expect, test } from './app.ts'
import { getDesignCanvas, openStudio, getStudioRegion } from './studio.ts'
import { clickButton } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

test('a design that is created from a template uses the selected brand kit', async ({ page }) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await panel.getByText('Brand for the next layout').click()
  await panel.getByLabel('Choose brand kit').selectOption('Milton Bakery')
  await clickButton(panel, 'Use for next layout')
  await expect(panel.getByText('Current design: Milton Bakery')).toBeVisible()
  // The brand kit must stay selected when it is renamed.
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Milton Bakery')
  await panel.getByLabel('Brand / client name').fill('Milton & Daughters')
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByText('Brand kit saved.')).toBeVisible()
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await expect(panel.getByText('Current design: Milton & Daughters')).toBeVisible()
  await panel.getByLabel('Category').selectOption('Menu · US Letter')
  await panel.getByLabel('Artwork theme').selectOption('Halloween')
  await clickButton(panel, 'Use layout Studio')
  await expect(getDesignCanvas(page)).toBeVisible()
  await expect(panel.getByLabel('Design title')).toHaveValue('Halloween · Menu · US Letter')
  await expect(panel.getByRole('button', { name: 'Brand kit: Milton & Daughters' })).toBeVisible()
})

test('small text in a design template fits into its box', async ({ page }) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await panel.getByLabel('Category').selectOption('Invitation · 5 × 7 in')
  await panel.getByRole('button', { name: 'Use layout Evening reception' }).scrollIntoViewIfNeeded()
  const art = panel.getByRole('img', { name: 'Evening reception preview' })
  const line = art.locator('tspan', { hasText: '[What you’re celebrating' })
  const length = await line.evaluate((drawn: SVGTSpanElement) => drawn.getComputedTextLength())
  expect(length).toBeLessThanOrEqual(0.8 * 480)
})

test('photos from My Files can be used as the scenes of an animated ad', async ({ page }) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await clickButton(panel, 'Animated ads')
  await clickButton(panel, 'Choose from Files')
  const picker = page.getByRole('dialog', { name: 'Add a photo to your ad' })
  await clickButton(picker, 'Use image: chimney.png')
  await expect(panel.getByText('1/6 · order becomes scene order')).toBeVisible()
  await clickButton(panel, 'Assemble draft: Grand opening')
  await expect(panel.getByLabel('Design title')).toHaveValue('Grand opening · square')
  await expect(panel.getByRole('tab', { name: 'Animation' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
})

test('a design template that was removed can be uploaded again from the same file', async ({
  page,
  service,
}) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  page.on('dialog', (dialog) => void dialog.accept())
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await panel.getByRole('tab', { name: 'My Templates' }).click()
  await panel.getByText('Add a reusable template').click()
  const design = { schema: 'qv_creative_v1', title: 'Door hanger', width: 400, height: 900 }
  const file = {
    name: 'door.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify({ ...design, background: '#ffffff', elements: [] })),
  }
  const uploadTemplate = async () => {
    const chooser = page.waitForEvent('filechooser')
    await clickButton(panel, 'Upload editable QV template')
    await (await chooser).setFiles(file)
    await expect(panel.getByRole('button', { name: 'Remove Door hanger' })).toHaveCount(1)
  }
  await uploadTemplate()
  // The template is removed, although the response gets lost.
  await service.stageResponse('POST /api/creatives/workspace', { delayMs: 500, lose: true })
  await clickButton(panel, 'Remove Door hanger')
  await expect(panel.getByRole('button', { name: 'Remove Door hanger' })).toHaveCount(0)
  await uploadTemplate()
})

test('a company’s design template can be copied into a new design', async ({ page, service }) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Templates' }).click()
  await panel.getByRole('tab', { name: 'Company Templates' }).click()
  await panel.getByLabel('Company / client').selectOption({ index: 1 })
  await service.stageResponse('POST /api/creatives/company-templates/*', { hold: 'copying' })
  await panel.getByRole('button', { name: 'Use in Creatives' }).first().click()
  await expect(panel.getByText('Opening…')).toBeVisible()
  await service.release('copying')
  await expect(getDesignCanvas(page)).toBeVisible()
})
