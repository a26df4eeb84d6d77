import type { Page } from '@playwright/test'
import type { ServiceControl } from './app.ts'
import { test, type Kit } from './kit.ts'

const THEMES = ['classic', 'light_clean', 'gpt_mono'] as const
const SCREENS = {
  wide: { viewport: { width: 1400, height: 900 } },
  phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
}

interface Studio {
  page: Page
  service: ServiceControl
  /** For a piece of the gallery: `kit.open('fields', theme)`. */
  kit: Kit
  theme: string
}

/**
 * For the eye: shows a screen in each theme, wide and on a phone, and puts the pictures into
 * `test-results`. Call it in a test file that you don't keep:
 * `pictures('tasks', async ({ page }) => { await page.goto('/?openDailyTasks=1') })`.
 */
export function pictures(name: string, show: (studio: Studio) => Promise<void>): void {
  for (const [screen, device] of Object.entries(SCREENS))
    test.describe(screen, () => {
      test.use(device)
      for (const theme of THEMES)
        test(`${name}, ${theme}`, async ({ page, service, kit }) => {
          await service.theme(theme)
          await show({ page, service, kit, theme })
          await page.waitForLoadState('networkidle')
          const path = `test-results/${name}-${theme}-${screen}.png`
          await page.screenshot({ path, animations: 'disabled' })
        })
    })
}
