/*
 * Opens, restores and lists saved versions of the open design. Opening and restoring refuse to
 * start with unsaved changes and run through `runExclusive`, which passes them `hasUserLeft`. They
 * check it after their last request and before they touch the session, so a late response doesn't
 * change what is open. Reloading the list runs outside `runExclusive` and compares the design's id
 * and revision instead.
 */
import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi } from '../../api.ts'
import { readDesignRevision } from '../../document/readDesign.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { loadDesign, readSaveResponse } from './designRequests.ts'
import { writeOnce } from '../../writes.ts'
import { runExclusive } from './runExclusive.ts'

/**
 * Displays an earlier version of the open design, which is read-only. If `revision` is null or the
 * current one, displays the design itself.
 */
export async function openSavedVersion(
  studio: StudioCore,
  revision: number | null,
): Promise<boolean> {
  const { design, toast } = studio
  const { saved, dirty } = design.getState()
  if (!saved || studio.isBusy()) return false
  if (dirty) {
    toast('Save or discard your draft before opening a saved version.', 'error')
    return false
  }
  const openRequestedVersion = async (hasUserLeft: () => boolean) => {
    // The latest design is needed even for an older version: it tells whether the requested
    // revision is the current one and whether the design is archived.
    const latestDesign = await loadDesign(saved.id)
    // With the latest revision 7, null becomes 7 and needs no second request, while 5 is older and
    // is loaded separately.
    const requestedRevision = revision ?? latestDesign.revision
    const isOlder = requestedRevision !== latestDesign.revision
    const version = isOlder ? await loadDesignVersion(saved.id, requestedRevision) : null
    if (hasUserLeft()) return false
    if (latestDesign.archived)
      throw new Error('This design has been archived. Restore it from the design library first.')
    // The current design must be opened first, since the older version is then displayed on top of
    // it.
    design.open({ saved: latestDesign })
    if (version) design.showVersion(version)
    return true
  }
  return runExclusive(studio, openRequestedVersion, {
    locksDesign: true,
    hidesErrorAfterLeaving: true,
  })
}

async function loadDesignVersion(id: number, revision: number) {
  const version = readDesignRevision(await creativesApi(path`designs/${id}/revisions/${revision}`))
  // If the response couldn't be read as a version, `version?.id` is undefined and differs from
  // `id`, so this throws as well.
  if (version?.id !== id || version.revision !== revision)
    throw new Error('This saved version could not be opened.')
  return version
}

/**
 * Restores an earlier version of the design as its new current version. All other versions are
 * kept.
 */
export async function restoreSavedVersion(studio: StudioCore, revision: number): Promise<boolean> {
  const { design, toast } = studio
  const { saved, dirty } = design.getState()
  const question = `Restore version ${revision} as a new current version? All earlier versions will remain available.`
  // The question comes last, so the user is asked only if the restore can start.
  if (!saved || dirty || studio.isBusy() || !confirmAction(question)) return false
  const restoreAndOpenVersion = async (hasUserLeft: () => boolean) => {
    // If revision 7 is open and 3 is to be restored, this sends 7 as `expected_revision` and 3 as
    // `restore_revision`.
    const { design: restoredDesign } = await writeOnce.update({
      path: path`designs/${saved.id}/restore`,
      body: { expected_revision: saved.revision, restore_revision: revision },
      identity: revision,
      read: readSaveResponse,
    })
    if (hasUserLeft()) return false
    design.open({ saved: restoredDesign })
    toast('Restored as a new revision; earlier revisions are retained.')
    return true
  }
  return runExclusive(studio, restoreAndOpenVersion, { locksDesign: true })
}

/** Reloads the list of the design's saved versions. The edited document doesn't change. */
export async function reloadVersionList({ design, toast }: StudioCore): Promise<void> {
  const { saved } = design.getState()
  if (!saved) return
  try {
    const { revisions } = await loadDesign(saved.id)
    // The state is read again because another design or revision may have been opened during the
    // request. The list is then dropped.
    const { saved: latestSaved } = design.getState()
    if (latestSaved?.id === saved.id && latestSaved.revision === saved.revision && revisions)
      design.updateSavedDesignAndMockup({ ...latestSaved, revisions })
  } catch (failure) {
    // A failure is of no interest once another design is open.
    if (design.getState().saved?.id === saved.id) toast(getErrorMessage(failure), 'error')
  }
}
