import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Commerce Desk', exact: true })
const clickInPanel = (page: Page, name: string | RegExp) =>
  panel(page)
    .getByRole('button', { name, exact: typeof name === 'string' })
    .click()

async function open(page: Page) {
  await page.goto('/?openCommerceDesk=1')
  await expect(panel(page).getByText('A return waits for its refund')).toBeVisible()
}

test('“Prepare refund review” puts a question about the order into the message field', async ({
  page,
}) => {
  await open(page)
  await clickInPanel(page, 'Prepare refund review')
  await expect(panel(page)).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(
    /^Review Shopify order 1187 .* Do not execute the refund yet\.$/,
  )
})

test('a second store can be connected, and its input is kept when the service rejects it', async ({
  page,
}) => {
  await open(page)
  await panel(page).getByRole('tab', { name: 'WooCommerce' }).click()
  // Browsers fill other password fields with the user's own password, which would be sent as the
  // store's.
  await expect(
    panel(page).locator('input[type="password"]:not([autocomplete="new-password"])'),
  ).toHaveCount(0)
  await panel(page).getByLabel('Public HTTPS store URL').fill('http://guards.example')
  await panel(page).getByLabel('WooCommerce consumer key').fill('ck_1')
  const secret = panel(page).getByRole('textbox', {
    name: 'WooCommerce consumer secret (required)',
    exact: true,
  })
  await secret.fill('cs_1')
  // Otherwise the browser offers to replace the user's saved password with the store's secret.
  await expect(secret).toHaveAttribute('autocomplete', 'one-time-code')
  await clickInPanel(page, 'Save connection')
  await expect(panel(page).getByRole('alert')).toHaveText('The store must be reachable over HTTPS.')
  await expect(panel(page).getByLabel('WooCommerce consumer key')).toHaveValue('ck_1')
  await panel(page).getByLabel('Public HTTPS store URL').fill('https://guards.example')
  await clickInPanel(page, 'Save connection')
  await expect(panel(page).getByText('WooCommerce connection verified.')).toBeVisible()
  await expect(panel(page).getByText('Across connected stores')).toBeVisible()
  await clickInPanel(page, /^WooCommerce connection/)
  await expect(panel(page).getByLabel('WooCommerce consumer key')).toHaveValue('')
})

test('orders of one store are never shown on the tab of another', async ({ page, service }) => {
  await open(page)
  await service.stageResponse('GET /api/commerce/dashboard', { status: 500, body: {} })
  await panel(page).getByRole('tab', { name: 'WooCommerce' }).click()
  await expect(panel(page).getByRole('alert')).toContainText('Unable to load Commerce Desk.')
  await expect(panel(page).getByText('A return waits for its refund')).toBeHidden()
  await panel(page).getByRole('tab', { name: 'Shopify' }).click()
  await expect(panel(page).getByText('A return waits for its refund')).toBeVisible()
})
