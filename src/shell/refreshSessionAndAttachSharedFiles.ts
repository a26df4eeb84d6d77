import { attachSharedFilesToMessage } from './files/sharedFiles.ts'
import { refreshOnResume } from './refreshOnResume.ts'

/**
 * Refreshes the session, and then takes files that other apps have shared. In the reverse order,
 * the files would be lost if the session has ended, because the page then reloads.
 */
export async function refreshSessionAndAttachSharedFiles(): Promise<void> {
  await refreshOnResume()
  await attachSharedFilesToMessage()
}
