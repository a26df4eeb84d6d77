import type { Page } from '@playwright/test'
import { getViolations } from './accessibility.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { answerDialogs, openTool, clickImmediately, sendMessage, typeDuringSave } from './user.ts'

const CUSTOMERS = 'Win ten new customers by June'
const TRAINING = 'Twenty hours of harness training'
const ACTIONS = 'POST /api/goals/actions'
const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

const panel = (page: Page) => page.getByRole('region', { name: 'Goals', exact: true })
const press = (page: Page, name: string | RegExp) =>
  panel(page).getByRole('button', { name, exact: true }).first().click()
const unfold = (page: Page, name: string) =>
  panel(page).locator('summary').filter({ hasText: name }).click()

async function openGoals(page: Page) {
  await page.goto('/')
  await openTool(page, 'MY WORKSPACE', 'Goals')
}

async function openGoal(page: Page, title: string) {
  await openGoals(page)
  await press(page, title)
  await expect(panel(page).getByRole('button', { name: 'Save update' })).toBeVisible()
}

async function sent(service: ServiceControl) {
  const log = await service.getRequests(ACTIONS)
  return log.map(({ body }) => body as { action: string; data: object; client_request_id: string })
}

async function goalOf(service: ServiceControl, title: string) {
  const { goals } = await service.request<{
    goals: { id: number; title: string; revision: number }[]
  }>('GET /api/goals?status=all')
  return goals.find((goal) => goal.title === title)!
}

test('a goal is created only once after a lost response, and its readings are shown in a chart', async ({
  page,
  service,
}) => {
  await openGoals(page)
  await press(page, 'Add goal')
  await panel(page).getByRole('textbox', { name: 'Goal name' }).fill('Walk more')
  await panel(page).getByLabel('Tracking type', { exact: true }).selectOption('Number')
  const save = panel(page).getByRole('button', { name: 'Save goal' })
  await expect(save).toBeDisabled()
  await panel(page).getByLabel('Unit', { exact: true }).selectOption('Custom unit')
  // “hours” alone would match a predefined unit.
  await panel(page).getByLabel('Custom unit name').pressSequentially('hours outside')
  await panel(page).getByLabel('Target value').fill('40')
  await service.stageResponse(ACTIONS, { lose: true })
  await save.click()
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await save.click()
  await expect(panel(page).getByRole('heading', { name: 'Walk more' })).toBeVisible()
  const { goals } = await service.request<{ goals: { title: string }[] }>('GET /api/goals')
  expect(goals.filter(({ title }) => title === 'Walk more')).toHaveLength(1)

  for (const hours of ['4', '10']) {
    await panel(page).getByLabel('Current value (hours outside)').fill(hours)
    await press(page, 'Save update')
    await expect(panel(page).getByLabel('Current value (hours outside)')).toHaveValue('')
  }
  await expect(
    panel(page).getByRole('img', { name: /2 readings. First 4, latest 10/ }),
  ).toBeVisible()
  expect((await sent(service)).at(-1)?.data).toMatchObject({
    value: 10,
    note: 'Progress reported by you.',
  })
  await press(page, 'All goals')
  await expect(panel(page).getByRole('listitem').first()).toContainText('Walk more')
})

test('a progress note is kept after a conflict, and the next click saves it', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  const note = panel(page).getByRole('textbox', { name: 'Progress note' })
  await note.fill('Two more are thinking about it.')
  const { id, revision } = await goalOf(service, CUSTOMERS)
  await expect.poll(() => service.getRequests(`GET /api/goals/${id}`)).toHaveLength(1)
  await service.request(ACTIONS, {
    action: 'add_step',
    data: { goal_id: id, revision, title: 'Call' },
  })
  await press(page, 'Save update')
  await expect(panel(page).getByRole('alert')).toContainText('Someone else has changed this')
  await expect(note).toHaveValue('Two more are thinking about it.')
  await expect(panel(page).getByText('Steps (1/3)')).toBeVisible()
  await press(page, 'Save update')
  await expect(note).toHaveValue('')
  await unfold(page, 'Update history')
  await expect(panel(page).getByText('Two more are thinking about it.')).toBeVisible()
})

test('a goal that can’t be reloaded stays open, but one that was deleted leads back to the list', async ({
  page,
  service,
}) => {
  const { id } = await goalOf(service, CUSTOMERS)
  const path = `GET /api/goals/${id}`
  await service.stageResponse(path, { status: 500 })
  await openGoal(page, CUSTOMERS)
  await expect(panel(page).getByRole('alert')).toBeVisible()
  const note = panel(page).getByRole('textbox', { name: 'Progress note' })
  await note.fill('Still here')
  await press(page, 'Save update')
  await expect(note).toHaveValue('')
  await press(page, 'All goals')
  await service.stageResponse(path, { status: 404, body: { message: 'This goal is gone.' } })
  await press(page, CUSTOMERS)
  await expect(panel(page).getByRole('alert')).toContainText('This goal is gone.')
  await expect(panel(page).getByRole('tab', { name: 'Active' })).toBeVisible()
})

test('saving one change to a goal asks before discarding its other unsaved edits', async ({
  page,
  service,
}) => {
  const asked = answerDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const step = panel(page).getByRole('textbox', { name: 'New step' })
  await step.fill('Print cards')
  await panel(page).getByRole('textbox', { name: 'Progress note' }).fill('Met a builder.')
  await expect(panel(page).getByRole('button', { name: 'Edit goal details' })).toBeDisabled()
  await press(page, 'Save update')
  await press(page, 'All goals')
  expect(await sent(service)).toEqual([])
  await expect(step).toHaveValue('Print cards')
  answerDialogs(page, 'yes')
  await press(page, 'Save update')
  await expect(step).toHaveValue('')
  expect(asked).toEqual([DISCARD_OTHERS, 'Discard your unsaved goal edits?', DISCARD_OTHERS])
  await press(page, 'Close Goals')
  await expect(panel(page)).toBeHidden()
  expect(asked).toHaveLength(3)
})

test('text typed while another change to a goal is being saved is kept', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const note = panel(page).getByRole('textbox', { name: 'Progress note' })
  const step = panel(page).getByRole('textbox', { name: 'New step' })
  await note.fill('Met a builder.')
  await service.stageResponse(ACTIONS, { hold: 'note' })
  await press(page, 'Save update')
  await step.fill('Print cards')
  await service.release('note')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards')

  const asked = answerDialogs(page, 'yes')
  await note.fill('Met another.')
  await service.stageResponse(ACTIONS, { hold: 'note' })
  await press(page, 'Save update')
  await typeDuringSave(note)
  await step.fill('Print cards and flyers')
  await service.release('note')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards and flyers')
  expect(asked).toHaveLength(1)

  // A change that is being saved isn't discarded by the next save.
  await service.stageResponse(ACTIONS, { hold: 'step', status: 500 })
  await press(page, 'Add step')
  await note.fill('Met a third.')
  await press(page, 'Save update')
  await service.release('step')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards and flyers')
  expect(asked).toHaveLength(1)

  // Nor is it discarded by an earlier save, although the user had agreed to that.
  await note.fill('Met a fourth.')
  await service.stageResponse(ACTIONS, { hold: 'step' })
  await press(page, 'Add step')
  await typeDuringSave(step)
  await press(page, 'Save update')
  await service.stageResponse(ACTIONS, { status: 500 })
  await service.release('step')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await expect(step).toHaveValue(' of spring')
  await expect(note).toHaveValue('Met a fourth.')
  expect(asked).toHaveLength(2)
})

test('several steps can be added one after another, with only one question about other edits', async ({
  page,
  service,
}) => {
  const asked = answerDialogs(page, ['no', 'yes'])
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const steps = panel(page).getByRole('checkbox', { name: /^Complete/ })
  const before = await steps.count()
  const note = panel(page).getByRole('textbox', { name: 'Progress note' })
  const step = panel(page).getByRole('textbox', { name: 'New step' })
  await note.fill('Met a builder.')
  await service.stageResponse(ACTIONS, { hold: 'first', lose: true })
  await step.click()
  await page.keyboard.type('Call Ann\n')
  expect(await sent(service)).toEqual([])
  await page.keyboard.type('\nPrint cards\nVisit Tom\nOr')
  await expect(step).toHaveValue('Or')
  expect(asked).toEqual(Array(2).fill(DISCARD_OTHERS))
  await service.release('first')
  await expect(steps).toHaveCount(before + 3)
  await page.keyboard.type('der slate')
  await expect(step).toHaveValue('Order slate')
  // Only the response was lost. The step exists already, and must not be created again.
  await expect(panel(page).getByRole('alert')).toContainText('Not added yet: “Call Ann”.')
  await service.stageResponse(ACTIONS, { hold: 'last' })
  await page.keyboard.press('Enter')
  // “Undo” is disabled during the save, because it might revert the previous change.
  await expect(step).toHaveValue('')
  const undo = panel(page).getByRole('button', { name: 'Undo last change' })
  await expect(undo).toBeDisabled()
  await service.release('last')
  await expect(steps).toHaveCount(before + 4)
  await expect(undo).toBeEnabled()
  await expect(panel(page).getByRole('alert')).toBeHidden()
  // The user has agreed to discard the note.
  await expect(note).toHaveValue('')
  expect(asked).toEqual(Array(3).fill(DISCARD_OTHERS))
})

test('if one of several completed steps can’t be saved, the error names it', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const steps = panel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  await clickImmediately(steps.last())
  await clickImmediately(steps.first())
  await service.release('first')
  await expect(panel(page).getByRole('alert')).toHaveText('Follow up on open quotes: Not now.')
  await expect(steps.last()).not.toBeChecked()
  await expect(steps.first()).not.toBeChecked()
})

test('a step that can be neither completed nor reopened is named only once in the error', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const steps = panel(page).getByRole('checkbox', { name: /^Complete/ })
  const refusal = { status: 500, body: { message: 'Not now.' } }
  await service.stageResponse(ACTIONS, { hold: 'first', ...refusal })
  for (let others = 0; others < 2; others++) await service.stageResponse(ACTIONS, refusal)
  const pressAgain = await clickImmediately(steps.last())
  await expect(steps.last()).toBeChecked()
  await pressAgain()
  await expect(steps.last()).not.toBeChecked()
  await clickImmediately(steps.first())
  await service.release('first')
  await expect(panel(page).getByRole('alert')).toHaveText(
    /^(Follow up on open quotes, Ask [^,]+|Ask [^,]+, Follow up on open quotes): Not now\.$/,
  )
})

test('reloading the page asks about changes that are waiting to be saved, and each failure is reported once', async ({
  page,
  service,
}) => {
  const told = answerDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const steps = panel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  await clickImmediately(steps.last())
  await panel(page).getByRole('textbox', { name: 'New step' }).click()
  await page.keyboard.type('Call Ann\n')
  await press(page, 'All goals')
  const reload = () => page.evaluate(() => location.reload())
  await reload()
  await expect.poll(() => told.splice(0)).toEqual(['The browser asks'])
  await expect.poll(() => sent(service)).toHaveLength(1)
  await service.stageResponse(ACTIONS, {
    hold: 'step',
    status: 500,
    body: { message: 'Too late.' },
  })
  await service.release('first')
  await expect.poll(() => told.splice(0)).toEqual([expect.stringMatching(/^\w.+: Not now\.$/)])
  await reload()
  await expect.poll(() => told.splice(0)).toEqual(['The browser asks'])
  await service.release('step')
  await expect.poll(() => told.splice(0)).toEqual(['“Call Ann” may not have been saved. Too late.'])
})

test('completed steps are saved after one whose response was lost, even if the goal was left', async ({
  page,
  service,
}) => {
  const told = answerDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const steps = panel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, { hold: 'first', lose: true })
  await clickImmediately(steps.first())
  await clickImmediately(steps.last())
  await press(page, 'All goals')
  await service.release('first')
  await expect.poll(() => sent(service)).toHaveLength(2)
  await press(page, CUSTOMERS)
  await expect(panel(page).getByText('Steps (1/2)')).toBeVisible()
  // The dialog waits until the user stops typing.
  await expect
    .poll(() => told)
    .toEqual([expect.stringMatching(/^Ask five customers .+: Quorvin could not be reached/)])
  const { revision } = await goalOf(service, CUSTOMERS)
  expect(revision).toBe(3)
})

test('removing links in quick succession removes the ones that were clicked', async ({
  page,
  service,
}) => {
  for (const kind of ['plan', 'daily_task', 'reminder']) {
    const { items } = await service.request<{ items: { id: number }[] }>(
      `GET /api/goals/choices?kind=${kind}`,
    )
    const { id: goal_id, revision } = await goalOf(service, CUSTOMERS)
    const data = { goal_id, revision, kind, resource_id: String(items[0]?.id) }
    await service.request(ACTIONS, { action: 'link', data })
  }
  const before = (await sent(service)).length
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Connections')
  const links = panel(page).getByRole('button', { name: /^Remove link to/ })
  const read = () => links.evaluateAll((all) => all.map((it) => it.getAttribute('aria-label')))
  await expect(links).toHaveCount(3)
  const [first, , third] = await read()
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  const pressAgain = await clickImmediately(links.first())
  await expect(links).toHaveCount(2)
  await pressAgain()
  await expect.poll(read).toEqual([third])
  await service.release('first')
  await expect(panel(page).getByRole('alert')).toContainText('Not now.')
  await expect.poll(read).toEqual([first, third])
  await expect.poll(() => sent(service)).toHaveLength(before + 2)
})

test('support settings that are changed during a save are saved afterwards', async ({
  page,
  service,
}) => {
  const asked = answerDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Check-ins')
  await panel(page).getByLabel('Check-in preference').selectOption('briefings')
  const save = panel(page).getByRole('button', { name: 'Save support settings' })
  await service.stageResponse(ACTIONS, { hold: 'settings' })
  const saveAgain = await clickImmediately(save)
  await panel(page).getByRole('checkbox', { name: 'Suggestions' }).press('Space')
  await saveAgain()
  await service.release('settings')
  await expect.poll(() => sent(service)).toHaveLength(2)
  const [first, second] = (await sent(service)).map(({ data }) => data)
  expect(first).toMatchObject({ mode: 'briefings', help: ['check_in'] })
  expect(second).toMatchObject({ mode: 'briefings', help: ['check_in', 'suggestions'] })
  await press(page, 'All goals')
  await expect(save).toBeHidden()
  expect(asked).toEqual([])
})

test('quiet hours can be selected by typing a time', async ({ page }) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Check-ins')
  await panel(page).getByLabel('Check-in preference').selectOption('scheduled')
  const start = panel(page).getByLabel('Quiet hours start')
  for (const [keys, hour] of [
    ['11', '11'],
    ['11:00 PM', '23'],
  ] as const) {
    await start.selectOption('10:00 AM')
    await start.focus()
    await page.keyboard.type(keys)
    await expect(start).toHaveValue(hour)
    await page.keyboard.press('Tab')
  }
})

test('nothing can be typed into a goal that is being deleted', async ({ page, service }) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Steps (')
  const note = panel(page).getByRole('textbox', { name: 'Progress note' })
  const question = panel(page).getByRole('group', { name: 'Delete goal' })
  await press(page, 'Delete goal')
  // The deletion isn't confirmed yet, and saving a completed step doesn't lock the fields.
  await service.stageResponse(ACTIONS, { hold: 'tick' })
  await panel(page).getByRole('checkbox', { name: 'Complete' }).first().press('Space')
  await note.focus()
  await page.keyboard.type('Early')
  await expect(note).toHaveValue('Early')
  await note.clear()
  await service.release('tick')
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeEnabled()
  await service.stageResponse(ACTIONS, { hold: 'deletion', status: 500 })
  await press(page, 'Delete goal')
  await note.focus()
  await page.keyboard.type('Too late')
  await expect(note).toHaveValue('')
  await service.release('deletion')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await note.focus()
  await page.keyboard.type('Still here')
  await expect(note).toHaveValue('Still here')
})

test('the instructions for a tool are kept when another tool is selected', async ({ page }) => {
  await openGoal(page, CUSTOMERS)
  await unfold(page, 'Connections')
  await unfold(page, 'Tools & Research References')
  await press(page, 'Browse available tools')
  const tool = panel(page).getByLabel('Tool', { exact: true })
  const use = panel(page).getByLabel('Use for this goal')
  const words = panel(page).getByRole('textbox', { name: 'How should this help your goal?' })
  await tool.selectOption({ index: 1 })
  await use.selectOption({ index: 1 })
  await words.fill('Tell me who hasn’t answered.')
  await tool.selectOption({ index: 2 })
  const asked = answerDialogs(page, 'no')
  await press(page, 'All goals')
  expect(asked).toEqual(['Discard your unsaved goal edits?'])
  await use.selectOption({ index: 1 })
  await expect(words).toHaveValue('Tell me who hasn’t answered.')
})

test('leaving a goal while it is being saved opens the list once it is saved', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await press(page, 'Edit goal details')
  const name = panel(page).getByRole('textbox', { name: 'Goal name' })
  await name.fill('Win twelve customers')
  await service.stageResponse(ACTIONS, { hold: 'slow' })
  await press(page, 'Save goal')
  await press(page, 'All goals')
  await expect(name).toBeVisible()
  await service.release('slow')
  await expect(panel(page).getByText('Goal saved.')).toBeVisible()
  await expect(panel(page).getByRole('button', { name: 'Add goal' })).toBeVisible()
})

test('a reading in a plan’s log counts for the goal, and plan and goal link to each other', async ({
  page,
}) => {
  await openGoal(page, TRAINING)
  const reading = panel(page).getByLabel('Reading to add to your Plan log')
  const edit = panel(page).getByRole('button', { name: 'Edit goal details' })
  await reading.fill('3')
  await panel(page).getByLabel('Reading unit').fill('days')
  await expect(edit).toBeDisabled()
  await reading.fill('')
  await expect(edit).toBeEnabled()
  await reading.fill('4')
  await press(page, 'Save update')
  await expect(panel(page).getByText('9.5 hours').first()).toBeVisible()
  await press(page, 'Open source Plan')
  const plans = page.getByRole('region', { name: 'Plans', exact: true })
  await expect(plans.getByText('Net change: 9.5 hours')).toBeVisible()

  const asked = answerDialogs(page, 'yes')
  await plans.locator('summary').filter({ hasText: 'Plan details' }).click()
  await plans.getByLabel('Tags').fill('wind')
  await plans.getByRole('button', { name: TRAINING }).click()
  await expect(panel(page).getByRole('heading', { name: TRAINING })).toBeVisible()
  expect(asked).toEqual(['Discard unsaved Plan changes and open the Goal?'])
})

test('a reading whose response was lost is counted only once', async ({ page, service }) => {
  await page.clock.install()
  await openGoal(page, TRAINING)
  const reading = panel(page).getByLabel('Reading to add to your Plan log')
  await reading.fill('4')
  await service.stageResponse(ACTIONS, { hold: 'reading', lose: true })
  await press(page, 'Save update')
  await press(page, 'All goals')
  await service.release('reading')
  await expect(panel(page).getByRole('alert')).toBeVisible()
  await page.clock.fastForward('02:00')
  await expect(reading).toHaveValue('4')
  await press(page, 'Save update')
  await expect(reading).toHaveValue('')
  await expect(panel(page).getByText('9.5 hours').first()).toBeVisible()
  const [first, second] = await sent(service)
  expect(second?.client_request_id).toBe(first?.client_request_id)
})

test('if one related item can’t be created, the others are still created', async ({
  page,
  service,
}) => {
  await openGoal(page, 'Train two people to lead a crew')
  await unfold(page, 'Connections')
  await unfold(page, 'Create related work')
  await panel(page).getByLabel('Create a Plan').check()
  await panel(page).getByLabel('Add Daily Task: Let them write the quote').check()
  await service.stageResponse('POST /api/goals/*/outputs/*/run', {
    status: 500,
    body: { message: 'The plan could not be made.' },
  })
  await press(page, 'Create selected items')
  await expect(panel(page).getByRole('alert')).toHaveText('The plan could not be made.')
  await expect(panel(page).getByText('Supporting work · Linked')).toHaveCount(1)
  await press(page, 'Retry this item')
  await expect(panel(page).getByText('Supporting work · Linked')).toHaveCount(2)
  const { plans } = await service.request<{ plans: { name: string }[] }>(
    'GET /api/plans?status_filter=all',
  )
  expect(plans.filter(({ name }) => name === 'Train two people to lead a crew')).toHaveLength(1)
})

test('deleting a goal asks for confirmation and can be undone', async ({ page }) => {
  await openGoals(page)
  await panel(page).getByText(CUSTOMERS).hover()
  await press(page, `Options for ${CUSTOMERS}`)
  await page.getByRole('menuitem', { name: `Delete ${CUSTOMERS}` }).click()
  await panel(page)
    .getByRole('group', { name: 'Delete goal' })
    .getByRole('button', { name: 'Delete goal' })
    .click()
  await press(page, 'Restore goal')
  await expect(panel(page).getByLabel('Status')).toHaveText('Active')
  await press(page, 'All goals')
  await expect(panel(page).getByRole('button', { name: CUSTOMERS, exact: true })).toBeVisible()
})

test('the content of goals isn’t sent to the assistant automatically', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await panel(page).getByRole('textbox', { name: 'Progress note' }).fill('Dunmore pays late')
  await sendMessage(page, 'Hello')
  const told = async () =>
    JSON.stringify([
      await service.getRequests('POST /api/v2/chat/send'),
      await service.getRequests('POST /api/panel-observations'),
    ])
  await expect.poll(told).toContain('Goals are private.')
  expect(await told()).not.toMatch(/new customers|Dunmore|property managers/)
})

test('the goals panel is accessible', async ({ page }) => {
  const check = async () => {
    expect(await getViolations(page, '[aria-label="Goals"]')).toEqual([])
  }
  await openGoals(page)
  await expect(panel(page).getByRole('button', { name: CUSTOMERS, exact: true })).toBeVisible()
  await check()
  await press(page, TRAINING)
  for (const section of ['Steps (', 'Connections', 'Check-ins', 'Update history'])
    await unfold(page, section)
  await check()
})
