import { expect, test } from './kit.ts'
import { getReactRendersDuring, startRecordingComponentRenders } from './renders.ts'
import { clickButton } from './user.ts'

test('the player for a single shot of a video never shows frames of the next shot', async ({
  page,
  kit,
}) => {
  await kit.connectToService()
  await kit.open('media-player')
  const shot = page.getByLabel('The second shot')
  await expect(shot).toHaveJSProperty('currentTime', 0.6)
  const latest = await shot.evaluate(async (video: HTMLVideoElement) => {
    let seen = 0
    const pause = new Promise((resolve) => video.addEventListener('pause', resolve))
    video.requestVideoFrameCallback(function note(_now, { mediaTime }) {
      seen = Math.max(seen, mediaTime)
      video.requestVideoFrameCallback(note)
    })
    await video.play()
    await pause
    return seen
  })
  expect(latest).toBeLessThan(1.05)
  await expect(shot).toHaveJSProperty('currentTime', 0.6)
})

test('reference images for a video are uploaded only once, and text typed next to them is kept', async ({
  page,
  kit,
  service,
}) => {
  await kit.connectToService()
  await startRecordingComponentRenders(page)
  await kit.open('references')
  const list = page.getByRole('figure', { name: 'For a video' })
  const status = list.getByRole('status')
  const uploadReference = async (name: string) => {
    const chooser = page.waitForEvent('filechooser')
    await clickButton(list, 'Upload images')
    await (await chooser).setFiles({ name, mimeType: 'image/png', buffer: Buffer.from('png') })
  }
  const notes = list.getByRole('textbox', { name: 'Instructions for The roof before.png' })
  await notes.fill('The red roo')
  const drawn = await getReactRendersDuring(page, () => notes.press('f'))
  expect(drawn.filter((place) => place === 'qv-reference-list')).toHaveLength(1)

  await service.stageResponse('POST /chat/upload', { hold: 'upload' })
  await uploadReference('gutter.png')
  await expect(status).toHaveText('Uploading and checking your references…')
  await expect(list.getByRole('button', { name: 'Remove' }).first()).toBeDisabled()
  await service.release('upload')
  await expect(status).toHaveText(/^References attached/)
  await expect(list.getByRole('textbox', { name: 'Instructions for gutter.png' })).toBeEnabled()
  await expect(notes).toHaveValue('The red roof')

  await service.stageResponse('POST /chat/upload', { lose: true })
  await uploadReference('ridge.png')
  await expect(list.getByRole('alert')).toContainText('do not upload it twice')

  // The image was uploaded although the response got lost. It is in My Files, and can be attached
  // from there.
  await clickButton(list, 'Attach from My Files')
  const picker = page.getByRole('dialog', { name: 'Attach image, video or audio reference' })
  await clickButton(picker, 'Attach: permit-scan.pdf')
  await expect(picker.getByRole('alert')).toContainText('This file type is not supported.')
  await clickButton(picker, 'Attach: ridge.png')
  await expect(picker).toBeHidden()
  await expect(list.getByRole('textbox', { name: 'Instructions for ridge.png' })).toBeVisible()
  await uploadReference('chimney-2.png')
  await expect(list.getByRole('alert')).toContainText('Use up to 6 references')
  expect(JSON.stringify(await service.getRequests('POST /chat/upload'))).not.toContain('chimney-2')
})
