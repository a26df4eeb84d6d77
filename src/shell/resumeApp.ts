import { takeSharedFiles } from './files/sharedFiles.ts'
import { refreshOnResume } from './refreshOnResume.ts'

/**
 * Checks the session before taking files: if it has ended, the page reloads, and the files would be
 * lost.
 */
export async function resumeApp(): Promise<void> {
  await refreshOnResume()
  await takeSharedFiles()
}
