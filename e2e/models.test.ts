/*
 * Drives the AI model chooser through the browser while the service fixture stages answers and
 * records requests. Both tests first open the models section, then pick an entry from the menu of
 * the button that names the current model. One test follows a choice into the chat request and
 * then replaces it from the service side. The other makes saving fail and checks where the error
 * appears.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, sendMessage } from './user.ts'

const getModelButton = (page: Page) => page.getByRole('button', { name: /^Choose AI model: / })

async function openModelSection(page: Page) {
  await page.getByRole('button', { name: 'Open tools and settings' }).click()
  const section = page.getByRole('button', { name: 'MODELS', exact: true })
  // A click toggles the section, so clicking one that is already open would close it.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}

async function selectModel(page: Page, name: string) {
  await getModelButton(page).click()
  await page.getByRole('menuitemradio', { name }).click()
}

test('the selected AI model answers, and a selection made on another device is applied', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openModelSection(page)
  await expect(getModelButton(page)).toHaveText('Balanced')
  await selectModel(page, 'Thorough')
  await expect(getModelButton(page)).toHaveText('Thorough')
  await page.keyboard.press('Escape')
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('demo json')
  await field.press('Enter')
  await expect(page.getByRole('region', { name: 'Messages' })).toContainText(
    'The crew is on Oak Lane',
  )
  // Only the newest chat request counts. The label is “Thorough”, but the value sent with it is
  // lower case.
  const sent = (await service.getRequests('POST /api/v2/chat/send')).at(-1)?.body
  expect(sent).toContainEqual(['model', 'thorough'])

  // The model was changed on another device. This window loads the change when it gets the focus.
  await service.stageResponse('GET /api/user/model-preference', { body: { model: 'deep' } })
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await openModelSection(page)
  await expect(getModelButton(page)).toHaveText('Deep')
})

test('selecting an AI model shows an error if the selection can’t be saved', async ({
  page,
  service,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  await openModelSection(page)
  await service.stageResponse('POST /api/user/preference', { status: 500 })
  await selectModel(page, 'Quick')
  const sentence = 'Model selection could not be saved. Please try selecting it again.'
  await expect.poll(() => dialogTexts).toEqual([sentence])
  // Sending a message with an unsaved choice tries to save it again. This second failure puts the
  // error in place of the answer; the next message meets no staged failure and is answered.
  await service.stageResponse('POST /api/user/preference', { status: 500 })
  await sendMessage(page, 'demo json')
  await expect(page.getByRole('article').last()).toContainText(sentence)
  await sendMessage(page, 'demo json')
  await expect(page.getByRole('article').last()).toContainText('The crew is on Oak Lane')
})
