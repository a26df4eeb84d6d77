import type { Page } from '@playwright/test'
import type { DesignSummary } from '../src/creatives/document/records.ts'
import { expect, type ServiceControl } from './app.ts'
import { clickButton } from './user.ts'

/** Returns the panel of the design studio, which is labeled “Creatives” in the app. */
export const getStudioRegion = (page: Page) =>
  page.getByRole('region', { name: 'Creatives', exact: true })

/** Returns the canvas, which displays the current page of the open design. */
export const getDesignCanvas = (page: Page) => getStudioRegion(page).getByRole('application')

export async function openStudio(page: Page): Promise<void> {
  const availabilityResponse = page.waitForResponse('**/api/creatives/availability')
  await page.goto('/')
  await availabilityResponse
  await openStudioWithoutReload(page)
}

/**
 * Opens the design studio without reloading the page. The event that opens it is sent repeatedly
 * until the app listens for it.
 */
export async function openStudioWithoutReload(page: Page): Promise<void> {
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quorvin:open-creatives')))
    await expect(getStudioRegion(page)).toBeVisible({ timeout: 1000 })
  }).toPass()
}

export async function openDesign(page: Page, title: string): Promise<void> {
  await openStudio(page)
  await clickButton(getStudioRegion(page), title)
  await expect(getDesignCanvas(page)).toBeVisible()
}

/** Returns the API path of a design. */
export async function getDesignApiPath(service: ServiceControl, title: string): Promise<string> {
  const { designs } = await service.request<{ designs: DesignSummary[] }>(
    'GET /api/creatives/designs',
  )
  return `/api/creatives/designs/${designs.find((design) => design.title === title)?.id}`
}
