import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, sendMessage } from './user.ts'

/**
 * Replaces the scripts of the cloud drive's provider. They grant a token, and the file picker
 * returns two files immediately.
 */
const PROVIDER = `
  window.gapi = { load: (name, loaded) => loaded() }
  var noted = (self) => new Proxy(self, {
    get: (target, name) => target[name] ?? ((value) => (name === 'setCallback' && (target.heard = value), noted(target))),
  })
  window.google = {
    accounts: { oauth2: { initTokenClient: ({ callback }) => ({
      requestAccessToken: () => callback(window.refused ? { error: 'denied' } : { access_token: 'token' }),
    }) } },
    picker: {
      ViewId: {}, DocsViewMode: {}, Feature: {}, Action: { PICKED: 'picked' },
      DocsView: function () { return noted({}) },
      PickerBuilder: function () {
        const self = { build: () => ({ setVisible: () => self.heard({ action: 'picked', docs: [
          { id: 'a', name: 'Plan', mimeType: 'text/plain', parentId: 'roofs' },
          { id: 'b', name: 'Offer', mimeType: 'application/pdf' },
        ] }) }) }
        return noted(self)
      },
    },
  }`

async function openAnswerWithDriveLinks(page: Page) {
  const heard = answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  await sendMessage(page, 'demo rich')
  // The links move while the answer streams in, so wait until it is complete.
  await expect(page.getByText('Quorvin replied')).toBeAttached()
  return heard
}

test('links in an answer can renew the assistant’s access to a cloud drive and add files from it', async ({
  page,
  context,
  service,
}) => {
  await service.signIn({ driveConfig: { clientId: 'id', apiKey: 'key', projectNumber: '7' } })
  for (const host of ['apis.google.com', 'accounts.google.com'])
    await context.route(`https://${host}/**`, (route) =>
      route.fulfill({ contentType: 'text/javascript', body: PROVIDER }),
    )
  const heard = await openAnswerWithDriveLinks(page)
  await page.getByRole('link', { name: 'Renew the access' }).click()
  await expect.poll(() => heard).toEqual([expect.stringContaining('Drive access refreshed!')])
  await page.getByRole('link', { name: 'Add files', exact: true }).click()
  await expect.poll(() => heard.at(-1)).toContain('2 file(s) added. Ask me to read them now.')
  const [sent] = await service.getRequests('POST /api/drive/register-files')
  expect(sent?.body).toMatchObject({
    gis_token: 'token',
    files: [{ parentId: 'roofs' }, { id: 'b', parentId: '', url: '' }],
  })

  await page.evaluate(() => Object.assign(window, { refused: true }))
  await page.getByRole('link', { name: 'Renew the access' }).click()
  await expect.poll(() => heard.at(-1)).toBe('Drive refresh failed. Please try again.')
})
