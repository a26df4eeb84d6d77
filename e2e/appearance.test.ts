import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import { answerBrowserDialogs } from './user.ts'

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)
const openAppearanceTab = (page: Page) => page.goto('/?openAccountSettings=1&tab=appearance')
const getBody = (page: Page) => page.locator('body')
const getThemeColorTag = (page: Page) => page.locator('meta[name="theme-color"]')
const clickExactButton = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).click()

const CLASSIC = 'rgb(46, 39, 81)'
const LIGHT = 'rgb(255, 255, 255)'

async function chooseFile(page: Page, button: string, name = 'logo.png') {
  const chooser = page.waitForEvent('filechooser')
  await clickExactButton(page, button)
  await (await chooser).setFiles({ name, mimeType: 'image/png', buffer: PIXEL })
}

test('a new theme is previewed only on the Appearance tab, and applies everywhere once it is saved', async ({
  page,
}) => {
  await openAppearanceTab(page)
  await clickExactButton(page, 'Light Mode')
  await expect(getBody(page)).toHaveCSS('background-color', LIGHT)
  await expect(getThemeColorTag(page)).toHaveAttribute('content', '#ffffff')
  await clickExactButton(page, 'Pill')
  await expect(page.getByRole('button', { name: 'Save Changes' })).toHaveCSS(
    'border-radius',
    '9999px',
  )

  await page.getByRole('tab', { name: 'AI Persona' }).click()
  await expect(page.getByRole('heading', { name: 'AI Persona' })).toBeInViewport()
  await expect(getBody(page)).toHaveCSS('background-color', CLASSIC)
  await expect(getThemeColorTag(page)).toHaveAttribute('content', '#2e2751')
  await page.getByRole('tab', { name: 'Appearance' }).click()
  await expect(getBody(page)).toHaveCSS('background-color', LIGHT)
  await clickExactButton(page, 'Cancel')
  await expect(getBody(page)).toHaveCSS('background-color', CLASSIC)

  await openAppearanceTab(page)
  await clickExactButton(page, 'Light Mode')
  await page.getByLabel(/^Header Text/).fill('Roofs & more')
  await clickExactButton(page, 'Save Changes')
  await expect(page.getByText('✓ Saved')).toBeVisible()
  await expect(page.locator('#qv-app-header')).toContainText('Roofs & more')
  await clickExactButton(page, 'Close')
  await expect(page.getByText('✓ Saved')).toBeHidden()
  await expect(getBody(page)).toHaveCSS('background-color', LIGHT)
  await page.reload()
  await expect(getBody(page)).toHaveCSS('background-color', LIGHT)
})

test('changing a theme color doesn’t re-render the other colors or the theme cards, and a warning appears if the color makes text hard to read', async ({
  page,
  service,
}) => {
  await startRecordingComponentRenders(page)
  await openAppearanceTab(page)
  const accent = page.getByLabel('Accent', { exact: true })
  await accent.fill('#00aa88')
  const renders = await getReactRendersDuring(page, () => accent.fill('#00aa99'))
  expect(renders.filter((place) => place === 'qv-color-row')).toHaveLength(0)
  expect(renders.filter((place) => place === 'qv-color-rows')).toHaveLength(1)
  expect(renders).not.toContain('qv-theme-card')
  await expect(page.getByText('User Theme · based on Quorvin Classic')).toBeVisible()

  const warning = page.getByText(/^Readability warning/)
  await expect(warning).toBeHidden()
  await page.getByLabel('Page background', { exact: true }).fill('#eeeeee')
  await expect(warning).toBeVisible()
  // The response is a sign-in page because the session has expired. It must not be used as a theme.
  await service.stageResponse('GET /api/account-settings/theme-css', {
    body: '<!doctype html>\n<title>',
  })
  await clickExactButton(page, 'Save Changes')
  await expect(page.getByText('✓ Saved')).toBeVisible()
  await expect(page.getByRole('alert')).toContainText('the live preview could not refresh')
  await clickExactButton(page, 'Reset colors to Quorvin Classic')
  await expect(getBody(page)).toHaveCSS('background-color', CLASSIC)
})

test('uploaded logos and background photos are saved immediately', async ({ page, service }) => {
  await openAppearanceTab(page)
  await chooseFile(page, 'Upload image')
  await expect(page.getByText('Logo uploaded!')).toBeVisible()
  await expect(
    page.locator('#qv-app-header').getByRole('img', { name: /Brightwater/ }),
  ).toBeVisible()

  await clickExactButton(page, 'Choose from Files')
  const picker = page.getByRole('dialog', { name: 'Choose a logo from Files' })
  await service.stageResponse('POST /api/account-settings/upload-logo', {
    status: 422,
    body: { message: 'Too wide.' },
  })
  await picker
    .getByRole('button', { name: /^Use image/ })
    .first()
    .click()
  await expect(picker.getByRole('alert')).toHaveText('Too wide.')
  await picker.getByRole('button', { name: 'Close file picker' }).click()

  // If an upload fails after the user has switched tabs, a dialog shows the error.
  const messages = answerBrowserDialogs(page, 'no')
  await service.stageResponse('POST /api/account-settings/upload-logo', {
    hold: 'logo',
    status: 422,
    body: { message: 'Too wide.' },
  })
  await chooseFile(page, 'Upload image')
  await page.getByRole('tab', { name: 'AI Persona' }).click()
  await service.release('logo')
  await expect.poll(() => messages).toEqual(['The logo wasn’t changed. Too wide.'])
  await page.getByRole('tab', { name: 'Appearance' }).click()

  await clickExactButton(page, 'Your own photo')
  await chooseFile(page, 'Choose photo', 'office.png')
  await expect(page.getByText('Background uploaded and applied.')).toBeVisible()
  const sent = (await service.getRequests('POST /api/account-settings/upload-background')).at(
    -1,
  )?.body
  expect(sent).toContainEqual(['background_opacity', '30'])
  const frame = page.locator('.qv-frame')
  await expect(frame).toHaveCSS('background-image', /theme-backgrounds/)
  // The photo is already saved, so closing the settings neither asks about it nor removes it.
  await clickExactButton(page, 'Close')
  await expect(page.getByRole('heading', { name: 'System Settings' })).toBeHidden()
  await expect(frame).toHaveCSS('background-image', /theme-backgrounds/)
})

test('theme templates can be saved, loaded, renamed and deleted', async ({ page, service }) => {
  answerBrowserDialogs(page, 'yes', 'Rainy days')
  await openAppearanceTab(page)
  const name = page.getByRole('textbox', { name: 'Theme template name' })
  await name.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('Enter a name for this theme template.')
  await name.fill('Autumn')
  await name.press('Enter')
  await expect(page.getByText('Saved “Autumn”.')).toBeVisible()
  expect(await service.getRequests('PUT /api/account-settings')).toHaveLength(0)

  const getTemplate = (title: string) => page.getByRole('listitem').filter({ hasText: title })
  await getTemplate('Storm season').getByRole('button', { name: 'Load' }).click()
  await expect(getBody(page)).toHaveCSS('background-color', 'rgb(30, 30, 40)')
  await getTemplate('Autumn').getByRole('button', { name: 'Rename' }).click()
  await expect(page.getByText('Renamed template to “Rainy days”.')).toBeVisible()
  await getTemplate('Rainy days').getByRole('button', { name: 'Delete' }).click()
  await expect(page.getByText('Deleted “Rainy days”.')).toBeVisible()
  await expect(getTemplate('Rainy days')).toHaveCount(0)
})
