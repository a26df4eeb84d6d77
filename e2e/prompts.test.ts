import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { sendMessage } from './user.ts'

const getMessageField = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const getPromptLibrary = (page: Page) => page.getByRole('dialog', { name: 'Prompt Library' })

async function openPromptLibrary(page: Page) {
  await page.getByRole('button', { name: 'Add or do something' }).click()
  await page.getByRole('menuitem', { name: 'Prompt Library' }).click()
}

test('a prompt from the Prompt Library can be added below unsent text, or sent directly without losing that text', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /settings/integrations', { hold: 'tools' })
  await page.goto('/')
  await getMessageField(page).fill('The van needs')
  await openPromptLibrary(page)
  const search = getPromptLibrary(page).getByRole('searchbox', { name: 'Search prompts and tools' })
  await expect(search).toBeFocused()
  await expect(getPromptLibrary(page)).toContainText(
    'Checking which connected tools are available…',
  )
  const slack = getPromptLibrary(page).getByRole('button', { name: /^Slack \d/ })
  await expect(slack).toBeHidden()
  const getFirstGroupTop = () =>
    getPromptLibrary(page)
      .locator('section')
      .first()
      .evaluate((group: HTMLElement) => group.offsetTop)
  const place = await getFirstGroupTop()
  await service.release('tools')
  await expect(slack).toHaveAttribute('aria-expanded', 'false')
  expect(await getFirstGroupTop(), 'the prompts don’t move').toBe(place)
  await slack.press('Enter')

  await search.fill('set a rem')
  await search.press('Enter')
  await getPromptLibrary(page).getByRole('button', { name: 'Set a reminder' }).click()
  await expect(getPromptLibrary(page)).toBeHidden()
  await expect(getMessageField(page)).toBeFocused()
  await expect(getMessageField(page)).toHaveValue(
    'The van needs\nRemind me to [what to do] on [date] at [time].',
  )
  await page.keyboard.type('renew the tax disc')
  await expect(getMessageField(page)).toHaveValue(/Remind me to renew the tax disc on \[date\]/)

  // The groups stay expanded when the library is reopened, but the search is cleared.
  await openPromptLibrary(page)
  await expect(slack).toHaveAttribute('aria-expanded', 'true')
  await getPromptLibrary(page).getByRole('button', { name: 'Show my tasks' }).click()
  const messages = page.getByRole('region', { name: 'Messages' })
  await expect(messages.getByText('What is on my task list today?')).toBeVisible()
  await expect(getMessageField(page)).toHaveValue(/^The van needs\nRemind me to renew/)

  await service.clearStagedResponses()
})

test('the assistant can open the Prompt Library, which hides prompts for tools whose connection can’t be checked', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await service.stageResponse('GET /settings/integrations', { status: 500 })
  await service.stageResponse('GET /api/profile/provider-connections', { status: 500 })
  await sendMessage(page, 'open the prompt library')
  await expect(getPromptLibrary(page)).toContainText('Connected-tool prompts could not be verified')
  await getPromptLibrary(page).getByRole('searchbox').fill('slack')
  await expect(getPromptLibrary(page).getByRole('button', { name: /^Slack \d/ })).toBeHidden()
  await getPromptLibrary(page).getByRole('searchbox').fill('market intelligence')
  await expect(getPromptLibrary(page)).toContainText('No verified prompts match that search.')
  await page.keyboard.press('Escape')
  await expect(getPromptLibrary(page)).toBeHidden()
})

test('on a phone, a prompt from the Prompt Library can be previewed before it is used', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 800 })
  await page.goto('/')
  await openPromptLibrary(page)
  const card = getPromptLibrary(page)
    .getByRole('article')
    .filter({ hasText: 'Find an earlier conversation' })
  await card.getByText('Preview prompt').click()
  await expect(card.getByText('Find the conversation in which')).toBeVisible()
  await card.getByRole('button', { name: 'Edit first' }).click()
  await expect(getMessageField(page)).toHaveValue(
    'Find the conversation in which we talked about [topic].',
  )
})

test('while an answer is being written, the Prompt Library can be searched, but its prompts can’t be used', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo details')
  await openPromptLibrary(page)
  await getPromptLibrary(page).getByRole('searchbox').fill('my tasks')
  const prompt = getPromptLibrary(page).getByRole('button', { name: 'Show my tasks' })
  await expect(prompt).toBeDisabled()
  await expect(getPromptLibrary(page)).toContainText(
    'You can use these as soon as the answer is complete.',
  )
  // `finishJobs` only completes jobs that have already started, so try again.
  await expect(async () => {
    await service.finishJobs()
    await expect(prompt).toBeEnabled({ timeout: 1000 })
  }).toPass()
})
