/*
 * Drives the account settings in a real browser, from opening a tab to what the saved settings
 * change in the chat. The `service` fixture stands behind the page: tests stage its next answers,
 * hold some back until `release`, and read the requests it received. An answer has to be staged
 * before the action that asks for it. Most tests check both sides, what the page shows and what
 * the last `PUT` contained.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, openToolFromMenu, waitForFrames } from './user.ts'

/**
 * Opens the settings by URL, which loads the page anew and so drops any unsaved input.
 */
const openSettingsTab = (page: Page, tab: string) => page.goto(`/?openAccountSettings=1&tab=${tab}`)
const getSaveButton = (page: Page) => page.getByRole('button', { name: 'Save Changes' })
const getSavedNotice = (page: Page) => page.getByText('✓ Saved')
/**
 * Finds a card by the button that bears the persona's name. Without `exact`, a button that merely
 * contains the name would match too.
 */
const getPersonaCard = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('button', { name, exact: true }) })

test('a persona’s voice can be previewed, and the assistant uses the saved persona in the chat', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openToolFromMenu(page, 'SETTINGS & ACCOUNT', 'System Settings')

  // Holding the answer keeps the preview in its loading state for as long as the test needs to
  // look at it.
  await service.stageResponse('POST /api/voice/speak', { hold: 'voice' })
  await getPersonaCard(page, 'Tarsen').getByRole('button', { name: 'Hear voice' }).click()
  await expect(
    getPersonaCard(page, 'Tarsen').getByRole('button', { name: 'Loading…' }),
  ).toBeVisible()
  // Choosing a nickname on another card gives up the pending preview: Tarsen's button returns to
  // “Hear voice” although the answer is still held.
  await getPersonaCard(page, 'Veyla').getByRole('combobox').selectOption('Vey')
  await expect(
    getPersonaCard(page, 'Tarsen').getByRole('button', { name: 'Hear voice' }),
  ).toBeVisible()
  // The answer to the abandoned preview is let go only now, and must not get in the way of the
  // next one.
  await service.release('voice')
  await getPersonaCard(page, 'Veyla').getByRole('button', { name: 'Hear voice' }).click()
  await expect(getPersonaCard(page, 'Veyla').getByRole('button', { name: 'Stop' })).toBeVisible()
  await getPersonaCard(page, 'Veyla').getByRole('button', { name: 'Stop' }).click()
  // Tarsen's preview was requested as well, so only the last request counts. The spoken text uses
  // the nickname, while `voice` and `persona` keep the persona's id.
  expect((await service.getRequests('POST /api/voice/speak')).at(-1)?.body).toMatchObject({
    text: expect.stringContaining("I'm Vey."),
    voice: 'veyla',
    persona: 'veyla',
  })

  // The button with the name selects the persona. The question below it already uses the nickname,
  // before anything is saved.
  await getPersonaCard(page, 'Veyla').getByRole('button', { name: 'Veyla', exact: true }).click()
  const level = page.getByLabel('How proactive should Vey be?')
  await level.selectOption('5 — Highly proactive')
  await getSaveButton(page).click()
  await expect(getSavedNotice(page)).toBeVisible()
  // The request also carries what this test never touched, such as Quorvin's level of 3 and the
  // custom persona's preset. Changing one level must not drop the others.
  expect((await service.getRequests('PUT /api/account-settings')).at(-1)?.body).toMatchObject({
    persona: 'veyla',
    persona_name_mode: 'nickname',
    persona_proactivity: { quorvin: 3, veyla: 5 },
    custom_persona: { flavor_preset_id: 'neutral' },
  })
  await expect(page.getByPlaceholder('Message Vey…')).toBeVisible()
  // Up to here the name could come from the page's own state. After a reload it can only come from
  // what was saved.
  await page.reload()
  await expect(page.getByPlaceholder('Message Vey…')).toBeVisible()
})

test('a custom persona can be created from a flavor preset, edited and saved', async ({
  page,
  service,
}) => {
  await openSettingsTab(page, 'persona')
  const editor = page.getByRole('region', { name: 'Custom persona' })
  await editor.getByText('Personal flavor presets').click()
  await editor.getByLabel('Starting flavor').selectOption('The Builder')
  // Selecting a flavor isn't enough: it reaches the draft only through this button.
  await editor.getByRole('button', { name: 'Apply preset' }).click()
  await expect(editor.getByText('The Builder applied to this draft.')).toBeVisible()
  await editor.getByText('Identity & voice').click()
  await editor.getByRole('textbox', { name: 'Name', exact: true }).fill('Hammer')
  await editor.getByText('Reactions & individual flavor').click()
  const interests = editor.getByLabel(/^Interests/)
  // Typing goes on after a comma, key by key. A field that split and rejoined its list at each key
  // would lose the comma or the space. The text must stay “ladders, nails”, and become the list
  // `ladders`, `nails` only in the request.
  await interests.fill('ladders,')
  await interests.pressSequentially(' nails')
  await expect(interests).toHaveValue('ladders, nails')
  // Makes the draft the selected persona, which is why the request below says `custom`.
  await editor.getByRole('button', { name: 'Use this persona' }).click()
  await getSaveButton(page).click()
  await expect(page.getByPlaceholder('Message Hammer…')).toBeVisible()
  expect((await service.getRequests('PUT /api/account-settings')).at(-1)?.body).toMatchObject({
    persona: 'custom',
    custom_persona: {
      name: 'Hammer',
      flavor_preset_id: 'builder',
      interests: ['ladders', 'nails'],
    },
  })
})

test('if saving the account settings fails, the input is kept, and closing them asks for confirmation', async ({
  page,
  service,
}) => {
  // Declines each browser dialog and collects its question. The array grows during the test, so
  // its length tells how often the page has asked.
  const asked = answerBrowserDialogs(page, 'no')
  await openSettingsTab(page, 'knowledge')
  const close = page.getByRole('button', { name: 'Close', exact: true })
  const question = 'Discard unsaved System Settings changes?'
  // Text in the topic field counts as an unsaved change, even before the topic is added.
  await page.getByRole('textbox', { name: 'Add custom service' }).fill('Solar roofs')
  await close.click()
  expect(asked).toEqual([question])

  const notes = page.getByLabel(/^Any compliance/)
  await notes.fill('Wear a harness.')
  // Two fields are refused, but the alert must consist of the first message alone, since
  // `toHaveText` with a string compares the whole text.
  const refusal = { errors: { regulatory_notes: ['Too short.'], industry: ['Unknown.'] } }
  await service.stageResponse('PUT /api/account-settings', { status: 422, body: refusal })
  await getSaveButton(page).click()
  await expect(page.getByRole('alert')).toHaveText('Too short.')
  await expect(notes).toHaveValue('Wear a harness.')

  // If the response is a sign-in page, the session has expired and nothing was saved.
  await service.stageResponse('PUT /api/account-settings', { body: '<!doctype html>' })
  await getSaveButton(page).click()
  await expect(page.getByRole('alert')).toHaveText('Failed to save')
  await expect(getSavedNotice(page)).toBeHidden()
  // The `PUT` isn't staged this time, so the failure comes from reading the settings, which saving
  // does too. The message in the answer must be shown.
  await service.stageResponse('GET /api/account-settings', {
    status: 503,
    body: { message: 'Closed for repairs.' },
  })
  await getSaveButton(page).click()
  await expect(page.getByRole('alert')).toHaveText('Closed for repairs.')

  // After three failed saves the notes still count as unsaved, so closing asks a second time, and
  // “no” keeps them.
  await close.click()
  expect(asked).toEqual([question, question])
  await expect(notes).toHaveValue('Wear a harness.')
  // Cancel discards the input without a question, so the count stays at two.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(notes).toBeHidden()
  expect(asked).toHaveLength(2)
})

test('pressing Enter to confirm Japanese IME input doesn’t add an expertise topic, but pressing it again does', async ({
  page,
  browserName,
}) => {
  test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
  await openSettingsTab(page, 'knowledge')
  const topics = page.getByRole('group', { name: 'AI Expertise Topics' })
  const own = page.getByRole('textbox', { name: 'Add custom service' })
  await own.focus()
  const keyboard = await page.context().newCDPSession(page)
  // Starts a composition that is still open: the field shows the kana, with the caret after the
  // second character.
  await keyboard.send('Input.imeSetComposition', {
    text: 'やね',
    selectionStart: 2,
    selectionEnd: 2,
  })
  // Browsers report key code 229 for a key that the input method handles, even though `key` still
  // says “Enter”. The page must tell this press from a real one.
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 229 }
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter })
  // Commits the composition: the chosen kanji replace the kana between the key's down and up
  // events, as when a user confirms a suggestion.
  await keyboard.send('Input.insertText', { text: '屋根' })
  await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter })
  // In Safari, the composition has already ended when this `keydown` event fires.
  await own.dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  await expect(own).toHaveValue('屋根')
  // Neither spelling may have become a topic, whether the page read the field before or after the
  // commit.
  await expect(topics.getByRole('button', { name: /やね|屋根/ })).toHaveCount(0)
  // With the composition over, this is an ordinary Enter, which adds the topic and empties the
  // field.
  await own.press('Enter')
  await expect(topics.getByRole('button', { name: '屋根', exact: true })).toBeVisible()
  await expect(own).toHaveValue('')
})

test.describe('Android keyboards', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 16) AppleWebKit/537.36 Chrome/147.0.0.0' })

  test('on Android, Enter adds an expertise topic even if the keyboard hasn’t finished composing the last word', async ({
    page,
    browserName,
  }) => {
    test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
    await openSettingsTab(page, 'knowledge')
    const own = page.getByRole('textbox', { name: 'Add custom service' })
    await own.focus()
    const keyboard = await page.context().newCDPSession(page)
    // The caret stands after all seven letters. Nothing commits this composition, so the word is
    // still being composed when Enter is pressed. Here that press must add it, unlike in the
    // Japanese test.
    const word = { text: 'Rafters', selectionStart: 7, selectionEnd: 7 }
    await keyboard.send('Input.imeSetComposition', word)
    await own.press('Enter')
    await expect(page.getByRole('button', { name: 'Rafters', exact: true })).toBeVisible()
  })
})

test('changing the industry in the account settings replaces the suggested topics, and Confidential Mode requires typing CONFIRM', async ({
  page,
  service,
}) => {
  const suggestions = 'GET /api/account-settings/industry-suggestions/construction'
  // Staged before the page opens, because the settings ask for the suggestions of the stored
  // industry while loading.
  await service.stageResponse(suggestions, { hold: 'topics' })
  await openSettingsTab(page, 'knowledge')
  const topics = page.getByRole('group', { name: 'AI Expertise Topics' })
  // Pressed by keyboard, since the button vanishes with its topic and would take the focus along.
  // The group must receive it instead, so that keyboard users keep their place.
  await topics.getByRole('button', { name: 'Remove Slate restoration' }).press('Enter')
  await expect(topics).toBeFocused()
  // Until the suggestions have loaded, all topics count as custom ones, which can be removed.
  await service.release('topics')
  await expect(topics.getByRole('button', { name: /^Remove/ })).toHaveCount(0)
  // Gives late renders time to move the focus, which a check right after the suggestions arrive
  // could miss.
  await waitForFrames(page, 3)
  await expect(topics).toBeFocused()
  const own = page.getByRole('textbox', { name: 'Add custom service' })
  await own.fill('Solar roofs')
  await own.press('Enter')
  await expect(topics.getByRole('button', { name: 'Solar roofs', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
  // Enter in a text field can submit the form around it. Here it may only add the topic, not save
  // the settings.
  expect(await service.getRequests('PUT /api/account-settings')).toHaveLength(0)

  // The response for the industry that was selected first arrives last, and must be ignored.
  const route = 'GET /api/account-settings/industry-suggestions/healthcare'
  await service.stageResponse(route, { hold: 'late' })
  await page.getByLabel('Industry', { exact: true }).selectOption('Healthcare / Medical')
  // The failure is staged for one request, so “Try again” gets the regular suggestions.
  await service.stageResponse('GET /api/account-settings/industry-suggestions/legal', {
    status: 500,
  })
  await page.getByLabel('Industry', { exact: true }).selectOption('Legal / Law')
  await expect(page.getByRole('alert')).toContainText('from your previous selection')
  // Adds a topic while the suggestions are missing. It must survive the retry that replaces the
  // old ones.
  await own.fill('Wills')
  await own.press('Enter')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(topics.getByRole('button', { name: 'Client intake' })).toBeVisible()
  // Healthcare's answer arrives after those for Legal are on screen. The list checked next must
  // hold exactly “Wills”: no late topics, and no “Solar roofs” from the first industry.
  await service.release('late')
  await expect(topics.getByRole('button', { pressed: true })).toHaveText(['Wills'])
  await expect(page.getByLabel(/^Any compliance/)).toHaveValue(/^Attorney-client/)

  await page.getByRole('button', { name: 'Enable Confidential Mode' }).click()
  const dialog = page.getByRole('dialog')
  // Lower case must not do: the button stays disabled until the word is typed exactly.
  await dialog.getByRole('textbox').fill('confirm')
  await expect(dialog.getByRole('button', { name: 'Permanently Enable' })).toBeDisabled()
  await dialog.getByRole('textbox').fill('CONFIRM')
  await dialog.getByRole('button', { name: 'Permanently Enable' }).click()
  await expect(page.getByText(/^Confidential Mode active since/)).toBeVisible()
  // Saving reloads the page in this case. The wait starts before the click, or a quick reload
  // could be missed.
  const reloaded = page.waitForEvent('load')
  await getSaveButton(page).click()
  await reloaded
  expect((await service.getRequests('PUT /api/account-settings')).at(-1)?.body).toMatchObject({
    industry: 'legal',
  })
})

test('importing chat history rejects invalid exports, and imports only the selected conversations', async ({
  page,
  service,
}) => {
  await openSettingsTab(page, 'import')
  // Each file has the same content, `{}`, so the name alone decides which case is played. The wait
  // for the file chooser must begin before the click that opens it, and is awaited only
  // afterwards.
  const chooseExportFile = async (name: string) => {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: /Drop your export file here/ }).click()
    await (await chooser).setFiles({ name, mimeType: 'text/plain', buffer: Buffer.from('{}') })
  }
  await chooseExportFile('letters.txt')
  await expect(page.getByRole('alert')).toContainText('Please upload a .json or .zip file.')
  await chooseExportFile('damaged.json')
  await expect(page.getByRole('alert')).toContainText(
    'This export doesn’t contain any conversations.',
  )
  // An export that is too large can be refused with an HTML page, which has no message to show.
  // The page has to explain the refusal itself.
  await service.stageResponse('POST /api/chat/import/preview', { status: 413, body: '<html>' })
  await chooseExportFile('export.zip')
  await expect(page.getByRole('alert')).toContainText('The web server rejected this export')

  await chooseExportFile('claude-large.json')
  await expect(page.getByText('2,000 conversations found')).toBeVisible()
  // Of 2,000 conversations, only a part may be in the document at once. `count` doesn't wait, so
  // the line above first makes sure that the list has arrived.
  expect(await page.getByRole('listitem').count()).toBeLessThan(100)
  await page.getByRole('button', { name: '← Start Over' }).click()

  await chooseExportFile('claude.json')
  await expect(page.getByText('10 of 10 new conversations selected')).toBeVisible()
  await page.getByRole('button', { name: 'Select None' }).click()
  await expect(page.getByRole('button', { name: 'Import 0 Conversations' })).toBeDisabled()
  await page.getByRole('checkbox', { name: 'Toolbox talk about ladders' }).check()
  // An HTML page isn't a result, even when its status reports no error, so the import must count
  // as failed.
  await service.stageResponse('POST /api/chat/import', { body: '<!doctype html>' })
  await page.getByRole('button', { name: 'Import 1 Conversation' }).click()
  await expect(page.getByRole('alert')).toContainText('Import failed.')
  // The button still says 1, so the selection has outlived the failure and can be sent again as it
  // is.
  await page.getByRole('button', { name: 'Import 1 Conversation' }).click()
  await expect(page.getByText('Import Complete!')).toBeVisible()
  await page.getByRole('button', { name: 'Go to Chat' }).click()
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await expect(page.getByText('Toolbox talk about ladders')).toBeVisible()
})

test('the account settings load and save the tools allowed for clients correctly, even if they are stored as a JSON string', async ({
  page,
  service,
}) => {
  // Takes the service's own record and replaces a single setting, so the rest of the page gets
  // realistic data.
  const record = await service.request<{ settings: object }>('GET /api/account-settings')
  const settings = { ...record.settings, client_tool_access: '{"seo_tools":true}' }
  // Staged for three reads, because the settings can be requested more than once, as when saving.
  await service.stageResponse('GET /api/account-settings', {
    body: { ...record, settings },
    times: 3,
  })
  await openSettingsTab(page, 'clients')
  await expect(page.getByRole('checkbox', { name: 'SEO Tools' })).toBeChecked()
  await page.getByRole('checkbox', { name: 'Web Search' }).check()
  await getSaveButton(page).click()
  await expect(getSavedNotice(page)).toBeVisible()
  // The stored string must come back as an object that keeps `seo_tools` and gains `web_search`.
  expect((await service.getRequests('PUT /api/account-settings')).at(-1)?.body).toMatchObject({
    client_tool_access: { seo_tools: true, web_search: true },
  })
})

test('only account owners see the account settings, and a failed request isn’t reported as “Account owners only”', async ({
  page,
  service,
}) => {
  // Two requests fail before the service answers normally again, so the error has to be gone after
  // “Try again”.
  await service.stageResponse('GET /api/account-settings', { status: 500, times: 2 })
  await openSettingsTab(page, 'persona')
  await expect(page.getByRole('alert')).toContainText('Request failed (500)')
  await expect(page.getByText('Account owners only')).toBeHidden()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(getSaveButton(page)).toBeVisible()

  // This user isn't an owner. The settings are opened anew so that the page loads with the new
  // session.
  await service.signIn({ user: { id: 12 } })
  await openSettingsTab(page, 'persona')
  await expect(page.getByText('Account owners only')).toBeVisible()
  await expect(getSaveButton(page)).toBeHidden()
})
