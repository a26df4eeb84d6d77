import type { Locator, Page } from '@playwright/test'
import { PHOTO } from '../service/company/photo.ts'
import { expect, test } from './kit.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import { clickButton } from './user.ts'

/** A transparent image of one pixel. */
const CLEAR = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR4nGNgAAIAAAUAAXpeqz8AAAAASUVORK5CYII=',
  'base64',
)

const getImageChooser = (page: Page) => page.getByRole('region', { name: 'post featured image' })

async function chooseImageFile(page: Page, name: string, buffer: Buffer, mimeType = 'image/png') {
  const choosing = page.waitForEvent('filechooser')
  await getImageChooser(page).getByRole('button', { name: 'Choose from this device' }).click()
  await (await choosing).setFiles({ name, mimeType, buffer })
}

const getFirstPixel = (image: Locator) =>
  image.evaluate((element: HTMLImageElement) => {
    const canvas = document.createElement('canvas')
    const pen = canvas.getContext('2d')
    pen?.drawImage(element, 0, 0)
    return [...(pen?.getImageData(0, 0, 1, 1).data ?? [])]
  })

test('an image that is uploaded for a post is converted to the selected format, or an error explains why it can’t be used', async ({
  page,
  kit,
}) => {
  await kit.open('images')
  const chooser = getImageChooser(page)
  const saved = page.getByLabel('To save')
  const mode = chooser.getByLabel('Featured image')
  const format = chooser.getByLabel('Format to send to WordPress')
  await expect(saved).toHaveText('no image')
  await mode.selectOption('Use an existing image as-is')
  await expect(saved).toHaveText('not ready')

  await chooseImageFile(page, 'logo.final.png', CLEAR)
  await expect(saved).toHaveText('logo.final.jpg')
  expect(await getFirstPixel(chooser.getByAltText('Image prepared for WordPress'))).toEqual([
    255, 255, 255, 255,
  ])
  await format.selectOption('PNG — keeps transparency')
  await expect(saved).toHaveText('logo.final.png')

  // Switching to another option and back must not discard the image.
  await mode.selectOption('No image')
  await expect(saved).toHaveText('no image')
  await mode.selectOption('Use an existing image as-is')
  await expect(saved).toHaveText('logo.final.png')

  await chooseImageFile(page, 'marked.png', Buffer.concat([PHOTO, Buffer.from('<SVG')]))
  await expect(saved).toHaveText('marked.png')
  await format.selectOption('Original — unchanged file')
  await expect(chooser.getByRole('alert')).toContainText('some WordPress plugins mistake for SVG')
  await expect(saved).toHaveText('not ready')
  await clickButton(chooser, 'Having issues?')
  await expect(page.getByRole('button', { name: 'Got it' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(chooser.getByRole('button', { name: 'Having issues?' })).toBeFocused()
  await format.selectOption('JPEG — best for photos')
  await expect(saved).toHaveText('marked.jpg')

  await chooseImageFile(page, 'broken.jpg', Buffer.from('no picture'), 'image/jpeg')
  await expect(chooser.getByRole('alert')).toHaveText(/could not be decoded/)
  await chooseImageFile(page, 'notes.txt', Buffer.from('text'), 'text/plain')
  await expect(chooser.getByRole('alert')).toHaveText(/Use a JPEG, PNG or WebP image up to 8 MB/)
  await expect(saved).toHaveText('not ready')
})

test('a generated featured image is used only after the user has accepted it', async ({
  page,
  kit,
  service,
}) => {
  await kit.connectToService()
  await service.stageResponse('GET /api/website-manager/*', { hold: 'guidance' })
  await kit.open('images')
  const chooser = getImageChooser(page)
  const saved = page.getByLabel('To save')
  const generate = chooser.getByRole('button', { name: /^(Generate image for|Regenerate)/ })
  await chooser.getByLabel('Featured image').selectOption('Generate a new image')
  await chooser.getByLabel('Format to send to WordPress').selectOption('PNG — keeps transparency')
  await service.release('guidance')
  await chooser.getByText('Image instructions, Brand Kit & inspiration').click()
  const kits = chooser.getByLabel('Brand Kit', { exact: true })
  await expect(
    kits.getByRole('option', { name: 'Use matching kit — Brightwater brand' }),
  ).toHaveCount(1)
  await kits.selectOption('Milton Bakery')
  await chooser.getByLabel('Image instructions').fill('Please refuse')
  await generate.click()
  await expect(chooser.getByRole('alert')).toHaveText(/Try a different/)

  await chooser.getByLabel('Image instructions').fill('A roof in winter')
  await service.stageResponse('GET /api/files/*', { status: 500 })
  await generate.click()
  await expect(chooser.getByRole('alert')).toHaveText(/Retry to retrieve the same image/)
  await generate.click()
  await expect(chooser.getByAltText('Selected featured image')).toBeVisible()
  await expect(saved).toHaveText('not ready')
  await chooser.getByRole('button', { name: 'Use this image' }).click()
  await expect(saved).toHaveText(/^website-\d+\.png$/)

  // Generating again with the same text creates another image.
  const first = await saved.textContent()
  await generate.click()
  await expect(saved).toHaveText('not ready')
  await chooser.getByRole('button', { name: 'Use this image' }).click()
  await expect(saved).toHaveText(/^website-\d+\.png$/)
  expect(await saved.textContent()).not.toBe(first)
})

test('a website’s image options show a deleted brand kit as unavailable, and typing re-renders only the edited field', async ({
  page,
  kit,
}) => {
  await startRecordingComponentRenders(page)
  await kit.connectToService()
  await kit.open('images')
  const editor = page.getByRole('figure', { name: 'The pictures of a website' })
  const add = editor.getByRole('button', { name: 'Add inspiration image' })
  const kits = editor.getByLabel('Brand Kit', { exact: true })
  await expect(editor.getByAltText('Selected inspiration')).toHaveCount(2)
  // The selected brand kit was deleted. It is shown as unavailable until another one is selected.
  await expect(kits.locator(':checked')).toHaveText('Saved kit unavailable — choose another')
  await kits.selectOption('Without a Brand Kit')
  await expect(kits.getByRole('option', { name: /unavailable/ })).toHaveCount(0)

  await add.click()
  const picker = page.getByRole('dialog', { name: 'Choose an image from Quorvin Files' })
  await clickButton(picker, 'Use image: chimney.png')
  await expect(picker).toBeHidden()
  await expect(editor.getByRole('alert')).toHaveText('That image is already selected.')
  await expect(editor.getByAltText('Selected inspiration')).toHaveCount(2)

  const instructions = editor.getByLabel('Image instructions')
  const topics = editor.getByLabel('Matching topics')
  await topics.first().fill('roof')
  expect(await getReactRendersDuring(page, () => instructions.fill('Warm'))).not.toContain(
    'qv-image-references',
  )
  await clickButton(editor, 'Help me describe my images')
  await editor.getByLabel('Feeling').fill('Calm')
  await clickButton(editor, 'Suggest instructions')
  await editor.getByLabel('Words on the image').selectOption('Title only')
  await expect(editor.getByLabel('Your image instructions')).toHaveCount(0)
  await clickButton(editor, 'Suggest instructions')
  await clickButton(editor, 'Use these instructions')
  await expect(instructions).toHaveValue(/Mood: Calm\..* Poster lettering/)

  await editor.getByRole('button', { name: 'Remove reference' }).last().click()
  await expect(editor.getByText('Inspiration images · 1/24')).toBeVisible()
  await expect(topics).toHaveValue('roof')
})
