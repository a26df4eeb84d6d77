import { expect, test } from './kit.ts'

test('an image from My Files can be selected in another tool, just like an image from the device', async ({
  page,
  kit,
  service,
}) => {
  await kit.connectToService()
  await kit.open('picker')
  const open = page.getByRole('button', { name: 'Choose from Quorvin Files' })
  await open.click()
  const picker = page.getByRole('dialog', { name: 'Choose an image from Quorvin Files' })
  const use = picker.getByRole('button', { name: /^Use image: / }).first()

  // If the picker is closed while the image loads, nothing is selected and no error is shown.
  await service.stageResponse('GET /chat/file/*', { hold: 'status' })
  await use.click()
  await expect(picker.getByText('Loading selected image…')).toBeVisible()
  await expect.poll(() => service.getRequests('GET /chat/file/*')).toHaveLength(1)
  await picker.getByRole('button', { name: 'Close file picker' }).click()
  await service.clearStagedResponses()
  await expect(open).toBeFocused()
  await expect(page.getByRole('alert')).toHaveCount(0)

  const message = 'Quorvin is still reading this image.'
  await service.stageResponse('GET /chat/file/*', {
    body: { document: { pending: true, message } },
  })
  await open.click()
  await use.click()
  await expect(picker.getByText(message)).toBeVisible()

  await use.click()
  await expect(picker).toBeHidden()
  await expect(page.getByLabel('Chosen image')).toHaveText(/^library-\d+\.(png|jpg|webp)$/)
})

test('the search field in the file dialog doesn’t move when the search has fewer results', async ({
  page,
  kit,
}) => {
  await kit.connectToService()
  await kit.open('picker')
  await page.getByRole('button', { name: 'Choose from Quorvin Files' }).click()
  await expect(page.getByRole('button', { name: /^Use image: / }).first()).toBeVisible()
  const search = page.getByRole('searchbox')
  const place = await search.boundingBox()
  await search.fill('no such file')
  await expect(page.getByText('No matching files.')).toBeVisible()
  expect(await search.boundingBox()).toEqual(place)
})
