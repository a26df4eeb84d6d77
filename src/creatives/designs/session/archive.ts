import { emitResourceChanged } from '../../../kit/context/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { DesignSummary } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { writeOnce } from '../../writes.ts'
import { removeFromDesignLists } from '../library/designListUpdates.ts'
import { runExclusive } from './runExclusive.ts'

export type Archivable = Pick<DesignSummary, 'id' | 'revision' | 'title'>

/**
 * Archives a design after the user has confirmed it, or restores it. Archiving the open design also
 * closes it.
 */
export const setDesignArchived = async (
  studio: StudioCore,
  design: Archivable,
  shouldArchive: boolean,
): Promise<boolean> =>
  confirmArchivingOrRestoring(studio, design, shouldArchive) &&
  archiveOrRestoreDesign(studio, design, shouldArchive)

/**
 * Returns whether the design can be archived or restored now. Only archiving needs the user's
 * confirmation.
 */
export function confirmArchivingOrRestoring(
  { design, isBusy }: Pick<StudioCore, 'design' | 'isBusy'>,
  { id, title }: Archivable,
  shouldArchive: boolean,
): boolean {
  const { saved, dirty } = design.getState()
  if (isBusy()) return false
  if (!shouldArchive) return true
  const hasUnsavedChanges = saved?.id === id && dirty
  if (hasUnsavedChanges) return false
  return confirmAction(
    `Archive “${title}”? You can restore it from Archived. Revision history, exported Files and shared copies remain.`,
  )
}

/** Archives or restores a design without asking for confirmation. */
export async function archiveOrRestoreDesign(
  studio: StudioCore,
  { id, revision, title }: Archivable,
  shouldArchive: boolean,
): Promise<boolean> {
  const { design, toast } = studio
  const isOpen = design.getState().saved?.id === id
  const isClosing = shouldArchive && isOpen
  const changeArchivedStatus = async (hasUserLeft: () => boolean) => {
    const message = await writeOnce.update({
      path: path`designs/${id}/archive`,
      body: { expected_revision: revision, archived: shouldArchive },
      identity: [revision, shouldArchive],
      read: getArchiveMessageOrThrow,
    })
    if (shouldArchive) removeFromDesignLists(id)
    emitResourceChanged(['creatives'])
    if (hasUserLeft()) return false
    if (isClosing) design.close()
    toast(message)
    return true
  }
  if (isOpen) return runExclusive(studio, changeArchivedStatus, { locksDesign: isClosing })
  // If the design isn't open, don't wait for other actions, so that users can archive several
  // designs quickly.
  try {
    return await changeArchivedStatus(() => false)
  } catch (failure) {
    await reloadAfterNotFoundOrConflict(failure)
    toast(`${title}: ${getErrorMessage(failure)}`, 'error')
    return false
  }
}

function getArchiveMessageOrThrow(answer: object): string {
  const { success, message } = toObjectOrEmpty(answer)
  if (success !== true)
    throw new Error(toTextOrEmpty(message) || 'The archive change was not verified.')
  return toTextOrEmpty(message)
}
