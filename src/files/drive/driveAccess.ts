import { alertUser } from '../../kit/page/browserDialogs.ts'
import { createHttpClient } from '../../lib/http.ts'
import { flag, number, object } from '../../lib/read.ts'
import { getSession } from '../../lib/session.ts'
import { requestDriveToken, showDrivePicker, type DriveDocument } from './googleApi.ts'

const request = createHttpClient({ base: '/api/drive', fallbackMessage: 'The request failed.' })
const REFRESH_FAILED = 'Drive refresh failed. Please try again.'

/**
 * Requests a new access token for the user's Google Drive and sends it to the service. The token
 * comes from Google Identity Services (GIS).
 */
export async function refreshDriveAccess(): Promise<void> {
  const { driveConfig } = getSession()
  const { accounts } = window.google ?? {}
  if (!accounts || !driveConfig) return console.error('[QV_DRIVE] GIS not ready or config missing')
  try {
    const { success } = await sendDriveToken(await requestDriveToken(accounts, driveConfig))
    if (!success) return
    console.info('[QV_DRIVE] Access refreshed')
    alertUser('✅ Drive access refreshed! You can now repeat your request.')
  } catch (failure) {
    console.error('[QV_DRIVE] Refresh error:', failure)
    alertUser(REFRESH_FAILED)
  }
}

/** Lets the user select files from Google Drive, which the assistant can then read. */
export async function openDrivePicker(): Promise<void> {
  const { driveConfig } = getSession()
  const { accounts, picker } = window.google ?? {}
  if (!accounts || !picker || !driveConfig)
    return console.error('[QV_DRIVE] Picker not ready or config missing')
  try {
    const token = await requestDriveToken(accounts, driveConfig)
    // Ignore a failure, because the token is sent again with the selected files.
    sendDriveToken(token).catch(() => {})
    showDrivePicker(picker, driveConfig, token, (documents) => {
      registerPickedFiles(documents, token).catch(() => {})
    })
  } catch {
    // Don't show this error, because the user may have refused access on purpose.
  }
}

const sendDriveToken = (token: string) =>
  request('/refresh-gis-token', {
    method: 'POST',
    json: { gis_token: token },
    read: object({ success: flag }),
  })

async function registerPickedFiles(documents: DriveDocument[], token: string): Promise<void> {
  const files = documents.map(({ id, name, mimeType, iconUrl, url, parentId }) => ({
    id,
    name,
    mimeType,
    iconUrl: iconUrl ?? '',
    url: url ?? '',
    parentId: parentId ?? '',
  }))
  const { success, registered } = await request('/register-files', {
    read: object({ success: flag, registered: number }),
    method: 'POST',
    json: { files, gis_token: token },
  })
  if (!success) return
  console.info('[QV_DRIVE] Registered', registered, 'files from chat')
  alertUser(`✅ ${registered} file(s) added. Ask me to read them now.`)
}
