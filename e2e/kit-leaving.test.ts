import type { Page } from '@playwright/test'
import { expect, test, type Kit } from './kit.ts'
import { answerBrowserDialogs, clickButton } from './user.ts'

test('closing a panel asks about unsaved input, but not after the form was canceled or saved', async ({
  page,
  kit,
}) => {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  const name = page.getByRole('textbox', { name: 'Name' })
  const openPanelAndFill = async (text: string) => {
    await page.getByRole('button', { name: 'Open panel' }).click()
    await name.fill(text)
  }
  await kit.open('leaving')
  await name.fill('Red van')
  await clickButton(page, 'Cancel')
  await openPanelAndFill('Red van')
  await clickButton(page, 'Save')
  await clickButton(page, 'The service answers')
  await expect(name).toBeHidden()
  expect(dialogTexts).toEqual([])

  await openPanelAndFill('Blue van')
  await clickButton(page, 'Close panel')
  await expect(name).toHaveValue('Blue van')
  answerBrowserDialogs(page, 'yes')
  await clickButton(page, 'Close panel')
  await expect(name).toBeHidden()
  expect(dialogTexts.splice(0)).toEqual(Array(2).fill('Discard unsaved Van changes?'))

  // Text typed during a save is kept as unsaved input.
  answerBrowserDialogs(page, 'no')
  await openPanelAndFill('Blue van')
  await clickButton(page, 'Save')
  await name.fill('Blue van 2')
  await clickButton(page, 'The service answers')
  await expect(name).toHaveValue('Blue van 2')
  expect(dialogTexts).toEqual([])
  await clickButton(page, 'Close panel')
  expect(dialogTexts.splice(0)).toEqual(['Discard unsaved Van changes?'])

  await clickButton(page, 'Save')
  await clickButton(page, 'Close panel')
  await expect(name).toBeHidden()
  await clickButton(page, 'The service refuses')
  await expect
    .poll(() => dialogTexts)
    .toEqual(['Your last changes may not have been saved. The van is on the road.'])
})

const REFUSED = 'Your last changes may not have been saved. The van is on the road.'

/**
 * Opens the gallery's example of a panel that shows one form at a time: the report of a trip, or a
 * sign. Returns functions that use the example.
 */
async function openTripsExample(page: Page, kit: Kit) {
  const dialogTexts = answerBrowserDialogs(page, 'no')
  await kit.open('leaving')
  const report = (trip: string) => page.getByLabel(`Report of ${trip}`)
  return {
    dialogTexts,
    report,
    open: (trip: string) => clickButton(page.getByRole('list', { name: 'Trips' }), trip),
    back: () => clickButton(page, 'Back to trips'),
    /** Writes a report and saves it. The response is still pending afterwards. */
    async send(trip: string, text: string) {
      await report(trip).fill(text)
      await clickButton(page.getByRole('form', { name: trip }), 'Save')
    },
  }
}

test('going back from a form waits for its pending save, and the form stays open if the save fails', async ({
  page,
  kit,
}) => {
  const { dialogTexts, report, open, back, send } = await openTripsExample(page, kit)
  await open('Oak Lane')
  await send('Oak Lane', 'The ladder is short')
  await back()
  await expect(page.getByText('Saving your changes first…')).toBeVisible()
  // The form is inert, because text typed now would be meant for the next view.
  await expect(report('Oak Lane')).toHaveValue('The ladder is short')
  await expect(page.locator('form[inert]')).toHaveCount(1)
  await clickButton(page, 'The service refuses')
  await expect(page.getByText('The van is on the road.')).toBeVisible()
  await expect(page.getByText('Saving your changes first')).toBeHidden()
  await report('Oak Lane').fill('The ladder is too short')

  // If the user clicks several destinations during the save, the last one opens.
  await clickButton(page.getByRole('form', { name: 'Oak Lane' }), 'Save')
  await back()
  await open('Harbor Street')
  await expect(report('Oak Lane')).toBeVisible()
  await clickButton(page, 'The service answers')
  await expect(report('Harbor Street')).toHaveValue('')
  expect(dialogTexts).toEqual([])
})

test('going back from a form asks about text that was typed during its save', async ({
  page,
  kit,
}) => {
  const { dialogTexts, report, open, back, send } = await openTripsExample(page, kit)
  await open('Oak Lane')
  await send('Oak Lane', 'Done')
  await report('Oak Lane').fill('Done, but for the gutter')
  await back()
  expect(dialogTexts).toEqual([])
  await clickButton(page, 'The service answers')
  await expect.poll(() => dialogTexts.splice(0)).toEqual(['Discard it?'])
  await expect(report('Oak Lane')).toHaveValue('Done, but for the gutter')
  answerBrowserDialogs(page, 'yes')
  await back()
  await expect(report('Oak Lane')).toBeHidden()
  expect(dialogTexts).toEqual(['Discard it?'])
})

test('if a save takes long, the user can leave the form without waiting, and a dialog reports a later failure', async ({
  page,
  kit,
}) => {
  await page.clock.install()
  const { dialogTexts, report, open, back, send } = await openTripsExample(page, kit)
  await open('Oak Lane')
  await send('Oak Lane', 'Done')
  await back()
  await page.clock.runFor(8000)
  await clickButton(page, 'Leave anyway')
  await expect(report('Oak Lane')).toBeHidden()
  await open('Harbor Street')
  await report('Harbor Street').fill('Half')
  await clickButton(page, 'The service refuses')
  await expect.poll(() => dialogTexts).toEqual([REFUSED])
  await expect(report('Harbor Street')).toHaveValue('Half')
})

for (const [name, save, expectedTexts] of [
  ['Change the driver', 'Save', [REFUSED]],
  ['Sell the old van', 'Sell it', []],
] as const)
  test(`if a request takes long, its dialog “${name}” can be closed without waiting`, async ({
    page,
    kit,
  }) => {
    await page.clock.install()
    const dialogTexts = answerBrowserDialogs(page, 'no')
    await kit.open('leaving')
    const dialog = page.getByRole('dialog')
    const close = dialog.getByRole('button', { name: 'Close', exact: true })
    const go = dialog.getByRole('button', { name: 'Leave anyway' })
    await clickButton(page, name)
    if (save === 'Save') await dialog.getByLabel('Driver').fill('Leila')
    await clickButton(dialog, save)
    await page.clock.runFor(6000)
    await expect(close).toBeDisabled()
    await page.clock.runFor(2000)
    await close.click()
    await expect(go).toBeVisible()
    // Once the response has arrived, there is nothing left to wait for.
    await dialog.getByRole('button', { name: 'The service refuses' }).press('Enter')
    await expect(dialog).toContainText('The van is on the road.')
    await expect(go).toBeHidden()

    await clickButton(dialog, save)
    await expect(close).toBeDisabled()
    await page.clock.runFor(8000)
    await close.click()
    await go.click()
    await expect(dialog).toBeHidden()
    await clickButton(page, 'The service refuses')
    await expect.poll(() => dialogTexts).toEqual(expectedTexts)
  })

test('a response that arrives after its dialog was closed doesn’t close the next dialog', async ({
  page,
  kit,
}) => {
  await page.clock.install()
  await kit.open('leaving')
  const dialog = page.getByRole('dialog')
  await clickButton(page, 'Sell the old van')
  await clickButton(dialog, 'Sell it')
  await page.clock.runFor(8000)
  await clickButton(dialog, 'Close')
  await clickButton(dialog, 'Leave anyway')
  await clickButton(page, 'Change the driver')
  await dialog.getByLabel('Driver').fill('Leila')
  await clickButton(dialog, 'The service answers')
  await page.clock.runFor(1000)
  await expect(dialog.getByLabel('Driver')).toHaveValue('Leila')
})

test('leaving a view also asks about unsaved input outside forms, and waits while such input is being saved', async ({
  page,
  kit,
}) => {
  const { dialogTexts, open, back } = await openTripsExample(page, kit)
  const sign = page.getByLabel('Sign on the van')
  await open('Sign')
  await sign.fill('Roofs')
  await back()
  expect(dialogTexts.splice(0)).toEqual(['Discard this sign?'])
  await clickButton(page, 'Paint it')
  await open('Oak Lane')
  await clickButton(page, 'The service refuses')
  await expect(sign).toHaveValue('Roofs')
  await clickButton(page, 'Paint it')
  await open('Oak Lane')
  await clickButton(page, 'The service answers')
  await expect(page.getByLabel('Report of Oak Lane')).toBeVisible()
  expect(dialogTexts).toEqual([])
})

test('an unsaved note that a panel keeps for later is restored when the user returns to the panel', async ({
  page,
  kit,
}) => {
  const { dialogTexts, open, back } = await openTripsExample(page, kit)
  const note = page.getByLabel('Note of the week')
  await note.fill('Bring nails')
  await open('Oak Lane')
  await expect(note).toBeHidden()
  await back()
  await expect(note).toHaveValue('Bring nails')
  await clickButton(page, 'Keep the note')
  await open('Oak Lane')
  await clickButton(page, 'The service answers')
  await expect(note).toBeHidden()
  await back()
  await expect(note).toHaveValue('')
  expect(dialogTexts).toEqual([])
})

test('browser tests fail if the app removes a form with unsaved input without asking', async ({
  page,
  kit,
}) => {
  // The page throws an error, which would fail this test as well.
  test.fail()
  await kit.open('leaving')
  await page.getByRole('textbox', { name: 'Name' }).fill('Red van')
  await clickButton(page, 'Sell the van')
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeHidden()
})
