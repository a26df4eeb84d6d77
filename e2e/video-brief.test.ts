import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { press } from './user.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Creatives', exact: true })

async function openVideos(page: Page) {
  const isAvailable = page.waitForResponse('**/api/creatives/availability')
  await page.goto('/')
  await isAvailable
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quorvin:open-creatives')))
    await expect(panel(page)).toBeVisible({ timeout: 1000 })
  }).toPass()
  await panel(page).getByRole('tab', { name: 'Video', exact: true }).click()
  return panel(page)
}

test('a video speaks once its recording was heard and approved, by keyboard alone', async ({
  page,
  service,
}) => {
  const studio = await openVideos(page)
  await press(studio, 'Simple video')
  const step = (name: string) => studio.locator('summary').filter({ hasText: name })
  await step('1. Your idea').press('Enter')
  await studio.getByLabel('Creative direction').fill('Tom in front of the van.')
  await studio.getByRole('button', { name: 'Continue to sound' }).press('Enter')
  await studio.getByLabel('Audio', { exact: true }).selectOption('Use my script or recording')
  await studio.getByLabel('How is the voice used?').selectOption({
    label: 'Match mouth after video generation',
  })
  await expect(studio.getByRole('button', { name: 'Generate video' }).first()).toBeDisabled()

  // From anywhere the way leads to the place where the sound is made.
  await step('3. Size & length').press('Enter')
  await studio.getByRole('button', { name: 'Review audio' }).first().press('Enter')
  await studio.getByLabel('Spoken script').fill('Dry by tonight. Brightwater Roofing.')

  const speech = 'POST /api/creatives/videos/speech'
  await service.stage(speech, { status: 502, body: 'Bad gateway' })
  const create = studio.getByRole('button', { name: 'Create audio preview' })
  await create.press('Enter')
  await expect(studio.getByText('retry uses the same request')).toBeVisible()
  await create.press('Enter')
  await service.finishJobs()
  await expect(studio.getByLabel('Complete narration preview')).toBeVisible()

  const approve = studio.getByRole('button', { name: 'Approve audio & save video brief' })
  await expect(approve).toBeDisabled()
  await studio.getByRole('button', { name: 'I have listened to this recording' }).press('Enter')
  await approve.press('Enter')
  await expect(studio.getByText('Audio approved and linked')).toBeVisible()
  await expect(studio.getByRole('button', { name: 'Brief saved' }).first()).toBeVisible()

  await page.reload()
  await openVideos(page)
  await press(studio, 'Untitled video')
  await studio.getByRole('tab', { name: 'Brief' }).click()
  await studio.getByText('2. Sound').click()
  await expect(studio.getByText('Audio approved and linked')).toBeVisible()
})

test('scenes move with what was open, and lead to the references of the brief', async ({
  page,
}) => {
  const studio = await openVideos(page)
  await press(studio, 'A new roof for Harbor Street')
  await studio.getByRole('tab', { name: 'Storyboard' }).click()
  await studio.getByText('Planning storyboard', { exact: true }).click()
  await press(studio, 'Add scene')
  const added = studio.getByLabel('Beat 4 visual')
  await added.fill('Tom waves')
  await press(studio, 'Move up')
  await expect(studio.getByLabel('Beat 3 visual')).toHaveValue('Tom waves')
  await expect(studio.getByLabel('Beat 3 visual')).toBeVisible()
  await expect(studio.getByLabel('Beat 4 visual')).toBeHidden()

  await studio.getByText('References for this scene').filter({ visible: true }).click()
  await press(studio, 'Add image or sample to Brief')
  await expect(studio.getByRole('button', { name: 'Attach from My Files' })).toBeVisible()
  await press(studio, 'Attach from My Files')
  await press(page, 'Attach: chimney.png')
  await expect(studio.getByLabel(/^Instructions for/)).toBeVisible()
  await studio.getByText('Use as opening frame').click()
  await expect(studio.getByText('— selected for rendering')).toBeVisible()
})
