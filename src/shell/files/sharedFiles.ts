import { device } from '../device/native.ts'
import { getAccessToken } from '../session/identity.ts'
import { shell } from '../state.ts'
import { queueNativeAttachments } from './attachments.ts'
import { readDeviceFiles } from './deviceFiles.ts'

/**
 * Attaches files from other apps to the next message. They stay on the device until a user is
 * signed in.
 */
export async function attachSharedFilesToMessage(): Promise<void> {
  if (!shell.isAppLoaded || shell.isLeaving || !(await getAccessToken())) return
  const shared = await device.takeSharedFiles().catch(() => [])
  const files = shared.map((file) => ({ ...file, mime: file.mime || 'application/octet-stream' }))
  try {
    queueNativeAttachments(await readDeviceFiles(files))
  } catch (error) {
    window.alert((error as Error).message)
  }
}
