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

const REFUSED = 'Your last changes may not be saved. The van is on the road.'

test('what is left behind waits for the next form about the same, also when its save fails late', async ({
  page,
  kit,
}) => {
  const told = answerDialogs(page, 'no')
  const open = (trip: string) => press(page, trip)
  const back = () => press(page, 'Back to trips')
  const save = () => press(page.getByRole('form', { name: 'Oak Lane' }), 'Save')
  const cancel = () => press(page.getByRole('form', { name: 'Oak Lane' }), 'Cancel')
  const report = (trip: string) => page.getByLabel(`Report of ${trip}`)
  await kit.open('leaving')
  await open('Oak Lane')
  await report('Oak Lane').fill('The ladder is short')
  await back()
  await open('Harbor Street')
  await expect(report('Harbor Street')).toHaveValue('')
  await back()
  await open('Oak Lane')
  await expect(report('Oak Lane')).toHaveValue('The ladder is short')

  await save()
  await back()
  await open('Oak Lane')
  await expect(report('Oak Lane')).toHaveValue('')
  expect(told).toEqual([])
  await press(page, 'The service refuses')
  await expect(report('Oak Lane')).toHaveValue('The ladder is short')
  expect(told.splice(0)).toEqual([REFUSED])

  // Other words are in its place: both stay, one after the other.
  await save()
  await back()
  await open('Oak Lane')
  await report('Oak Lane').fill('Bring nails')
  await press(page, 'The service refuses')
  await expect(report('Oak Lane')).toHaveValue('Bring nails')
  await cancel()
  await open('Oak Lane')
  await expect(report('Oak Lane')).toHaveValue('The ladder is short')
  await cancel()
  await open('Oak Lane')
  await expect(report('Oak Lane')).toHaveValue('')
})

test('a late answer closes only what it belongs to', async ({ page, kit }) => {
  const save = (trip: string) => press(page.getByRole('form', { name: trip }), 'Save')
  await kit.open('leaving')
  await press(page, 'Oak Lane')
  await page.getByLabel('Report of Oak Lane').fill('Done')
  await save('Oak Lane')
  await press(page, 'Back to trips')
  await press(page, 'Harbor Street')
  await page.getByLabel('Report of Harbor Street').fill('Half')
  await press(page, 'The service answers')
  await expect(page.getByLabel('Report of Harbor Street')).toHaveValue('Half')
  await save('Harbor Street')
  await press(page, 'The service answers')
  await expect(page.getByRole('list', { name: 'Trips' })).toBeVisible()
})

test('nobody is asked about what is on its way, whatever it was typed in', async ({
  page,
  kit,
}) => {
  const told = answerDialogs(page, 'no')
  const sign = page.getByLabel('Sign on the van')
  const back = () => press(page, 'Back to trips')
  await kit.open('leaving')
  await press(page, 'Sign')
  await sign.fill('Roofs')
  await back()
  expect(told.splice(0)).toEqual(['Discard this sign?'])
  await press(page, 'Paint it')
  await back()
  await expect(sign).toBeHidden()
  expect(told).toEqual([])
  await press(page, 'The service refuses')
  await expect.poll(() => told.splice(0)).toEqual([REFUSED])

  // But about what was typed since.
  await press(page, 'Sign')
  await sign.fill('Roofs')
  await press(page, 'Paint it')
  await sign.fill('Roofs & walls')
  await back()
  await expect(sign).toHaveValue('Roofs & walls')
  expect(told).toEqual(['Discard this sign?'])
})
