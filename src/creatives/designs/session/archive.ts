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
  archived: boolean,
): Promise<boolean> =>
  confirmArchivingOrRestoring(studio, design, archived) &&
  archiveOrRestoreDesign(studio, design, archived)

export function confirmArchivingOrRestoring(
  { design, isBusy }: Pick<StudioCore, 'design' | 'isBusy'>,
  { id, title }: Archivable,
  shouldArchive: boolean,
): boolean {
  const { saved, dirty } = design.getState()
  if (isBusy() || (shouldArchive && saved?.id === id && dirty)) return false
  const question = `Archive “${title}”? You can restore it from Archived. Revision history, exported Files and shared copies remain.`
  return !shouldArchive || confirmAction(question)
}

/** Archives or restores a design without asking for confirmation. */
export async function archiveOrRestoreDesign(
  studio: StudioCore,
  { id, revision, title }: Archivable,
  archived: boolean,
): Promise<boolean> {
  const { design, toast } = studio
  const isOpen = design.getState().saved?.id === id
  const isClosing = archived && isOpen
  const changeArchivedStatus = async (hasUserLeft: () => boolean) => {
    const message = await writeOnce.update({
      path: path`designs/${id}/archive`,
      body: { expected_revision: revision, archived },
      identity: [revision, archived],
      read: getArchiveMessageOrThrow,
    })
    if (archived) removeFromDesignLists(id)
    emitResourceChanged(['creatives'])
    if (hasUserLeft()) return
    if (isClosing) design.close()
    toast(message)
  }
  if (isOpen) return runExclusive(studio, changeArchivedStatus, { locksDesign: isClosing })
  // If the design isn't open, don't wait for other actions, so that users can archive several
  // designs quickly.
  try {
    await changeArchivedStatus(() => false)
    return true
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
