import { expect, test } from './kit.ts'

test('a panel asks before typed text goes, but not after Cancel or Save', async ({ page, kit }) => {
  const told: string[] = []
  let answer = false
  page.on('dialog', (dialog) => {
    told.push(dialog.message())
    return answer ? dialog.accept() : dialog.dismiss()
  })
  const name = page.getByRole('textbox', { name: 'Name' })
  const press = (button: string) => page.getByRole('button', { name: button }).click()
  const type = async (text: string) => {
    await page.getByRole('button', { name: 'Open panel' }).click()
    await name.fill(text)
  }
  await kit.open('leaving')
  await name.fill('Red van')
  await press('Cancel')
  await type('Red van')
  await press('Save')
  await press('The service answers')
  await expect(name).toBeHidden()
  expect(told).toEqual([])

  await type('Blue van')
  await press('Close panel')
  await expect(name).toHaveValue('Blue van')
  answer = true
  await press('Close panel')
  await expect(name).toBeHidden()
  expect(told.splice(0)).toEqual(Array(2).fill('Discard unsaved Van changes?'))

  // Whoever types on while it is saved is asked after all.
  answer = false
  await type('Blue van')
  await press('Save')
  await name.fill('Blue van 2')
  await press('The service answers')
  await expect(name).toHaveValue('Blue van 2')
  expect(told.splice(0)).toEqual(['Discard unsaved Van changes?'])

  await press('Save')
  await press('Close panel')
  await expect(name).toBeHidden()
  await press('The service refuses')
  await expect
    .poll(() => told)
    .toEqual(['Your last changes may not be saved. The van is on the road.'])
})
