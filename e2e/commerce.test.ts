import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const getPanel = (page: Page) => page.getByRole('region', { name: 'Commerce Desk', exact: true })
const clickInPanel = (page: Page, name: string | RegExp) =>
  getPanel(page)
    .getByRole('button', { name, exact: typeof name === 'string' })
    .click()

async function openCommerceDesk(page: Page) {
  await page.goto('/?openCommerceDesk=1')
  await expect(getPanel(page).getByText('A return is waiting for a refund')).toBeVisible()
}

test('“Prepare refund review” puts a question about the order into the message field', async ({
  page,
}) => {
  await openCommerceDesk(page)
  await clickInPanel(page, 'Prepare refund review')
  await expect(getPanel(page)).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(
    /^Review Shopify order 1187 .* Do not execute the refund yet\.$/,
  )
})

test('a second store can be connected to the Commerce Desk, and the input is kept if the service rejects it', async ({
  page,
}) => {
  await openCommerceDesk(page)
  await getPanel(page).getByRole('tab', { name: 'WooCommerce' }).click()
  // Without `new-password`, browsers fill in the user's own password, which would then be sent as
  // the store's password.
  await expect(
    getPanel(page).locator('input[type="password"]:not([autocomplete="new-password"])'),
  ).toHaveCount(0)
  await getPanel(page).getByLabel('Public HTTPS store URL').fill('http://guards.example')
  await getPanel(page).getByLabel('WooCommerce consumer key').fill('ck_1')
  const secret = getPanel(page).getByRole('textbox', {
    name: 'WooCommerce consumer secret (required)',
    exact: true,
  })
  await secret.fill('cs_1')
  // Without this value, the browser offers to replace the user's saved password with the store's
  // secret.
  await expect(secret).toHaveAttribute('autocomplete', 'one-time-code')
  await clickInPanel(page, 'Save connection')
  await expect(getPanel(page).getByRole('alert')).toHaveText(
    'The store must be reachable over HTTPS.',
  )
  await expect(getPanel(page).getByLabel('WooCommerce consumer key')).toHaveValue('ck_1')
  await getPanel(page).getByLabel('Public HTTPS store URL').fill('https://guards.example')
  await clickInPanel(page, 'Save connection')
  await expect(getPanel(page).getByText('WooCommerce connection verified.')).toBeVisible()
  await expect(getPanel(page).getByText('Across connected stores')).toBeVisible()
  await clickInPanel(page, /^WooCommerce connection/)
  await expect(getPanel(page).getByLabel('WooCommerce consumer key')).toHaveValue('')
})

test('the Commerce Desk never shows orders of one store on the tab of another', async ({
  page,
  service,
}) => {
  await openCommerceDesk(page)
  await service.stageResponse('GET /api/commerce/dashboard', { status: 500, body: {} })
  await getPanel(page).getByRole('tab', { name: 'WooCommerce' }).click()
  await expect(getPanel(page).getByRole('alert')).toContainText('Unable to load Commerce Desk.')
  await expect(getPanel(page).getByText('A return is waiting for a refund')).toBeHidden()
  await getPanel(page).getByRole('tab', { name: 'Shopify' }).click()
  await expect(getPanel(page).getByText('A return is waiting for a refund')).toBeVisible()
})
