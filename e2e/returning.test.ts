import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'
import { simulateReturnToPage } from './user.ts'

const NEWS = 'New information is available.'

const createTask = (id: number, place: number) => ({
  id,
  title: `Task ${id}`,
  priority: 'high',
  sort_order: place,
})
const getRow = (page: Page, id: number) =>
  page.locator(`[data-qv-record="task ${id}"]`).filter({ visible: true })

async function stageTasks(service: ServiceControl, ids: readonly number[]) {
  const stats = { total: ids.length, completed: 0, pending: ids.length }
  await service.clearStagedResponses()
  await service.stageResponse('GET /api/daily-tasks', {
    body: { tasks: ids.map(createTask), stats },
  })
}

const announceTaskChange = (page: Page) =>
  page.evaluate(() => {
    const detail = { targets: ['daily_tasks'] }
    window.dispatchEvent(new CustomEvent('quorvin:resource-changed', { detail }))
  })

test('a panel that couldn’t be loaded reloads automatically when the connection is restored', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/daily-tasks', { status: 500 })
  await page.goto('/?openDailyTasks=1')
  const tryAgain = page.getByRole('button', { name: 'Try again' })
  await expect(tryAgain).toBeVisible()
  await stageTasks(service, [1])
  // The listener for this event is loaded shortly after the page, so try again.
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new Event('online')))
    await expect(getRow(page, 1)).toBeVisible({ timeout: 2000 })
  }).toPass()
  await expect(tryAgain).toHaveCount(0)
})

test('while the user is typing a new task, a message announces that the list has changed, and the list updates once the field is empty', async ({
  page,
  service,
}) => {
  await stageTasks(service, [1])
  await page.goto('/?openDailyTasks=1')
  await expect(getRow(page, 1)).toBeVisible()

  await service.clearStagedResponses()
  await service.stageResponse('GET /api/daily-tasks', { status: 500 })
  const failed = page.waitForResponse('**/api/daily-tasks')
  await simulateReturnToPage(page)
  await (await failed).finished()
  await stageTasks(service, [1, 2])
  const field = page.getByRole('textbox', { name: 'New task' })
  await field.fill('Call Dana')
  await simulateReturnToPage(page)
  await expect(page.getByText(/could not be|couldn’t be|failed/i)).toHaveCount(0)
  await expect(page.getByText(NEWS)).toHaveCount(0)
  await announceTaskChange(page)
  await expect(page.getByText(NEWS)).toBeVisible()
  await expect(getRow(page, 2)).toHaveCount(0)
  await field.clear()
  await expect(getRow(page, 2)).toBeVisible()
  await expect(page.getByText(NEWS)).toHaveCount(0)
})

for (const anchoring of ['auto', 'none'])
  test(`new rows above the visible part of a list don’t move the visible rows (overflow-anchor: ${anchoring})`, async ({
    page,
    service,
  }) => {
    const ids = Array.from({ length: 60 }, (_, index) => index + 1)
    await stageTasks(service, ids)
    await page.goto('/?openDailyTasks=1')
    await page.addStyleTag({ content: `* { overflow-anchor: ${anchoring} !important }` })
    await getRow(page, 30).evaluate((row) => row.scrollIntoView({ block: 'center' }))
    const { y } = (await getRow(page, 30).boundingBox())!
    await stageTasks(service, [101, 102, ...ids])
    await simulateReturnToPage(page)
    await expect(getRow(page, 102)).toBeAttached()
    // After two frames, the layout no longer changes.
    await page.evaluate(
      () => new Promise((over) => requestAnimationFrame(() => requestAnimationFrame(over))),
    )
    expect(Math.abs((await getRow(page, 30).boundingBox())!.y - y)).toBeLessThanOrEqual(1)
  })

test('a list without realtime updates reloads when the user returns to the page', async ({
  page,
  service,
}) => {
  await page.goto('/?openUserManager=1')
  const approve = page.getByRole('button', { name: 'Approve Joan Milton' }).first()
  await expect(approve).toBeVisible()
  const { users } = await service.request<{ users: { id: number; name: string }[] }>(
    'GET /admin/users',
  )
  const joan = users.find(({ name }) => name === 'Joan Milton')
  await service.request('POST /admin/users/approve', { user_id: joan?.id })
  await simulateReturnToPage(page)
  await expect(approve).toHaveCount(0)
})
