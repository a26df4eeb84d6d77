import { expect, test } from './app.ts'
import { openToolFromMenu, clickButton } from './user.ts'

test('other AI models can give a second opinion on an answer, and their summary is put into the message field', async ({
  page,
  service,
}) => {
  await service.signIn({ role: 'staff' })
  await page.goto('/')
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('Which of our quotes are open?')
  await field.press('Enter')
  const openButton = page.getByRole('button', { name: 'Get second opinion from other AI models' })
  await openButton.press('Enter')
  const panel = page.getByRole('complementary', { name: 'Second Opinion' })
  await expect(panel.getByText('Which of our quotes are open?')).toBeVisible()
  // The conversation must make room for the panel.
  await page.getByRole('button', { name: 'Choose the model' }).click({ trial: true })
  // “our quotes” refers to an earlier message, so the full context is selected.
  await expect(panel.getByRole('radio', { name: 'Full Context' })).toBeChecked()
  await panel.getByText('Quick Check').click()
  await panel.getByRole('button', { name: 'Use Full Context?' }).click()

  await panel.getByRole('checkbox', { name: 'Deep' }).check()
  await panel.getByRole('checkbox', { name: 'Quick' }).check()
  await service.stageResponse('POST /api/chat/second-opinion', { status: 500 })
  const ask = panel.getByRole('button', { name: 'Get Second Opinions (2)' })
  await ask.click()
  await expect(panel).toContainText('Failed to fetch second opinions. Please try again.')
  const inject = panel.getByRole('button', { name: 'Inject into Chat' })
  await expect(inject).toBeDisabled()
  await panel.getByRole('button', { name: 'Try again' }).click()

  await ask.click()
  await expect(panel.getByText('The point, The order +2 more')).toBeVisible()
  await panel.getByRole('button', { name: 'Full review' }).click()
  await expect(panel.getByText('It starts with what matters most')).toBeVisible()
  const [, sent] = await service.getRequests('POST /api/chat/second-opinion')
  expect(sent?.body).toMatchObject({
    question: 'Which of our quotes are open?',
    original_model: 'balanced',
    reviewer_models: ['deep', 'quick'],
    include_context: true,
  })
  await inject.click()
  await expect(panel).toBeHidden()
  await expect(field).toBeFocused()
  await expect(field).toHaveValue(/^📋 \*\*Second Opinion Review\*\*\n\nI asked 2 other AI models/)

  // Earlier reviews must be kept, and reviews that arrive after the panel was closed must be shown,
  // too.
  await openButton.click()
  await expect(panel.getByRole('heading', { name: 'REVIEWS' })).toBeVisible()
  await panel.getByRole('button', { name: 'Ask others' }).click()
  await panel.getByRole('checkbox', { name: 'Deep' }).check()
  await service.stageResponse('POST /api/chat/second-opinion', { body: { reviews: [] } })
  await panel.getByRole('button', { name: 'Get Second Opinion (1)' }).click()
  await expect(panel.getByRole('alert')).toContainText('None of the reviewers responded.')
  await page.keyboard.press('Escape')
  await openButton.click()
  await expect(panel.getByText('The point, The order +2 more')).toBeVisible()
  await panel.getByRole('button', { name: 'Ask others' }).click()
  await panel.getByRole('checkbox', { name: 'Deep' }).check()
  await service.stageResponse('POST /api/chat/second-opinion', { hold: 'late' })
  await panel.getByRole('button', { name: 'Get Second Opinion (1)' }).click()
  await page.keyboard.press('Escape')
  await expect(panel).toBeHidden()
  await openButton.click()
  await expect(panel.getByText('Consulting other AI models...')).toBeVisible()
  await service.release('late')
  await expect(panel.getByRole('heading', { name: 'REVIEWS' })).toBeVisible()

  // The summary has cost credits, so it must be kept after a reload.
  await inject.click()
  await page.reload()
  await expect(field).toHaveValue(/^📋 \*\*Second Opinion Review\*\*/)
})

test('if a tool and a second opinion are both open, the one that was opened last is on top', async ({
  page,
}) => {
  await page.goto('/?openDailyTasks=1')
  const add = page.getByPlaceholder('Add a task...')
  await add.click()
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('demo json')
  await field.press('Enter')
  await page.getByRole('button', { name: 'Get second opinion from other AI models' }).click()
  const panel = page.getByRole('complementary', { name: 'Second Opinion' })
  await panel.getByRole('checkbox', { name: 'Deep' }).check()

  await openToolFromMenu(page, 'MY WORKSPACE', 'Daily Tasks')
  await add.click()
})

test('a second opinion shows only the beginning of a table in the original answer until it is expanded', async ({
  page,
  service,
}) => {
  const rows = Array.from({ length: 8 }, (_, index) => `| Customer ${index + 1} | Slate |`)
  const message = ['| Customer | Roof |', '| --- | --- |', ...rows].join('\n')
  const messages = [{ id: 1, role: 'assistant', message, created_at: '2026-12-01T08:00:00Z' }]
  const body = { thread: { id: 1 }, messages, feedback: {}, followup_runs: [] }
  await service.stageResponse('GET /api/chat/history', { times: 9, body })
  await page.goto('/v2/chat?thread=1')
  await clickButton(page, 'Get second opinion from other AI models')
  const panel = page.getByRole('complementary', { name: 'Second Opinion' })
  const lastRow = panel.getByText('Customer 8')
  await expect(panel.getByText('Customer 1', { exact: true })).toBeInViewport()
  await expect(lastRow).not.toBeInViewport()
  await clickButton(panel, 'Expand original answer')
  await expect(lastRow).toBeInViewport()
})

test('on a phone, a second opinion that loads late doesn’t cover a tool that was opened in the meantime', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  let releaseCode = () => {}
  const codeRelease = new Promise<void>((resolve) => (releaseCode = resolve))
  await page.route('**/assets/SecondOpinionPanel*.js', (route) =>
    codeRelease.then(() => route.continue()),
  )
  await page.goto('/')
  await page.getByRole('textbox', { name: 'Message' }).fill('demo json')
  await clickButton(page, 'Send message')
  await clickButton(page, 'Get second opinion from other AI models')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Files')
  const file = page.getByRole('button', { name: 'More actions for harbor-street.svg' })
  await file.click({ trial: true })
  releaseCode()
  const panel = page.getByRole('complementary', { name: 'Second Opinion' })
  await expect(panel).toBeAttached()
  await file.click({ trial: true })
  await clickButton(page, 'Close My Files')
  await clickButton(panel, 'Chat')
})
