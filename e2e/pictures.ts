import type { Page } from '@playwright/test'
import type { ServiceControl } from './app.ts'
import { test, type Kit } from './kit.ts'

const THEMES = ['classic', 'light_clean', 'gpt_mono'] as const
const SCREENS = {
  wide: { viewport: { width: 1400, height: 900 } },
  phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
}

interface ScreenshotContext {
  page: Page
  service: ServiceControl
  /** Opens the component gallery: `kit.open('fields', theme)`. */
  kit: Kit
  theme: string
}

/**
 * Takes screenshots of a view in each theme, on a wide screen and on a phone, and saves them in
 * `test-results`. Call it in a temporary test file:
 * `defineScreenshotTests('tasks', async ({ page }) => { await page.goto('/?openDailyTasks=1') })`.
 */
export function defineScreenshotTests(
  name: string,
  openView: (studio: ScreenshotContext) => Promise<void>,
): void {
  for (const [screen, device] of Object.entries(SCREENS))
    test.describe(screen, () => {
      test.use(device)
      for (const theme of THEMES)
        test(`${name}, ${theme}`, async ({ page, service, kit }) => {
          await service.setTheme(theme)
          await openView({ page, service, kit, theme })
          await page.waitForLoadState('networkidle')
          const path = `test-results/${name}-${theme}-${screen}.png`
          await page.screenshot({ path, animations: 'disabled' })
        })
    })
}
