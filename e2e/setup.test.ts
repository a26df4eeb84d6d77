/*
 * Takes new users through the setup dialog and the remaining steps on the start page, using the
 * interface as they would. Each test first prepares the account through `service`, then loads the
 * page. Staged responses fail or are held until released, which lets the tests look at the app
 * while a save is pending or after it has failed. Requests recorded by the service show what was
 * finally saved.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { clickButton, sendMessage } from './user.ts'

/**
 * The setup dialog opens for a user whose progress is null.
 */
const NEWCOMER = { user: { getting_started_progress: null } }
/**
 * Locators are resolved anew at each use, so those built on this one keep working after a reload.
 */
const getWizard = (page: Page) => page.getByRole('dialog', { name: 'Set Up Quorvin' })
const clickContinue = (page: Page) =>
  getWizard(page).getByRole('button', { name: 'Continue' }).click()
const getHeading = (page: Page, name: string) => getWizard(page).getByRole('heading', { name })

test('a new user can complete the setup and send a first message, and the setup doesn’t appear again', async ({
  page,
  service,
}) => {
  await service.signIn(NEWCOMER)
  // The two overrides have different fates: the check of the last save expects the font to survive
  // the choice of a theme, but not the accent color.
  const theme_overrides = { accent: '#ff0000', _font_family: 'inter' }
  await service.request('PUT /api/account-settings', { theme_overrides })
  await page.goto('/')
  await expect(getHeading(page, 'Welcome, Maya!')).toBeVisible()
  // Enter must not end the setup right after it has started.
  await expect(page.getByRole('button', { name: 'Finish later' })).not.toBeFocused()
  // The second click must not save the step that appears after the first one.
  await getWizard(page).getByRole('button', { name: 'Get started' }).dblclick()
  await getWizard(page).getByRole('button', { name: 'Next persona' }).click()
  await clickButton(page, 'Choose Veyla')
  await clickContinue(page)
  await clickButton(page, 'Legal / Law')
  // Choosing an industry also fills in a specialty, so the user can continue without typing one.
  await expect(getWizard(page).getByLabel('Specialty')).not.toHaveValue('')
  // Another industry can't be selected during the save, because it wouldn't be saved.
  await service.stageResponse('PUT /api/account-settings', { hold: 'the trade' })
  await clickContinue(page)
  // The save is still held here, so this click must leave the earlier choice pressed.
  await clickButton(page, 'Real Estate')
  await expect(getWizard(page).getByRole('button', { name: 'Legal / Law' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
  await service.release('the trade')
  await clickButton(page, 'Manage clients & work')
  await clickContinue(page)
  // The checkbox is ticked and locked, so the user sees that this entry is included but can't
  // remove it.
  const companies = getWizard(page).getByRole('checkbox', { name: 'Client Companies' })
  await expect(companies).toBeChecked()
  await expect(companies).toBeDisabled()

  // After a reload, the setup continues at the same step.
  await page.reload()
  await expect(getHeading(page, 'Your tools, your starting point')).toBeVisible()
  await expect(companies).toBeChecked()
  await clickContinue(page)
  await clickButton(page, 'Light Mode')
  await getWizard(page).getByText('Footer background').click()
  await clickContinue(page)
  // Moves through the tabs by keyboard, starting from the one named 'Basic'.
  await getWizard(page).getByRole('tab', { name: 'Basic' }).press('ArrowRight')
  await clickContinue(page)
  await expect(getHeading(page, 'Choose Your Starting Model')).toBeVisible()
  await clickContinue(page)
  await expect(getWizard(page).getByText('Veyla', { exact: true })).toBeVisible()
  await clickButton(page, 'Launch Quorvin')

  // The dialog must be gone from the document, not just hidden.
  await expect(getWizard(page)).toHaveCount(0)
  await clickButton(page, 'Continue setup')
  await clickButton(page, 'Make it yours')
  await expect(page.getByText('Describe your services')).toBeVisible()
  await sendMessage(page, 'Hello')
  // The industry step saved to the same path, so only the last recorded request is compared. If
  // there were none, `look` would be undefined and the comparison would fail.
  const [look] = (await service.getRequests('PUT /api/account-settings')).slice(-1)
  expect(look?.body).toEqual({
    theme_preset: 'light_clean',
    // The custom accent color is removed, because it would override the color of the theme.
    theme_overrides: { _font_family: 'inter', _assistant_bubble_mode: 'visible' },
    interface_shape: 'rounded',
    chrome_bars: 'footer_only',
  })
  await page.reload()
  // Waits until the app is displayed. Without this, the count of 0 below could pass on a page that
  // hasn't rendered yet.
  await expect(page.getByRole('button', { name: 'Open conversations' })).toBeVisible()
  await expect(getWizard(page)).toHaveCount(0)
})

test('a new user can skip the setup if the service returns errors', async ({ page, service }) => {
  await service.signIn(NEWCOMER)
  // The high count keeps the errors coming through repeated requests, so the setup can't recover
  // by itself.
  await service.stageResponse('POST /api/getting-started/onboarding', { status: 500, times: 99 })
  await service.stageResponse('GET /api/account-settings', { status: 500, body: {}, times: 99 })
  await page.goto('/')
  await expect(getWizard(page).getByText('Account setup is unavailable.')).toBeVisible()
  await clickButton(page, 'Get started')
  await expect(getWizard(page).getByRole('button', { name: 'Continue' })).toBeDisabled()
  // This clears both staged errors, and the next line restores only the one for the progress.
  // Trying again can therefore load the settings, while saving the progress still fails.
  await service.clearStagedResponses()
  await service.stageResponse('POST /api/getting-started/onboarding', { status: 500, times: 99 })
  await getWizard(page).getByRole('button', { name: 'Try again' }).click()
  await clickContinue(page)
  await expect(getHeading(page, 'Choose Your AI’s Knowledge Focus')).toBeVisible()
  // The first click reports that the progress couldn't be saved and keeps the dialog open. The
  // second one leaves anyway, so a failing service can't trap the user.
  await clickButton(page, 'Finish later')
  await expect(getWizard(page).getByText('Your setup progress could not sync.')).toBeVisible()
  await clickButton(page, 'Finish later')
  await expect(getWizard(page)).toHaveCount(0)
})

test('a new user can skip the setup if the service doesn’t respond', async ({ page, service }) => {
  // Installed before the page loads, so that the app's timers use the controlled clock from the
  // start.
  await page.clock.install()
  await service.signIn(NEWCOMER)
  await page.goto('/')
  await clickButton(page, 'Get started')
  await page.clock.runFor(1000)
  await clickButton(page, 'Next persona')
  await clickButton(page, 'Choose Veyla')
  // This response is never released, so the save remains unanswered for the rest of the test.
  await service.stageResponse('PUT /api/account-settings', { hold: 'slow' })
  await clickContinue(page)
  // Runs the page's timers through eight seconds without a real wait of that length. The way out
  // of the pending save is used after that.
  await page.clock.runFor(8000)
  await clickButton(page, 'Finish setup later')
  await clickButton(page, 'Leave anyway')
  await expect(getWizard(page)).toHaveCount(0)
})

test('the remaining setup steps can be completed later on the start page', async ({
  page,
  service,
}) => {
  // Ends the setup through the API, so the test can begin with the steps on the start page.
  await service.request('POST /api/getting-started/onboarding', {
    event: 'finish',
    step: 8,
    visible: true,
  })
  await service.request('PUT /api/dashboard/preferences', { quick_template: 'simple_updates' })
  await page.goto('/')
  await clickButton(page, 'Continue setup')
  await clickButton(page, 'Put Quorvin to work')
  await clickButton(page, 'Have something remembered')
  // Without `times`, the error applies to one request. The second click on the same button meets
  // the held response instead.
  await service.stageResponse('POST /api/getting-started/complete', { status: 500 })
  await clickButton(page, 'Ask Quorvin')
  await expect(page.getByText('That step could not be saved. Please try it again.')).toBeVisible()
  await service.stageResponse('POST /api/getting-started/complete', { hold: 'the mark' })
  await clickButton(page, 'Ask Quorvin')
  const message = page.getByRole('textbox', { name: /message/i })
  // The suggested text appears while the step is still being saved, so the user can already edit
  // it.
  await expect(message).toHaveValue(/^Remind me tomorrow/)
  // The user replaces the text before the response arrives.
  await message.fill('Call Ann')
  // The new step count shows that the app has handled the response. Only then does the unchanged
  // text prove that a late response doesn't overwrite what the user typed.
  await service.release('the mark')
  await expect(page.getByText('5 of 11 setup steps complete.')).toBeVisible()
  await expect(message).toHaveValue('Call Ann')
  await clickButton(page, 'Dismiss')
  await expect(page.getByText('Getting Started', { exact: true })).toHaveCount(0)
})
