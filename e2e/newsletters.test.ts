/*
 * Exercises the Newsletters panel in a browser, from templates and drafts to images and recurring
 * programs. Tests usually open the panel at a given tab, stage how the service behaves for a
 * route, act like a user, and then check both the page and the recorded requests. Held responses
 * create a window in which the user does something else, and the order of staging, acting and
 * releasing decides what is tested. Lost responses make the user repeat an action, and the request
 * IDs show whether the repetition can be recognized as the same one.
 */
import type { Page } from '@playwright/test'
import { getAccessibilityViolations } from './accessibility.ts'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, clickButton, clickWithoutWaitingForResponse } from './user.ts'

const getPanel = (page: Page) => page.getByRole('region', { name: 'Newsletters', exact: true })
const getEmailPreview = (page: Page) => page.frameLocator('iframe[title="Full newsletter preview"]')
/**
 * Tests compare the recorded dialog texts with this exact wording. The length of the compared list
 * also fixes how often the user may be asked.
 */
const QUESTION = 'Discard unsaved Newsletter changes?'

/**
 * The query parameter opens the panel while the page loads, so no menu has to be used first. The
 * view is the visible name of a tab.
 */
async function openNewsletters(page: Page, view: string) {
  await page.goto('/?openNewsletters=1')
  await getPanel(page).getByRole('tab', { name: view }).click()
}

/**
 * Counts different IDs, not requests: two requests that share an ID give 1, two with their own IDs
 * give 2. An empty log gives 0, so expecting 1 also proves that a request was sent.
 */
const countRequestIds = (log: { body: unknown }[]) =>
  new Set(log.map(({ body }) => (body as { client_request_id: string }).client_request_id)).size

test('importing a design as an email template and using it for a newsletter creates no duplicates', async ({
  page,
  service,
}) => {
  const designs = '/api/marketing/mailchimp/design-templates'
  await openNewsletters(page, 'Templates')
  await clickButton(getPanel(page), 'Choose from Quorvin designs')
  await getPanel(page).getByRole('button', { name: 'Storm season' }).click()
  await getPanel(page).getByLabel('Design page').selectOption('2. What we do')
  await clickButton(getPanel(page), 'Preview email layout')
  await expect(
    page.frameLocator('iframe[title="Email template preview"]').getByText('every shingle'),
  ).toBeVisible()
  await getPanel(page).getByLabel('Template name').fill('What we do')
  // The answer to the first import gets lost, so the panel can only show an error, and the user
  // clicks the same button again. This must be staged before the first click.
  await service.stageResponse(`POST ${designs}`, { lose: true })
  await clickButton(getPanel(page), 'Import this email template')
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  await clickButton(getPanel(page), 'Import this email template')

  await getPanel(page)
    .getByRole('region', { name: 'What we do' })
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors')
  const drafts = `POST ${designs}/*/use`
  // Holding the answer keeps the draft in the making while the keyboard input below arrives.
  await service.stageResponse(drafts, { hold: 'draft' })
  await getPanel(page).getByLabel('Email subject').fill('How we can help')
  // The first line break submits the subject. The remaining text and the second line break come
  // while the draft is still being made, and must neither change the subject nor create a second
  // draft.
  await page.keyboard.type('\n, neighbors\n')
  await service.release('draft')
  await expect(getEmailPreview(page).getByText('every shingle')).toBeVisible()
  await expect(getPanel(page).getByText('Nothing was sent.')).toBeVisible()
  await getPanel(page).getByRole('tab', { name: 'Templates' }).click()
  // The pattern is tied to the end of the name, so text before the template name doesn't matter. A
  // second import of the design would raise the count to 2.
  await expect(getPanel(page).getByRole('button', { name: /What we do$/ })).toHaveCount(1)
  const sent = await service.getRequests(`POST ${designs}`)
  // Two imports were sent, but with one ID between them: the repetition reuses the ID of the
  // attempt whose answer was lost.
  expect([sent.length, countRequestIds(sent)]).toEqual([2, 1])
  const made = await service.getRequests(drafts)
  // An array pattern must also match in length, so this fails if a second draft was requested,
  // even one with the same subject.
  expect(made.map(({ body }) => body)).toMatchObject([{ subject: 'How we can help' }])
})

test('returning to the tab “Templates” of the newsletters shows the templates immediately, but hides them if access is denied', async ({
  page,
  service,
}) => {
  const route = 'GET /api/marketing/mailchimp/design-templates'
  const template = getPanel(page).getByRole('button', { name: /Spring roof check/ })
  const openDrafts = () => getPanel(page).getByRole('tab', { name: 'Drafts' }).click()
  const openTemplates = () => getPanel(page).getByRole('tab', { name: 'Templates' }).click()
  await openNewsletters(page, 'Templates')
  await expect(template).toBeVisible()
  await openDrafts()
  // Staged only after the templates were loaded once, so the refusal hits the next load. While it
  // is held, a visible template can only come from the earlier load.
  await service.stageResponse(route, {
    hold: 'refusal',
    status: 403,
    body: { message: 'Not yours.' },
  })
  await openTemplates()
  await expect(template).toBeVisible()
  // From here on the refusal is known, and the templates shown so far must give way to its
  // message.
  await service.release('refusal')
  await expect(getPanel(page).getByText('Not yours.')).toBeVisible()
  await expect(template).toBeHidden()
})

test('newsletter templates, audiences and drafts also work if the service sends their IDs as strings', async ({
  page,
  service,
}) => {
  const designs = '/api/marketing/mailchimp/design-templates'
  const template = { id: 'a1', name: 'Plain letter', html: '<p>Dear neighbor</p>' }
  // These IDs break if they are treated as numbers: “a1” has no numeric value, and “0123” would
  // become 123 and lose its leading zero.
  const list = {
    ready: true,
    templates: [template],
    audiences: [{ id: '0123', name: 'Neighbors' }],
  }
  // The repeat count leaves room for reloads. How often the list is really loaded isn't part of
  // the test.
  await service.stageResponse(`GET ${designs}`, { body: list, times: 9 })
  await service.stageResponse(`GET ${designs}/a1`, { body: template, times: 9 })
  await service.stageResponse(`POST ${designs}/a1/use`, {
    body: { draft_id: 'd1', message: 'Made.' },
  })
  await service.stageResponse('GET /api/marketing/mailchimp/draft-designs/d1', {
    body: { ...template, id: 'd1', subject: 'Spring' },
    times: 9,
  })
  await openNewsletters(page, 'Templates')
  await clickButton(getPanel(page), /Plain letter$/)
  await getPanel(page)
    .getByRole('region', { name: 'Plain letter' })
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors')
  await clickButton(getPanel(page), 'Create newsletter draft')
  await expect(getEmailPreview(page).getByText('Dear neighbor')).toBeVisible()
  const [sent] = await service.getRequests(`POST ${designs}/a1/use`)
  // The audience ID must come back exactly as the service sent it, with the leading zero and as a
  // string.
  expect(sent?.body).toMatchObject({ list_id: '0123' })
})

test('an image in a newsletter can be selected by click or keyboard, and is replaced only once', async ({
  page,
  service,
}) => {
  await openNewsletters(page, 'Drafts')
  // Options are counted from 0. Index 1 is the first draft, which is why the route for applying
  // the image is built from the first entry of the draft list below.
  await getPanel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  const gutters = getPanel(page).getByRole('button', { name: 'Select image: Gutters on Oak Lane' })
  const image = getPanel(page).getByRole('button', { name: 'Image 3' })
  await expect(gutters).toBeVisible()
  // A transparent button above the image receives the click.
  await getEmailPreview(page).getByAltText('Gutters on Oak Lane').click({ force: true })
  await expect(image).toHaveAttribute('aria-pressed', 'true')
  // Choosing something else in between is necessary. Otherwise the check after the key press would
  // pass on the selection that the click left behind.
  await clickButton(getPanel(page), 'Add an image')
  await gutters.press('Enter')
  await expect(image).toHaveAttribute('aria-pressed', 'true')
  await getPanel(page).getByLabel('What should the image show?').fill('A desk with a letter')

  // With typed text in the form, each of the next three steps would leave the selected image:
  // another tab, another image, another draft. Answering “no” must cancel all three, so the
  // question is expected three times and Image 3 stays selected.
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await getPanel(page).getByRole('tab', { name: 'Reports' }).click()
  await clickButton(getPanel(page), 'Image 1')
  await getPanel(page).getByLabel('Newsletter draft').selectOption({ index: 2 })
  expect(dialogTexts).toEqual([QUESTION, QUESTION, QUESTION])
  await expect(image).toHaveAttribute('aria-pressed', 'true')

  await clickButton(getPanel(page), 'Generate image')
  // The description starts with that of the image to be replaced. Changing it gives the new image
  // a name by which the preview can be searched later.
  await expect(getPanel(page).getByLabel('Image description')).toHaveValue('Gutters on Oak Lane')
  await getPanel(page).getByLabel('Image description').fill('A letter on a desk')
  const list = await service.request<{ drafts: { id: number }[] }>(
    'GET /api/marketing/mailchimp/draft-designs',
  )
  // The route names the exact draft, and the same string is used to stage the answer and to find
  // the requests afterwards.
  const apply = `POST /api/marketing/mailchimp/draft-designs/${list.drafts[0]?.id}/apply-image`
  await service.stageResponse(apply, { lose: true })
  await clickButton(getPanel(page), 'Use this image in newsletter')
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  // The error doesn't mean that nothing happened. After reloading, the preview already contains
  // the new image, although the answer to the request was lost.
  await clickButton(getPanel(page), 'Reload drafts')
  await expect(getEmailPreview(page).getByAltText('A letter on a desk')).toBeVisible()
  // The user repeats the action on a draft that already has the image. The panel must still have
  // the selection and the generated image at this point.
  await clickButton(getPanel(page), 'Use this image in newsletter')
  await expect(getPanel(page).getByText('was replaced')).toBeVisible()
  await expect(getPanel(page).getByLabel('What should the image show?')).toHaveValue('')
  // The button was clicked twice, but the requests must share one ID.
  expect(countRequestIds(await service.getRequests(apply))).toBe(1)
  // The image count shows that the new image took the place of the old one and wasn't added beside
  // it.
  await expect(getEmailPreview(page).locator('img')).toHaveCount(3)
  // The preview must keep its scroll position, so that the image stays visible.
  const getScrollTop = () =>
    getPanel(page)
      .getByRole('region', { name: 'Newsletter', exact: true })
      .evaluate(({ scrollTop }) => scrollTop)
  await expect.poll(getScrollTop).toBeGreaterThan(0)
})

test('a newsletter draft stays open and keeps its image instructions while another tab is shown', async ({
  page,
}) => {
  await openNewsletters(page, 'Drafts')
  const draft = getPanel(page).getByLabel('Newsletter draft')
  await draft.selectOption({ index: 1 })
  // Remembers the value of the option instead of its position, so the later check recognizes the
  // same draft without knowing its ID.
  const chosen = await draft.inputValue()
  await getPanel(page).getByText('Brand Kit, style & inspiration').click()
  const style = getPanel(page).getByLabel('Image instructions')
  await style.fill('Warm evening light')
  await getPanel(page).getByRole('tab', { name: 'Templates' }).click()
  await getPanel(page).getByRole('tab', { name: 'Drafts' }).click()
  await expect(draft).toHaveValue(chosen)
  await getPanel(page).getByText('Brand Kit, style & inspiration').click()
  await expect(style).toHaveValue('Warm evening light')
  // Four clicks follow, but only one question is expected. A question answered with “no” stops the
  // step, so one on the way through the programs would make the next button unreachable. The
  // question therefore belongs to closing the panel.
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await getPanel(page).getByRole('tab', { name: 'Programs' }).click()
  await clickButton(getPanel(page), 'Monthly roof letter')
  await clickButton(getPanel(page), 'Back to Newsletters')
  await clickButton(getPanel(page), 'Close')
  expect(dialogTexts).toEqual([QUESTION])
})

test('if a newsletter’s image is generated while the user is typing image instructions, the text is kept', async ({
  page,
  service,
}) => {
  await openNewsletters(page, 'Drafts')
  await getPanel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  await getPanel(page).getByLabel('What should the image show?').fill('A desk with a letter')
  // The route is held before the click, so the image is still being generated during everything up
  // to the release.
  await service.stageResponse('POST /api/marketing/mailchimp/draft-designs/*', { hold: 'picture' })
  await clickButton(getPanel(page), 'Generate image')
  // Accepts any question about unsaved changes, so that switching tabs isn't blocked.
  answerBrowserDialogs(page, 'yes')
  await getPanel(page).getByRole('tab', { name: 'Templates' }).click()
  await getPanel(page).getByRole('tab', { name: 'Drafts' }).click()
  await getPanel(page).getByText('Brand Kit, style & inspiration').click()
  const style = getPanel(page).getByLabel('Image instructions')
  // Must be typed before the release: the test is about a result that arrives when the field
  // already has new text, and that must not overwrite it.
  await style.fill('Warm evening light')
  await service.release('picture')
  await expect(getPanel(page).getByText('Your image is ready')).toBeVisible()
  await expect(style).toHaveValue('Warm evening light')
})

test('a monthly newsletter that requires approval can be set up for one audience', async ({
  page,
}) => {
  await openNewsletters(page, 'Programs')
  await getPanel(page).getByText('Set up automatic newsletters').click()
  await expect(getPanel(page).getByText('Choose an audience first.')).toBeVisible()
  await getPanel(page)
    .getByLabel('Audience', { exact: true })
    .selectOption('Neighbors · 1,380 contacts')
  const brief = getPanel(page).getByLabel('What should Quorvin write about?')
  await brief.fill('What neighbors can do before a storm')
  // The brief is unsaved, so changing the audience asks first. After “no”, the brief must still be
  // there, and the program is then created from it.
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await getPanel(page).getByLabel('Audience', { exact: true }).selectOption('All audiences')
  expect(dialogTexts).toEqual([QUESTION])
  await expect(brief).toHaveValue('What neighbors can do before a storm')
  await getPanel(page).getByLabel('Repeat').selectOption('Every month')
  await getPanel(page).getByLabel('Approval').selectOption('Ask me to approve each newsletter')
  await clickButton(getPanel(page), 'Suggest topics')
  await clickButton(getPanel(page), 'Approve topics & start')
  // The new program is found by the beginning of the brief, which appears at the start of its
  // button's name.
  const program = getPanel(page).getByRole('button', { name: /^What neighbors can do before/ })
  await program.click()
  await expect(getPanel(page).getByText('monthly at 12:00 PM')).toBeVisible()
  await expect(getPanel(page).getByText('Approval each time')).toBeVisible()
})

test('if pausing a newsletter schedule fails after the user has left it, a dialog shows the reason', async ({
  page,
  service,
}) => {
  const pause = 'POST /api/marketing/mailchimp/programs/*'
  const body = { error: 'Mailchimp is away.' }
  // Only the request that pauses is staged, since the route is limited to POST. Loading the
  // programs still works.
  await service.stageResponse(pause, { status: 503, body, hold: 'pause' })
  await openNewsletters(page, 'Programs')
  await clickButton(getPanel(page), 'Monthly roof letter')
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await clickButton(getPanel(page), 'Pause')
  // The answer to “Pause” is still held, so this click must not wait for it.
  await clickWithoutWaitingForResponse(
    getPanel(page).getByRole('button', { name: 'Back to Newsletters' }),
  )
  await expect(getPanel(page).getByRole('tab', { name: 'Programs' })).toBeVisible()
  // Makes sure that the request has reached the service before its answer is released.
  await expect.poll(() => service.getRequests(pause)).toHaveLength(1)
  await service.release('pause')
  // The schedule is no longer on the screen, so the dialog has to name it in front of the reason.
  await expect.poll(() => dialogTexts).toEqual(['Monthly roof letter: Mailchimp is away.'])
})

// Creates two tests. With false the user stays on the schedule until it is removed; with true the
// user returns to the list while the removal is still pending. The addition to the title keeps the
// two titles different, which Playwright requires.
for (const isHurried of [false, true])
  test(`a removed newsletter schedule disappears before the list is reloaded${isHurried ? ', even after going back early' : ''}`, async ({
    page,
    service,
  }) => {
    await openNewsletters(page, 'Programs')
    const schedule = getPanel(page).getByRole('button', { name: 'Summer of gutters' })
    await schedule.click()
    const removal = 'DELETE /api/marketing/editorial-plans/*'
    await service.stageResponse(removal, { hold: 'removal' })
    await clickButton(getPanel(page), 'Remove stopped schedule')
    await expect.poll(() => service.getRequests(removal)).toHaveLength(1)
    if (isHurried) {
      await clickWithoutWaitingForResponse(
        getPanel(page).getByRole('button', { name: 'Back to Newsletters' }),
      )
      // The removal isn't confirmed yet, so the schedule must still be listed.
      await expect(schedule).toBeVisible()
    }
    // From now on every reload of the list is held. If the schedule disappears after the release
    // below, that can't be the effect of a reloaded list. Staging this earlier could also hold the
    // load that the list above depends on.
    await service.stageResponse('GET /api/marketing/mailchimp/programs', { hold: 'list', times: 9 })
    await service.release('removal')
    // Checked first, because the absence of the removed schedule would prove nothing if the list
    // itself weren't shown.
    await expect(getPanel(page).getByRole('button', { name: 'Monthly roof letter' })).toBeVisible()
    await expect(schedule).toHaveCount(0)
    // The held list is never released, so it is cleared before the test ends.
    await service.clearStagedResponses()
  })

test('users with read-only access can’t change newsletters, and a loading error isn’t shown as “not connected”', async ({
  page,
  service,
}) => {
  await service.signIn({ user: { id: 12 } })
  // Only the first load fails. “Try again” then gets the normal list, with which the disabled
  // buttons can be checked.
  await service.stageResponse('GET /api/marketing/mailchimp/programs', { status: 500 })
  await page.goto('/?openMailchimp=1')
  await expect(getPanel(page).getByRole('alert')).toBeVisible()
  await expect(getPanel(page).getByText('not connected')).toBeHidden()
  await clickButton(getPanel(page), 'Try again')
  await expect(getPanel(page).getByRole('button', { name: 'Draft newsletter' })).toBeDisabled()
  expect(await getAccessibilityViolations(page, '.qv-newsletters')).toEqual([])
  await clickButton(getPanel(page), 'Review drafts')
  await getPanel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  // Waiting for the image in the email matters for the next line: before the draft is loaded,
  // there would be no selection buttons for anyone.
  await expect(getEmailPreview(page).getByAltText('Gutters on Oak Lane')).toBeVisible()
  await expect(getPanel(page).getByRole('button', { name: /^Select image/ })).toHaveCount(0)
  await expect(getPanel(page).getByRole('button', { name: 'Generate image' })).toBeDisabled()
})

test('the tabs of Newsletters have no accessibility problems', async ({ page }) => {
  await openNewsletters(page, 'Campaigns')
  for (const view of ['Campaigns', 'Drafts', 'Templates', 'Reports', 'Programs']) {
    await getPanel(page).getByRole('tab', { name: view }).click()
    // The accessibility check looks at the page as it is at that moment, so the content of the tab
    // has to be loaded first.
    await page.waitForLoadState('networkidle')
    // The second argument adds the name of the tab to a failure message, since all tabs share this
    // line.
    expect(await getAccessibilityViolations(page, '.qv-newsletters'), view).toEqual([])
  }
  // Check the controls next to the email. The email itself is in a frame that the check can't
  // access.
  const beside = '.qv-newsletters-beside > :last-child'
  await getPanel(page).getByRole('tab', { name: 'Drafts' }).click()
  await getPanel(page).getByLabel('Newsletter draft').selectOption({ index: 1 })
  // Waits until the image controls exist. Otherwise the check could run on a draft that is still
  // loading and find nothing to complain about.
  await expect(getPanel(page).getByRole('button', { name: 'Image 3' })).toBeVisible()
  expect(await getAccessibilityViolations(page, beside)).toEqual([])
  await getPanel(page).getByRole('tab', { name: 'Templates' }).click()
  await clickButton(getPanel(page), /Preview & use template/)
  await expect(getPanel(page).getByLabel('Email subject')).toBeVisible()
  expect(await getAccessibilityViolations(page, beside)).toEqual([])
})
