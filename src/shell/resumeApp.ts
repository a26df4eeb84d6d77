import { takeSharedFiles } from './files/sharedFiles.ts'
import { refreshOnResume } from './refreshOnResume.ts'

/** The session comes first: if it has ended, the page loads anew, and files that it took are lost. */
export async function resumeApp(): Promise<void> {
  await refreshOnResume()
  await takeSharedFiles()
}
