import { test } from './app.ts'
const sizes = { 1400: 900, 1023: 768, 768: 1024, 390: 844 }
for (const theme of ['classic', 'light_clean', 'gpt_mono'] as const)
  for (const [width, height] of Object.entries(sizes)) {
    if (process.env.ONLY && !process.env.ONLY.split(',').includes(`${theme}-${width}`)) continue
    test(`${theme} ${width}`, async ({ page, service }) => {
      const shot = (name: string) =>
        page.screenshot({ path: `/tmp/menus-${theme}-${width}-${name}.png` })
      await service.theme(theme)
      await page.setViewportSize({ width: Number(width), height })
      await page.goto('/')
      await page.getByRole('banner').waitFor()
      await shot('start')
      await page.getByRole('button', { name: 'Open conversations' }).click()
      await page.getByRole('button', { name: /^MY FOLDERS/ }).click()
      await page.getByRole('button', { name: /^PROJECTS/ }).click()
      await page.waitForTimeout(500)
      await shot('conversations')
      await page.getByPlaceholder('Search threads...').fill('roof')
      await page.waitForTimeout(700)
      await shot('search')
      await page.getByPlaceholder('Search threads...').fill('')
      await page
        .getByRole('button', { name: /Quotes and prices/ })
        .first()
        .click()
      await page.waitForTimeout(400)
      await shot('folder')
      await page.getByRole('button', { name: 'Open conversations' }).click()
      await page.getByRole('button', { name: /^Harbor Street roof/ }).click()
      await page.waitForTimeout(400)
      await shot('project')
      await page.getByRole('button', { name: 'Open tools' }).click()
      await page.getByRole('button', { name: /^MY WORKSPACE/ }).click()
      await page.waitForTimeout(500)
      await shot('tools')
    })
  }
