import { expect, test } from './kit.ts'
import { answerDialogs, press } from './user.ts'

test('a panel asks before typed text goes, but not after Cancel or Save', async ({ page, kit }) => {
  const told = answerDialogs(page, 'no')
  const name = page.getByRole('textbox', { name: 'Name' })
  const type = async (text: string) => {
    await page.getByRole('button', { name: 'Open panel' }).click()
    await name.fill(text)
  }
  await kit.open('leaving')
  await name.fill('Red van')
  await press(page, 'Cancel')
  await type('Red van')
  await press(page, 'Save')
  await press(page, 'The service answers')
  await expect(name).toBeHidden()
  expect(told).toEqual([])

  await type('Blue van')
  await press(page, 'Close panel')
  await expect(name).toHaveValue('Blue van')
  answerDialogs(page, 'yes')
  await press(page, 'Close panel')
  await expect(name).toBeHidden()
  expect(told.splice(0)).toEqual(Array(2).fill('Discard unsaved Van changes?'))

  // Whoever types on while it is saved keeps it, above what was saved.
  answerDialogs(page, 'no')
  await type('Blue van')
  await press(page, 'Save')
  await name.fill('Blue van 2')
  await press(page, 'The service answers')
  await expect(name).toHaveValue('Blue van 2')
  expect(told).toEqual([])
  await press(page, 'Close panel')
  expect(told.splice(0)).toEqual(['Discard unsaved Van changes?'])

  await press(page, 'Save')
  await press(page, 'Close panel')
  await expect(name).toBeHidden()
  await press(page, 'The service refuses')
  await expect
    .poll(() => told)
    .toEqual(['Your last changes may not be saved. The van is on the road.'])
})
