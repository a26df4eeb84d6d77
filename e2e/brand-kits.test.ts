import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { openDesign, openStudio, openStudioWithoutReload, getStudioRegion } from './studio.ts'
import { answerBrowserDialogs, clickButton } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

/** Uploads a logo. The response is held back until the test releases `sending`. */
async function uploadLogo(page: Page, service: ServiceControl, refusal?: object) {
  await service.stageResponse('POST /chat/upload', { hold: 'sending', ...refusal })
  const isSent = page.waitForRequest('**/chat/upload')
  const chooser = page.waitForEvent('filechooser')
  await clickButton(getStudioRegion(page), 'Upload logos')
  const buffer = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>')
  await (await chooser).setFiles({ name: 'bread.svg', mimeType: 'image/svg+xml', buffer })
  await isSent
}

test('a brand kit can be created, saved and applied to a design', async ({ page }) => {
  await openDesign(page, 'Spring roof check')
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  await panel.getByLabel('Brand / client name').fill('Copper & Co')
  await panel.getByText('Color palette · 3 colors').click()
  await panel.getByLabel('HEX 1').fill('#ABC123')
  await panel.getByLabel('HEX 1').blur()
  await expect(panel.getByText('RGB: 171, 193, 35')).toBeVisible()
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByText('Brand kit saved.')).toBeVisible()
  await expect(panel.getByRole('button', { name: 'Copper & Co', exact: true })).toBeVisible()
  await clickButton(panel, 'Apply to open design')
  await expect(panel.getByText('Applied brand colors and fonts')).toBeVisible()
  await expect(panel.getByRole('button', { name: 'Brand kit: Copper & Co' })).toBeVisible()
})

test('if saving a new brand kit fails, its input is kept, and saving it again creates only one brand kit', async ({
  page,
  service,
}) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  await panel.getByText('Upload a licensed font').last().click()
  await panel.getByLabel(/^My license allows/).check()
  await service.stageResponse('POST /api/creatives/uploaded-fonts', { body: { success: true } })
  const chooser = page.waitForEvent('filechooser')
  await clickButton(panel, 'Upload licensed font')
  const font = { name: 'Slate.ttf', mimeType: 'font/ttf', buffer: Buffer.from('font') }
  await (await chooser).setFiles(font)
  await expect(panel.getByText('Font uploaded.')).toBeVisible()
  await expect(page.getByText('New information is available.')).toHaveCount(0)
  // The buttons take two lines at this width. The notice must not cover them.
  await page.setViewportSize({ width: 1024, height: 900 })
  await panel.getByLabel('Brand / client name').fill('Slate')
  await service.stageResponse('POST /api/creatives/workspace', { lose: true })
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByRole('alert')).toBeVisible()
  await expect(panel.getByLabel('Brand / client name')).toHaveValue('Slate')
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByText('Brand kit saved.')).toBeVisible()
  await expect(panel.getByRole('button', { name: 'Remove Slate' })).toHaveCount(1)
  // After saving, the list must show the new name and the new logo.
  await panel.getByLabel('Brand / client name').fill('Slate & Sons')
  await panel.getByText('Logos & variations · 0').click()
  await clickButton(panel, 'Choose from Files')
  // The logo is set as primary before the metadata of its file has loaded.
  await service.stageResponse('GET /api/files/*/metadata', { hold: 'facts' })
  await clickButton(page, 'Attach: harbor-street.svg')
  await clickButton(panel, 'Set as primary logo')
  await service.release('facts')
  await expect(panel.getByRole('button', { name: 'Primary logo selected' })).toBeVisible()
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByRole('img', { name: 'Slate & Sons logo' })).toBeVisible()
  await panel.getByText('Color palette · 3 colors').click()
  await panel.getByRole('button', { name: 'Remove color 1' }).dblclick()
  await expect(panel.getByText('Color palette · 2 colors')).toBeVisible()
})

test('closing a brand kit during a save waits for the save, and asks for confirmation only if text was typed during the save', async ({
  page,
  service,
}) => {
  const asked = answerBrowserDialogs(page, 'no')
  await openStudio(page)
  const panel = getStudioRegion(page)
  const name = panel.getByLabel('Brand / client name')
  const saveAndClose = async (typedOn: string) => {
    await service.stageResponse('POST /api/creatives/workspace', { hold: 'saved' })
    await clickButton(panel, 'Save brand kit')
    await name.focus()
    await page.keyboard.press('End')
    await page.keyboard.type(typedOn)
    await clickButton(panel, 'Close Creatives')
    expect(asked).toEqual([])
    await service.release('saved')
  }
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  await name.fill('Slate')
  await saveAndClose('')
  await expect(panel).toBeHidden()

  await openStudioWithoutReload(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Slate')
  await name.fill('Copper')
  await saveAndClose(' & Co')
  await expect.poll(() => asked).toEqual(['Discard unsaved changes in Creatives?'])
  await expect(name).toHaveValue('Copper & Co')

  // Closing doesn't ask about a save that is waiting for a logo upload, either.
  await panel.getByText(/^Logos & variations/).click()
  await uploadLogo(page, service)
  await panel.getByRole('button', { name: 'Save brand kit' }).press('Enter')
  await clickButton(panel, 'Close Creatives')
  await service.release('sending')
  await expect(panel).toBeHidden()
  expect(asked).toHaveLength(1)
  await openStudioWithoutReload(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Copper & Co')
  await expect(panel.getByText('Logos & variations · 1')).toBeVisible()

  // If the logo can't be uploaded, the panel stays open and shows the reason.
  await panel.getByText(/^Logos & variations/).click()
  await uploadLogo(page, service, { status: 422, body: { error: 'The logo is too large.' } })
  await name.fill('Copper')
  await panel.getByRole('button', { name: 'Save brand kit' }).press('Enter')
  await clickButton(panel, 'Close Creatives')
  await service.release('sending')
  await expect(panel.getByText('Brand kit saved.')).toBeVisible()
  await expect(panel.getByText(/The logo is too large/)).toBeVisible()
})

test('leaving the studio without waiting for a logo upload still saves the brand kit', async ({
  page,
  service,
}) => {
  const asked = answerBrowserDialogs(page, 'no')
  await page.clock.install()
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  await panel.getByLabel('Brand / client name').fill('Slate')
  await panel.getByText(/^Logos & variations/).click()
  await uploadLogo(page, service)
  await panel.getByRole('button', { name: 'Save brand kit' }).press('Enter')
  await panel.getByRole('tab', { name: 'Home' }).click()
  const goNow = panel.getByRole('button', { name: 'Leave anyway' })
  const closeStudio = async () => {
    await clickButton(panel, 'Close Creatives')
    await page.clock.runFor(8000)
    await expect(goNow).toBeVisible()
  }
  await closeStudio()
  await clickButton(panel, 'Explore templates')
  await expect(goNow).toBeHidden()
  await closeStudio()
  await goNow.click()
  await expect(panel).toBeHidden()
  await service.release('sending')
  const loadBrandKits = () => service.request<{ items: object[] }>('GET /api/creatives/workspace')
  await expect
    .poll(async () => (await loadBrandKits()).items)
    .toContainEqual(expect.objectContaining({ kind: 'brand', name: 'Slate' }))
  expect(asked).toEqual([])
})

test('uploaded guidelines become a draft of a brand kit, and a saved brand kit can be exported', async ({
  page,
}) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  const questions = answerBrowserDialogs(page, 'yes')
  const chooser = page.waitForEvent('filechooser')
  await clickButton(panel, 'Upload guidelines & create draft')
  const text = 'Our green is #2f5d50, our paper #f7f4ee.'
  await (
    await chooser
  ).setFiles({
    name: 'Fern-style-guide.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from(text),
  })
  await expect(panel.getByLabel('Brand / client name')).toHaveValue('Fern style guide')
  expect(questions).toEqual(['Discard unsaved brand changes?'])
  await expect(panel.getByText('Color palette · 2 colors')).toBeVisible()
  await expect(panel.getByText('Templates & business collateral · 1')).toBeVisible()
  await clickButton(panel, 'Save brand kit')
  await expect(panel.getByText('Brand kit saved.')).toBeVisible()
  const download = page.waitForEvent('download')
  await clickButton(panel, 'Export brand kit')
  expect((await download).suggestedFilename()).toBe('Fern style guide-brand-kit.zip')
  await expect(panel.getByText(/^Brand kit exported: /)).toBeVisible()
})

test('if imported brand guidelines arrive after the user has started another brand kit, they don’t replace it without asking', async ({
  page,
  service,
}) => {
  await openStudio(page)
  const panel = getStudioRegion(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  const questions = answerBrowserDialogs(page, ['yes', 'yes', 'no'])
  await service.stageResponse('POST /api/creatives/brand-import', { hold: 'reading' })
  const isAsked = page.waitForRequest('**/api/creatives/brand-import')
  const chooser = page.waitForEvent('filechooser')
  await clickButton(panel, 'Upload guidelines & create draft')
  const guide = { name: 'Fern.txt', mimeType: 'text/plain', buffer: Buffer.from('#2f5d50') }
  await (await chooser).setFiles(guide)
  await isAsked
  await clickButton(panel, 'Close Creatives')
  await expect(panel).toBeHidden()
  await openStudioWithoutReload(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await clickButton(panel, 'Create a brand kit')
  await panel.getByLabel('Brand / client name').fill('Slate')
  await service.release('reading')
  await expect.poll(() => questions).toHaveLength(3)
  answerBrowserDialogs(page, 'yes')
  await page.reload()
  await openStudioWithoutReload(page)
  await panel.getByRole('tab', { name: 'Brand Kits' }).click()
  await expect(panel.getByLabel('Brand / client name')).toHaveValue('Slate')
})

test('a logo that was uploaded for one brand kit is never added to another', async ({
  page,
  service,
}) => {
  // Let requests for the whole workspace fail, because the studio must load brand kits page by page
  // instead.
  await page.route(/creatives\/workspace$/, (route) => route.fulfill({ status: 500 }))
  await openStudio(page)
  const panel = getStudioRegion(page)
  const name = panel.getByLabel('Brand / client name')
  const logos = panel.getByText(/^Logos & variations/)
  const openBrandKit = async (kit: string) => {
    await panel.getByRole('tab', { name: 'Brand Kits' }).click()
    await clickButton(panel, kit)
    await expect(name).toHaveValue(kit)
    await logos.click()
  }
  await openBrandKit('Milton Bakery')
  await uploadLogo(page, service)
  await clickButton(panel, 'Close Creatives')
  // Wait until the studio has closed. Reopening it earlier would only cancel the closing.
  await expect(panel).toBeHidden()
  await openStudioWithoutReload(page)
  await openBrandKit('Brightwater brand')
  const isStored = page.waitForResponse('**/chat/upload')
  await service.release('sending')
  await isStored
  await name.fill('Brightwater, seen after the upload')
  await expect(logos).toHaveText(/ · 1$/)
})

test('a failed import of brand guidelines is reported even after the studio was closed', async ({
  page,
  service,
}) => {
  const questions = answerBrowserDialogs(page, 'yes')
  const guide = { name: 'Fern.txt', mimeType: 'text/plain', buffer: Buffer.from('#2f5d50') }
  const panel = getStudioRegion(page)
  const expectImportErrorAfterClosing = async (start: () => Promise<unknown>, reason: string) => {
    await openStudio(page)
    await panel.getByRole('tab', { name: 'Brand Kits' }).click()
    await clickButton(panel, 'Create a brand kit')
    const answer = { status: 500, body: { message: reason } }
    await service.stageResponse('POST /api/creatives/brand-import', { hold: 'reading', ...answer })
    const isAsked = page.waitForRequest('**/api/creatives/brand-import')
    await start()
    await isAsked
    await clickButton(panel, 'Close Creatives')
    await expect(panel).toBeHidden()
    await service.release('reading')
    await expect.poll(() => questions.at(-1)).toContain(reason)
  }
  await expectImportErrorAfterClosing(async () => {
    const chooser = page.waitForEvent('filechooser')
    await clickButton(panel, 'Upload guidelines & create draft')
    await (await chooser).setFiles(guide)
  }, 'It has no colors.')
  await expectImportErrorAfterClosing(async () => {
    await clickButton(panel, 'Use guidelines from Files')
    const picker = page.getByRole('dialog', { name: 'Choose brand guidelines' })
    await clickButton(picker, 'Attach: Fern.txt')
  }, 'It has no fonts.')
})
