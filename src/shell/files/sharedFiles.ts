import type { DeviceFile } from '../device/device.ts'
import { device } from '../device/native.ts'
import { shell } from '../state.ts'
import { queueNativeAttachments } from './attachments.ts'
import { readDeviceFiles } from './deviceFiles.ts'

/** Files from other apps go to the next message. Until someone is signed in the device keeps them. */
export async function takeSharedFiles(): Promise<void> {
  if (!shell.isAppLoaded) return
  const shared = await device.takeSharedFiles().catch((): DeviceFile[] => [])
  try {
    queueNativeAttachments(await readDeviceFiles(shared))
  } catch (error) {
    window.alert((error as Error).message)
  }
}
