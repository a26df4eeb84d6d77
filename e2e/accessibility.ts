import AxeBuilder from '@axe-core/playwright'
import type { Page } from '@playwright/test'

/**
 * Returns the accessibility violations in a part of the page, such as missing names or low
 * contrast.
 */
export async function getAccessibilityViolations(page: Page, selector: string): Promise<string[]> {
  // Wait for finite animations to end: contrast can't be measured while an element fades in.
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ effect, playState }) =>
          playState !== 'running' || effect?.getComputedTiming().endTime === Infinity,
      ),
  )
  const { violations } = await new AxeBuilder({ page })
    .include(selector)
    .options({ resultTypes: ['violations'] })
    // Run axe in the page itself. The default mode transfers all results to a second page, which
    // takes minutes.
    .setLegacyMode()
    .analyze()
  return violations.flatMap(({ id, nodes }) =>
    nodes.map((node) => `${id}: ${node.html}\n${node.failureSummary}`),
  )
}
