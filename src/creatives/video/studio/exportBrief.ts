/*
 * Exports the saved brief by ID and revision in an exclusive studio run, then stores the resulting
 * file ID in the studio state and signals that the files changed.
 */
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { path } from '../../../lib/urls.ts'
import { createFileResponseReader, isFileRequestSuccessfulOrPending } from '../../generatedFiles.ts'
import { writeOnce } from '../../writes.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'

/** Exports the saved video brief to a file in My Files. */
export async function exportBrief(studio: VideoStudioCore): Promise<void> {
  const { saved, dirty } = studio.brief.store.getState()
  // The request names only a saved revision, so unsaved changes would be missing from the file.
  if (!saved || dirty) return
  await studio.runExclusive(async (isSameBrief) => {
    studio.setState({ exportedFileId: null })
    const exportPromise = writeOnce.create({
      path: path`workspace/${saved.id}/export`,
      body: { expected_revision: saved.revision },
      isSuccess: isFileRequestSuccessfulOrPending,
      takesLong: true,
      read: readExport,
    })
    studio.showNotice('Creating your file. This may take a few minutes.', 'info', exportPromise)
    const { file, message } = await exportPromise
    // Another brief may be open after the wait, and its state must not get this file's ID. The
    // notice and the files signal follow either way.
    if (isSameBrief()) studio.setState({ exportedFileId: file })
    studio.showNotice(message || 'Your brief is in My Files.', 'success')
    emitResourceChanged(['files'])
  })
}

const readExport = createFileResponseReader('No saved brief export was verified.')
