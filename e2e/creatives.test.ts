import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerDialogs } from './user.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Creatives', exact: true })

/** As from the phone shell or a link in an answer. */
async function openCreatives(page: Page) {
  const isAvailable = page.waitForResponse('**/api/creatives/availability')
  await page.goto('/')
  await isAvailable
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quorvin:open-creatives')))
    await expect(panel(page)).toBeVisible({ timeout: 1000 })
  }).toPass()
}

async function openDesigns(page: Page) {
  await openCreatives(page)
  await panel(page).getByRole('tab', { name: 'Designs' }).click()
}

test('a saved design is found, opened and drawn', async ({ page, service }) => {
  await openDesigns(page)
  const designs = panel(page).getByRole('list', { name: 'Your designs' }).getByRole('listitem')
  await expect(designs).toHaveCount(5)
  await panel(page).getByRole('searchbox', { name: 'Search designs' }).fill(' SPRING')
  await expect(designs).toHaveCount(1)

  await service.stage('GET /api/creatives/designs/*', {
    status: 500,
    body: { message: 'Not now.' },
  })
  await designs.getByRole('button', { name: 'Spring roof check' }).click()
  await expect(panel(page).getByRole('alert')).toHaveText('Not now.')
  await designs.getByRole('button', { name: 'Spring roof check' }).click()
  const flyer = panel(page).getByRole('application', { name: 'Spring roof check' })
  await expect(flyer).toContainText('Winter leaves its marks.')
  await expect(panel(page).getByRole('alert')).toBeHidden()

  await panel(page).getByRole('button', { name: 'Designs' }).click()
  await expect(designs).toHaveCount(5)
})

test('what the assistant changes shows in the open design, and a design that it archives closes', async ({
  page,
  service,
}) => {
  await openCreatives(page)
  await panel(page).getByRole('button', { name: 'Yard sign' }).click()
  const sign = panel(page).getByRole('application', { name: 'Yard sign' })
  await expect(sign).toContainText('A new roof')

  const { designs } = await service.ask<{ designs: { id: number; title: string }[] }>(
    'GET /api/creatives/designs',
  )
  const path = `/api/creatives/designs/${designs.find(({ title }) => title === 'Yard sign')?.id}`
  const design = await service.ask<{ revision: number; document: object }>(`GET ${path}`)
  const answer = (facts: object) =>
    service.stage(`GET ${path}`, { body: { ...design, revision: design.revision + 1, ...facts } })
  const tell = () =>
    page.evaluate(() => {
      const detail = { targets: ['creatives'], event: {} }
      window.dispatchEvent(new CustomEvent('quorvin:resource-changed', { detail }))
    })
  await answer({ document: { ...design.document, title: 'Door sign' } })
  await tell()
  await expect(panel(page).getByRole('heading', { name: 'Door sign' })).toBeVisible()
  await expect(panel(page).getByRole('status')).toHaveText('Updated “Door sign”.')

  await answer({ archived: true })
  await tell()
  await expect(panel(page).getByRole('list', { name: 'Your designs' })).toBeVisible()
})

test('"×" alone asks about unsaved work, and gives it up', async ({ page }) => {
  const draft = () =>
    page.evaluate(() =>
      Object.keys(sessionStorage).filter((key) => key.startsWith('qv_creatives_draft')),
    )
  await openCreatives(page)
  const { account_id, user_id } = await page.evaluate(async () =>
    (await fetch('/api/creatives/availability')).json(),
  )
  await page.evaluate(
    (key) => sessionStorage.setItem(key, '{}'),
    `qv_creatives_draft_v1_${account_id}:${user_id}`,
  )
  const questions = answerDialogs(page, ['no', 'yes'])
  const close = panel(page).getByRole('button', { name: 'Close Creatives' })
  await close.click()
  await expect(panel(page)).toBeVisible()
  expect(await draft()).toHaveLength(1)
  await close.click()
  await expect(panel(page)).toBeHidden()
  expect(await draft()).toEqual([])
  expect(questions).toEqual(Array(2).fill('Discard unsaved changes in Creatives?'))
})
