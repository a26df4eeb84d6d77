/*
 * Playwright tests that work the Goals panel as a user would, then check what the panel shows and
 * which requests reached the service. Most tests open a goal first, then stage how the service
 * will answer the next matching request: held back, lost, or failed. After that they act in the
 * panel, release a held response by its name, and check the outcome. Staging has to come before
 * the click that sends the request, and the answer to a browser dialog has to be set before the
 * action that opens it. Where the screen can't prove what was saved, tests read the request log or
 * the stored goals directly from the service.
 */
import type { Page } from '@playwright/test'
import { getAccessibilityViolations } from './accessibility.ts'
import { expect, test, type ServiceControl } from './app.ts'
import {
  answerBrowserDialogs,
  openToolFromMenu,
  clickWithoutWaitingForResponse,
  sendMessage,
  typeExtraTextIntoField,
} from './user.ts'

/**
 * The titles are used as exact button names and compared with `===` in `findGoal`, so they must
 * match the stored goals character for character.
 */
const CUSTOMERS = 'Win 10 new customers by June'
const TRAINING = 'Twenty hours of harness training'
/**
 * Notes, steps, links, settings and deletions all go through this one endpoint. A staged response
 * therefore meets whichever of these the panel sends next, and the order of actions in a test
 * decides which one that is.
 */
const ACTIONS = 'POST /api/goals/actions'
const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

const getPanel = (page: Page) => page.getByRole('region', { name: 'Goals', exact: true })
/**
 * `first` is needed because Playwright refuses to click when several buttons match. `exact` has no
 * effect if the name is a regular expression.
 */
const clickInPanel = (page: Page, name: string | RegExp) =>
  getPanel(page).getByRole('button', { name, exact: true }).first().click()
/**
 * `hasText` matches part of the text, so 'Steps (' finds the section whatever its counts are. The
 * click toggles the section, so calling this twice would close it again.
 */
const expandSection = (page: Page, name: string) =>
  getPanel(page).locator('summary').filter({ hasText: name }).click()

/**
 * This loads the page anew, so anything typed but not saved earlier in a test would be gone.
 */
async function openGoals(page: Page) {
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Goals')
}

/**
 * The visible button shows that the goal's form is there, but not that the request for the goal's
 * details has finished. A test that depends on that request has to wait for it separately.
 */
async function openGoal(page: Page, title: string) {
  await openGoals(page)
  await clickInPanel(page, title)
  await expect(getPanel(page).getByRole('button', { name: 'Save update' })).toBeVisible()
}

/**
 * The bodies are returned in the order of the log, which callers rely on when they take the first,
 * second or last one. The cast isn't checked at run time.
 */
async function getSentActions(service: ServiceControl) {
  const log = await service.getRequests(ACTIONS)
  return log.map(({ body }) => body as { action: string; data: object; client_request_id: string })
}

/**
 * The goals are fetched on each call, because a saved change raises `revision` and an old number
 * is refused. A title without a match gives `undefined` despite the `!`, and the callers'
 * destructuring then throws.
 */
async function findGoal(service: ServiceControl, title: string) {
  const { goals } = await service.request<{
    goals: { id: number; title: string; revision: number }[]
  }>('GET /api/goals?status=all')
  return goals.find((goal) => goal.title === title)!
}

test('a goal is created only once after a lost response, and its progress is shown in a chart', async ({
  page,
  service,
}) => {
  await openGoals(page)
  await clickInPanel(page, 'Add goal')
  await getPanel(page).getByRole('textbox', { name: 'Goal name' }).fill('Walk more')
  await getPanel(page).getByLabel('Tracking type', { exact: true }).selectOption('Number')
  const save = getPanel(page).getByRole('button', { name: 'Save goal' })
  // A goal that is tracked by a number can't be saved while its unit and target are missing.
  await expect(save).toBeDisabled()
  // The unit's name is typed key by key, so the field really passes through “hours” on its way to
  // “hours outside”. `fill` would set the whole text at once and skip that state.
  await getPanel(page).getByLabel('Unit', { exact: true }).selectOption('Custom unit')
  // “hours” alone would match a predefined unit.
  await getPanel(page).getByLabel('Custom unit name').pressSequentially('hours outside')
  await getPanel(page).getByLabel('Target value').fill('40')
  // The service carries out the action, but the browser never gets the answer. To the user it
  // looks like a failure, so the second click repeats a creation that has already happened.
  await service.stageResponse(ACTIONS, { lose: true })
  await save.click()
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  await save.click()
  await expect(getPanel(page).getByRole('heading', { name: 'Walk more' })).toBeVisible()
  const { goals } = await service.request<{ goals: { title: string }[] }>('GET /api/goals')
  expect(goals.filter(({ title }) => title === 'Walk more')).toHaveLength(1)

  // Waiting for the empty field ensures that the first reading is saved before the second one is
  // entered. Otherwise the chart's “First 4, latest 10” would depend on timing.
  for (const hours of ['4', '10']) {
    await getPanel(page).getByLabel('Current value (hours outside)').fill(hours)
    await clickInPanel(page, 'Save update')
    await expect(getPanel(page).getByLabel('Current value (hours outside)')).toHaveValue('')
  }
  await expect(
    getPanel(page).getByRole('img', { name: /2 readings. First 4, latest 10/ }),
  ).toBeVisible()
  // No note was typed, so this one is the default text. The value is sent as a number, not as the
  // text from the field.
  expect((await getSentActions(service)).at(-1)?.data).toMatchObject({
    value: 10,
    note: 'Progress reported by you.',
  })
  await clickInPanel(page, 'All goals')
  await expect(getPanel(page).getByRole('listitem').first()).toContainText('Walk more')
})

test('saving a progress note fails if a colleague has changed the goal, but the note is kept and can be saved with a second click', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  const note = getPanel(page).getByRole('textbox', { name: 'Progress note' })
  await note.fill('Two more are thinking about it.')
  const { id, revision } = await findGoal(service, CUSTOMERS)
  // The panel must have requested the goal before the colleague's change is made. If it loaded the
  // goal afterwards, it would already know the new revision, and the save wouldn't be refused.
  await expect.poll(() => service.getRequests(`GET /api/goals/${id}`)).toHaveLength(1)
  // This request bypasses the panel and raises the stored revision, so the one that the panel
  // holds is now out of date.
  await service.request(ACTIONS, {
    action: 'add_step',
    data: { goal_id: id, revision, title: 'Call' },
  })
  await clickInPanel(page, 'Save update')
  await expect(getPanel(page).getByRole('alert')).toContainText('Someone else has changed this')
  await expect(note).toHaveValue('Two more are thinking about it.')
  // The failed save also brought in the colleague's step, taking the total from 2 to 3. The panel
  // now has the current revision, which is why the same click succeeds next time.
  await expect(getPanel(page).getByText('Steps (1/3)')).toBeVisible()
  await clickInPanel(page, 'Save update')
  await expect(note).toHaveValue('')
  await expandSection(page, 'Update history')
  await expect(getPanel(page).getByText('Two more are thinking about it.')).toBeVisible()
})

test('a goal stays open if it can’t be reloaded, and closes if it was deleted', async ({
  page,
  service,
}) => {
  const { id } = await findGoal(service, CUSTOMERS)
  const path = `GET /api/goals/${id}`
  // Opening the goal sends this request, so the failure has to be staged first. `openGoal` itself
  // then checks that the form appears in spite of it.
  await service.stageResponse(path, { status: 500 })
  await openGoal(page, CUSTOMERS)
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  const note = getPanel(page).getByRole('textbox', { name: 'Progress note' })
  await note.fill('Still here')
  await clickInPanel(page, 'Save update')
  await expect(note).toHaveValue('')
  await clickInPanel(page, 'All goals')
  // A 404 is treated differently from the 500 above: the panel returns to the list, where the
  // “Active” tab is, and shows the service's message there.
  await service.stageResponse(path, { status: 404, body: { message: 'This goal is gone.' } })
  await clickInPanel(page, CUSTOMERS)
  await expect(getPanel(page).getByRole('alert')).toContainText('This goal is gone.')
  await expect(getPanel(page).getByRole('tab', { name: 'Active' })).toBeVisible()
})

test('saving one part of a goal asks before discarding unsaved edits in its other parts', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const step = getPanel(page).getByRole('textbox', { name: 'New step' })
  await step.fill('Print cards')
  await getPanel(page).getByRole('textbox', { name: 'Progress note' }).fill('Met a builder.')
  // Editing the details is blocked as long as another part of the goal has unsaved text.
  await expect(getPanel(page).getByRole('button', { name: 'Edit goal details' })).toBeDisabled()
  await clickInPanel(page, 'Save update')
  await clickInPanel(page, 'All goals')
  // Both questions were answered with “no”, so neither the save nor the way back to the list went
  // ahead.
  expect(await getSentActions(service)).toEqual([])
  await expect(step).toHaveValue('Print cards')
  // Only the answer changes here. The array from the first call goes on collecting texts, so it
  // holds all three dialogs below.
  answerBrowserDialogs(page, 'yes')
  await clickInPanel(page, 'Save update')
  await expect(step).toHaveValue('')
  expect(dialogTexts).toEqual([DISCARD_OTHERS, 'Discard your unsaved goal edits?', DISCARD_OTHERS])
  await clickInPanel(page, 'Close Goals')
  await expect(getPanel(page)).toBeHidden()
  // The note was saved and the step's text was discarded, so nothing is left to ask about when the
  // panel closes.
  expect(dialogTexts).toHaveLength(3)
})

test('text typed into a goal while another part of it is being saved is kept', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const note = getPanel(page).getByRole('textbox', { name: 'Progress note' })
  const step = getPanel(page).getByRole('textbox', { name: 'New step' })
  await note.fill('Met a builder.')
  await service.stageResponse(ACTIONS, { hold: 'note' })
  await clickInPanel(page, 'Save update')
  // The step field was still empty when the save began. Its text is newer than the save, so
  // finishing the save must not clear it.
  await step.fill('Print cards')
  await service.release('note')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards')

  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await note.fill('Met another.')
  await service.stageResponse(ACTIONS, { hold: 'note' })
  await clickInPanel(page, 'Save update')
  await typeExtraTextIntoField(note)
  // The user agreed to discard “Print cards”, but the field has changed since then. The agreement
  // doesn't cover the new text, so it stays. Text added to the note itself, which is the part
  // being saved, is not kept.
  await step.fill('Print cards and flyers')
  await service.release('note')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards and flyers')
  expect(dialogTexts).toHaveLength(1)

  // A new step that is being saved isn't discarded when a progress note is saved.
  await service.stageResponse(ACTIONS, { hold: 'step', status: 500 })
  await clickInPanel(page, 'Add step')
  await note.fill('Met a third.')
  await clickInPanel(page, 'Save update')
  // The step fails with the staged 500 and its text is still in the field, while the note that
  // waited behind it is saved. The dialog count stays at 1, because a step on its way to the
  // service isn't an unsaved edit.
  await service.release('step')
  await expect(note).toHaveValue('')
  await expect(step).toHaveValue('Print cards and flyers')
  expect(dialogTexts).toHaveLength(1)

  // The user agrees to discard the text of the next step. If saving the progress note then fails,
  // the text is kept.
  await note.fill('Met a fourth.')
  await service.stageResponse(ACTIONS, { hold: 'step' })
  await clickInPanel(page, 'Add step')
  await typeExtraTextIntoField(step)
  await clickInPanel(page, 'Save update')
  // The step's request already has its held response, and the note waits for it. This failure
  // therefore meets the note.
  await service.stageResponse(ACTIONS, { status: 500 })
  await service.release('step')
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  // “Print cards and flyers” left the field when the step was submitted. Only the extra text typed
  // afterwards is still there, and the failed note save doesn't remove it.
  await expect(step).toHaveValue(' of spring')
  await expect(note).toHaveValue('Met a fourth.')
  expect(dialogTexts).toHaveLength(2)
})

test('adding several steps to a goal quickly asks only once whether to discard other unsaved edits', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, ['no', 'yes'])
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const steps = getPanel(page).getByRole('checkbox', { name: /^Complete/ })
  const before = await steps.count()
  const note = getPanel(page).getByRole('textbox', { name: 'Progress note' })
  const step = getPanel(page).getByRole('textbox', { name: 'New step' })
  await note.fill('Met a builder.')
  await service.stageResponse(ACTIONS, { hold: 'first', lose: true })
  // Keys go to whatever has the focus, so the field is clicked once and then typed into without
  // further clicks, as a fast user would. Each `\n` presses Enter and submits the step.
  await step.click()
  await page.keyboard.type('Call Ann\n')
  expect(await getSentActions(service)).toEqual([])
  // The first Enter above was answered with “no”, so “Call Ann” is still in the field. This Enter
  // submits it with “yes”, two more steps follow while its request is held, and “Or” is left
  // unfinished.
  await page.keyboard.type('\nPrint cards\nVisit Tom\nOr')
  await expect(step).toHaveValue('Or')
  // One refusal and one agreement. “Print cards” and “Visit Tom” were submitted without a further
  // question.
  expect(dialogTexts).toEqual(Array(2).fill(DISCARD_OTHERS))
  await service.release('first')
  // “Call Ann”, “Print cards” and “Visit Tom” make three. The first one counts although its
  // response was lost.
  await expect(steps).toHaveCount(before + 3)
  // The word is continued without another click. That gives “Order slate” only if the field kept
  // both its focus and its text while the list of steps was updated.
  await page.keyboard.type('der slate')
  await expect(step).toHaveValue('Order slate')
  // Only the response was lost. The step exists already, and must not be created again.
  await expect(getPanel(page).getByRole('alert')).toContainText('Not added yet: “Call Ann”.')
  await service.stageResponse(ACTIONS, { hold: 'last' })
  await page.keyboard.press('Enter')
  // “Undo” is disabled during the save, because it might revert the previous change.
  await expect(step).toHaveValue('')
  const undo = getPanel(page).getByRole('button', { name: 'Undo last change' })
  await expect(undo).toBeDisabled()
  await service.release('last')
  await expect(steps).toHaveCount(before + 4)
  await expect(undo).toBeEnabled()
  await expect(getPanel(page).getByRole('alert')).toBeHidden()
  // The user has agreed to discard the note.
  await expect(note).toHaveValue('')
  expect(dialogTexts).toEqual(Array(3).fill(DISCARD_OTHERS))
})

test('if completing one of several steps of a goal fails, the error names the step', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const steps = getPanel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  // One of the goal's two steps is already done at the start: the last one is open, and the first
  // one is completed. The second click therefore reopens a step.
  await clickWithoutWaitingForResponse(steps.last())
  await clickWithoutWaitingForResponse(steps.first())
  await service.release('first')
  await expect(getPanel(page).getByRole('alert')).toHaveText('Follow up on open quotes: Not now.')
  // Both end up unchecked for different reasons: the last step goes back because its save failed,
  // and the first one was reopened successfully.
  await expect(steps.last()).not.toBeChecked()
  await expect(steps.first()).not.toBeChecked()
})

test('if completing and reopening a step of a goal both fail, the error names the step only once', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const steps = getPanel(page).getByRole('checkbox', { name: /^Complete/ })
  const refusal = { status: 500, body: { message: 'Not now.' } }
  await service.stageResponse(ACTIONS, { hold: 'first', ...refusal })
  // Three requests fail in total: the held one, then the reopening of the last step and the change
  // of the first step.
  await service.stageResponse(ACTIONS, { ...refusal, times: 2 })
  const pressAgain = await clickWithoutWaitingForResponse(steps.last())
  // The checkbox changes at once, while the request is still held. Without this the second press
  // couldn't be a reopening.
  await expect(steps.last()).toBeChecked()
  await pressAgain()
  await expect(steps.last()).not.toBeChecked()
  await clickWithoutWaitingForResponse(steps.first())
  await service.release('first')
  // Three failures give only two names, since two of them concern the same step. The names may
  // come in either order.
  await expect(getPanel(page).getByRole('alert')).toHaveText(
    /^(Follow up on open quotes, Ask [^,]+|Ask [^,]+, Follow up on open quotes): Not now\.$/,
  )
})

test('reloading the page asks for confirmation while steps of a goal are waiting to be saved', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const steps = getPanel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  await clickWithoutWaitingForResponse(steps.last())
  await getPanel(page).getByRole('textbox', { name: 'New step' }).click()
  await page.keyboard.type('Call Ann\n')
  await clickInPanel(page, 'All goals')
  // `page.reload()` would wait for a page load, which never comes if the dialog is refused.
  const reloadPage = () => page.evaluate(() => location.reload())
  await reloadPage()
  // `splice(0)` returns the collected texts and empties the array, so each check sees only the
  // dialogs since the previous one.
  await expect.poll(() => dialogTexts.splice(0)).toEqual(['The browser asks'])
  // “Call Ann” waits until the held request is done. The response staged next is therefore the one
  // it will get, provided that it is staged before the release.
  await expect.poll(() => getSentActions(service)).toHaveLength(1)
  await service.stageResponse(ACTIONS, {
    hold: 'step',
    status: 500,
    body: { message: 'Too late.' },
  })
  await service.release('first')
  // The user has left the goal, so the error appears in a dialog instead of the goal's own alert.
  await expect
    .poll(() => dialogTexts.splice(0))
    .toEqual([expect.stringMatching(/^\w.+: Not now\.$/)])
  // One save is done, but the new step is still pending, so the browser must ask again.
  await reloadPage()
  await expect.poll(() => dialogTexts.splice(0)).toEqual(['The browser asks'])
  await service.release('step')
  await expect
    .poll(() => dialogTexts.splice(0))
    .toEqual(['“Call Ann” may not have been saved. Too late.'])
})

test('completing several steps of a goal saves all of them, even if one response is lost and the user has left the goal', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const steps = getPanel(page).getByRole('checkbox', { name: /^Complete/ })
  await service.stageResponse(ACTIONS, { hold: 'first', lose: true })
  await clickWithoutWaitingForResponse(steps.first())
  await clickWithoutWaitingForResponse(steps.last())
  await clickInPanel(page, 'All goals')
  await service.release('first')
  // Exactly two requests: the one whose response was lost is not repeated, and it doesn't stop the
  // one behind it.
  await expect.poll(() => getSentActions(service)).toHaveLength(2)
  await clickInPanel(page, CUSTOMERS)
  // The first step was reopened and the last one completed, so the count is 1 of 2 again, as at
  // the start.
  await expect(getPanel(page).getByText('Steps (1/2)')).toBeVisible()
  // The dialog may appear late, because it waits until the user stops typing.
  await expect
    .poll(() => dialogTexts)
    .toEqual([expect.stringMatching(/^Ask five customers .+: Quorvin could not be reached/)])
  // The count alone would look the same if neither change had been stored. The revision shows that
  // both were, including the one with the lost response.
  const { revision } = await findGoal(service, CUSTOMERS)
  expect(revision).toBe(3)
})

test('removing several links from a goal in quick succession removes the ones that were clicked', async ({
  page,
  service,
}) => {
  // The links are made directly through the service, one of each kind. Each link raises the goal's
  // revision, so it has to be read again in every round.
  for (const kind of ['plan', 'daily_task', 'reminder']) {
    const { items } = await service.request<{ items: { id: number }[] }>(
      `GET /api/goals/choices?kind=${kind}`,
    )
    const { id: goal_id, revision } = await findGoal(service, CUSTOMERS)
    const data = { goal_id, revision, kind, resource_id: String(items[0]?.id) }
    await service.request(ACTIONS, { action: 'link', data })
  }
  // The log also contains the requests from the setup above, so the final check counts from here.
  const before = (await getSentActions(service)).length
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Connections')
  const links = getPanel(page).getByRole('button', { name: /^Remove link to/ })
  const getLinkLabels = () =>
    links.evaluateAll((all) => all.map((it) => it.getAttribute('aria-label')))
  await expect(links).toHaveCount(3)
  const [first, , third] = await getLinkLabels()
  await service.stageResponse(ACTIONS, {
    hold: 'first',
    status: 500,
    body: { message: 'Not now.' },
  })
  // The link disappears before the service has answered, and the next one takes its place.
  // Pressing again therefore has to remove the second link, not repeat the first removal.
  const pressAgain = await clickWithoutWaitingForResponse(links.first())
  await expect(links).toHaveCount(2)
  await pressAgain()
  await expect.poll(getLinkLabels).toEqual([third])
  await service.release('first')
  await expect(getPanel(page).getByRole('alert')).toContainText('Not now.')
  // The first removal failed, so its link returns to its old place. The second removal was sent
  // all the same.
  await expect.poll(getLinkLabels).toEqual([first, third])
  await expect.poll(() => getSentActions(service)).toHaveLength(before + 2)
})

test('a goal’s support settings that are changed during a save are saved afterwards', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Check-ins')
  await getPanel(page).getByLabel('Check-in preference').selectOption('briefings')
  const save = getPanel(page).getByRole('button', { name: 'Save support settings' })
  await service.stageResponse(ACTIONS, { hold: 'settings' })
  const saveAgain = await clickWithoutWaitingForResponse(save)
  // This change comes after the first request was sent, so it can only reach the service through a
  // second one.
  await getPanel(page).getByRole('checkbox', { name: 'Suggestions' }).press('Space')
  await saveAgain()
  await service.release('settings')
  await expect.poll(() => getSentActions(service)).toHaveLength(2)
  const [first, second] = (await getSentActions(service)).map(({ data }) => data)
  // The first request holds the settings as they were at the first click. The second has the added
  // suggestion as well.
  expect(first).toMatchObject({ mode: 'briefings', help: ['check_in'] })
  expect(second).toMatchObject({ mode: 'briefings', help: ['check_in', 'suggestions'] })
  // Leaving opens no dialog, which shows that the panel counts nothing as unsaved after the second
  // save.
  await clickInPanel(page, 'All goals')
  await expect(save).toBeHidden()
  expect(dialogTexts).toEqual([])
})

test('the quiet hours for a goal’s check-ins can be selected by typing a time', async ({
  page,
}) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Check-ins')
  await getPanel(page).getByLabel('Check-in preference').selectOption('scheduled')
  const start = getPanel(page).getByLabel('Quiet hours start')
  // “11” alone selects 11 AM, while the full text must get past that option to 11 PM, whose value
  // is 23.
  for (const [keys, hour] of [
    ['11', '11'],
    ['11:00 PM', '23'],
  ] as const) {
    // Starting from another time ensures that the expected value comes from the typing and isn't
    // left over from the previous round.
    await start.selectOption('10:00 AM')
    await start.focus()
    await page.keyboard.type(keys)
    await expect(start).toHaveValue(hour)
    await page.keyboard.press('Tab')
  }
})

test('a goal is read-only while it is being deleted', async ({ page, service }) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Steps (')
  const note = getPanel(page).getByRole('textbox', { name: 'Progress note' })
  const question = getPanel(page).getByRole('group', { name: 'Delete goal' })
  await clickInPanel(page, 'Delete goal')
  // The fields are still editable, because the deletion isn't confirmed yet. Saving a completed
  // step doesn't disable them, either.
  await service.stageResponse(ACTIONS, { hold: 'tick' })
  await getPanel(page).getByRole('checkbox', { name: 'Complete' }).first().press('Space')
  // `fill` would wait until the field is editable, and so hide a blocked field. Plain key presses
  // show what happens to a user's typing at this moment.
  await note.focus()
  await page.keyboard.type('Early')
  await expect(note).toHaveValue('Early')
  await note.clear()
  await service.release('tick')
  // The deletion is confirmed only after the step's save has finished, so that the next staged
  // response goes to the deletion.
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeEnabled()
  await service.stageResponse(ACTIONS, { hold: 'deletion', status: 500 })
  // The first click only opened the question. This one confirms it and sends the request, and from
  // then on typing has no effect.
  await clickInPanel(page, 'Delete goal')
  await note.focus()
  await page.keyboard.type('Too late')
  await expect(note).toHaveValue('')
  await service.release('deletion')
  // The deletion failed, so the goal still exists and its fields must accept text again.
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  await note.focus()
  await page.keyboard.type('Still here')
  await expect(note).toHaveValue('Still here')
})

test('instructions for a goal’s tool are kept when the user selects another tool', async ({
  page,
}) => {
  await openGoal(page, CUSTOMERS)
  await expandSection(page, 'Connections')
  await expandSection(page, 'Tools & Research References')
  await clickInPanel(page, 'Browse available tools')
  const tool = getPanel(page).getByLabel('Tool', { exact: true })
  const use = getPanel(page).getByLabel('Use for this goal')
  const words = getPanel(page).getByRole('textbox', { name: 'How should this help your goal?' })
  await tool.selectOption({ index: 1 })
  await use.selectOption({ index: 1 })
  await words.fill('Tell me who hasn’t answered.')
  await tool.selectOption({ index: 2 })
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await clickInPanel(page, 'All goals')
  // The words belong to the tool that is no longer selected, but they still count as an unsaved
  // edit.
  expect(dialogTexts).toEqual(['Discard your unsaved goal edits?'])
  await use.selectOption({ index: 1 })
  await expect(words).toHaveValue('Tell me who hasn’t answered.')
})

test('leaving a goal during a save waits for the save, and then shows the list of goals', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await clickInPanel(page, 'Edit goal details')
  const name = getPanel(page).getByRole('textbox', { name: 'Goal name' })
  await name.fill('Win twelve customers')
  await service.stageResponse(ACTIONS, { hold: 'slow' })
  await clickInPanel(page, 'Save goal')
  await clickInPanel(page, 'All goals')
  // The click on “All goals” is remembered, not refused: the form stays until the save is done,
  // and then the list appears without another click.
  await expect(name).toBeVisible()
  await service.release('slow')
  await expect(getPanel(page).getByText('Goal saved.')).toBeVisible()
  await expect(getPanel(page).getByRole('button', { name: 'Add goal' })).toBeVisible()
})

test('a number entered in a goal is added to the log of its plan, and the goal and the plan link to each other', async ({
  page,
}) => {
  await openGoal(page, TRAINING)
  const reading = getPanel(page).getByLabel('Reading to add to your Plan log')
  const edit = getPanel(page).getByRole('button', { name: 'Edit goal details' })
  await reading.fill('3')
  // The reading is what counts as an unsaved edit. Once it is cleared, the details can be edited
  // again, although a unit was entered.
  await getPanel(page).getByLabel('Reading unit').fill('days')
  await expect(edit).toBeDisabled()
  await reading.fill('')
  await expect(edit).toBeEnabled()
  await reading.fill('4')
  await clickInPanel(page, 'Save update')
  // 4 is added to the 5.5 hours already logged, which gives 9.5. The “days” entered with the
  // cleared reading had no influence.
  await expect(getPanel(page).getByText('9.5 hours').first()).toBeVisible()
  await clickInPanel(page, 'Open source Plan')
  const plans = page.getByRole('region', { name: 'Plans', exact: true })
  await expect(plans.getByText('Net change: 9.5 hours')).toBeVisible()

  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await plans.locator('summary').filter({ hasText: 'Plan details' }).click()
  // An unsaved change in the plan is needed here, since it is what makes the link back to the goal
  // ask first.
  await plans.getByLabel('Tags').fill('wind')
  await plans.getByRole('button', { name: TRAINING }).click()
  await expect(getPanel(page).getByRole('heading', { name: TRAINING })).toBeVisible()
  expect(dialogTexts).toEqual(['Discard unsaved Plan changes and open the Goal?'])
})

test('if progress on a goal is saved again after a lost response, it’s counted only once', async ({
  page,
  service,
}) => {
  // The fake clock must be installed before the page loads, so that the page's timers run on it.
  await page.clock.install()
  await openGoal(page, TRAINING)
  const reading = getPanel(page).getByLabel('Reading to add to your Plan log')
  await reading.fill('4')
  await service.stageResponse(ACTIONS, { hold: 'reading', lose: true })
  await clickInPanel(page, 'Save update')
  await clickInPanel(page, 'All goals')
  await service.release('reading')
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  // Two minutes pass. The goal and the reading must survive whatever the page does on a timer in
  // the meantime.
  await page.clock.fastForward('02:00')
  await expect(reading).toHaveValue('4')
  await clickInPanel(page, 'Save update')
  await expect(reading).toHaveValue('')
  await expect(getPanel(page).getByText('9.5 hours').first()).toBeVisible()
  const [first, second] = await getSentActions(service)
  // The repeated request carries the same ID, so the service can recognise it. Counted twice, the
  // reading would give 13.5 hours instead of 9.5.
  expect(second?.client_request_id).toBe(first?.client_request_id)
})

test('if creating one of several items related to a goal fails, the others are still created', async ({
  page,
  service,
}) => {
  await openGoal(page, 'Train two people to lead a crew')
  await expandSection(page, 'Connections')
  await expandSection(page, 'Create related work')
  await getPanel(page).getByLabel('Create a Plan').check()
  await getPanel(page).getByLabel('Add Daily Task: Let them write the quote').check()
  // The wildcards stand for the IDs in the path, which aren't known yet. Only one of the two runs
  // fails, and the message shows that it is the plan's.
  await service.stageResponse('POST /api/goals/*/outputs/*/run', {
    status: 500,
    body: { message: 'The plan could not be made.' },
  })
  await clickInPanel(page, 'Create selected items')
  await expect(getPanel(page).getByRole('alert')).toHaveText('The plan could not be made.')
  await expect(getPanel(page).getByText('Supporting work · Linked')).toHaveCount(1)
  // Only the failed item is run again. The number of linked items goes from 1 to 2, and the check
  // below shows that the retry left a single plan.
  await clickInPanel(page, 'Retry this item')
  await expect(getPanel(page).getByText('Supporting work · Linked')).toHaveCount(2)
  const { plans } = await service.request<{ plans: { name: string }[] }>(
    'GET /api/plans?status_filter=all',
  )
  expect(plans.filter(({ name }) => name === 'Train two people to lead a crew')).toHaveLength(1)
})

test('deleting a goal asks for confirmation and can be undone', async ({ page }) => {
  await openGoals(page)
  await getPanel(page).getByText(CUSTOMERS).hover()
  await clickInPanel(page, `Options for ${CUSTOMERS}`)
  await page.getByRole('menuitem', { name: `Delete ${CUSTOMERS}` }).click()
  // The search is limited to the question, so that it can't click another button with the same
  // name.
  await getPanel(page)
    .getByRole('group', { name: 'Delete goal' })
    .getByRole('button', { name: 'Delete goal' })
    .click()
  await clickInPanel(page, 'Restore goal')
  await expect(getPanel(page).getByLabel('Status')).toHaveText('Active')
  await clickInPanel(page, 'All goals')
  await expect(getPanel(page).getByRole('button', { name: CUSTOMERS, exact: true })).toBeVisible()
})

test('the content of goals isn’t sent to the assistant automatically', async ({
  page,
  service,
}) => {
  await openGoal(page, CUSTOMERS)
  await getPanel(page).getByRole('textbox', { name: 'Progress note' }).fill('Dunmore pays late')
  await sendMessage(page, 'Hello')
  const getSentTexts = async () =>
    JSON.stringify([
      await service.getRequests('POST /api/v2/chat/send'),
      await service.getRequests('POST /api/panel-observations'),
    ])
  // This waits until something about the goals has been sent. Without it, the next check could
  // pass merely because the log was still empty.
  await expect.poll(getSentTexts).toContain('Goals are private.')
  // The pattern includes words from the goal's title and from the note that was typed but never
  // saved.
  expect(await getSentTexts()).not.toMatch(/new customers|Dunmore|property managers/)
})

test('the goals panel is accessible', async ({ page }) => {
  const expectNoViolations = async () => {
    expect(await getAccessibilityViolations(page, '[aria-label="Goals"]')).toEqual([])
  }
  await openGoals(page)
  // The list must have loaded, or the check would examine a panel without any goals.
  await expect(getPanel(page).getByRole('button', { name: CUSTOMERS, exact: true })).toBeVisible()
  await expectNoViolations()
  await clickInPanel(page, TRAINING)
  // The content of a closed section is hidden and would be left out of the check, so the sections
  // are opened first.
  for (const section of ['Steps (', 'Connections', 'Check-ins', 'Update history'])
    await expandSection(page, section)
  await expectNoViolations()
})
