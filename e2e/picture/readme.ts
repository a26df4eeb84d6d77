import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from '../app.ts'
import { getAssistantAnswers, openToolFromMenu, sendMessage } from '../user.ts'

test.use({ dashboard: 'basic', viewport: { width: 1440, height: 900 } })

test('creates the picture for the README: the start page next to a tool, and the app on a phone', async ({
  page,
  context,
  service,
}) => {
  await service.setTheme('light_clean')
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
  await expect(page.getByText('Win 10 new customers by June')).toBeVisible()
  const wide = await takeScreenshotAsDataUrl()

  await page.goto('/')
  await sendMessage(page, 'What should I do today?')
  await expect(getAssistantAnswers(page)).toContainText('Renew the ladder inspection')
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
  await page.setViewportSize({ width: 390, height: 780 })
  const phone = await takeScreenshotAsDataUrl()

  const sheet = await context.newPage()
  await sheet.setViewportSize({ width: 1600, height: 1000 })
  await sheet.setContent(`
    <style>
      body { margin: 0; background: #e8ebf1 }
      img { position: absolute; border-radius: 12px; box-shadow: 0 12px 40px #1b233540 }
      img + img { right: 32px; bottom: 24px; border: 8px solid #1b2335; border-radius: 36px }
    </style>
    <img src="${wide}" style="left: 32px; top: 32px" />
    <img src="${phone}" width="330" />`)
  const picture = await sheet.screenshot()
  await sharp(picture)
    .png({ palette: true, effort: 10 })
    .toFile(join(import.meta.dirname, 'quorvin.png'))

  async function takeScreenshotAsDataUrl() {
    await page.waitForLoadState('networkidle')
    const shot = await page.screenshot({ animations: 'disabled' })
    return `data:image/png;base64,${shot.toString('base64')}`
  }
})
