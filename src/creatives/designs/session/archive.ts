import { emitResourceChanged } from '../../../kit/context/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { fieldsOf, textOf } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { DesignSummary } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { writeOnce } from '../../writes.ts'
import { runExclusive } from './runExclusive.ts'

export type Archivable = Pick<DesignSummary, 'id' | 'revision' | 'title'>

/** Puts a design out of the way, or brings it back. The open one closes with it. */
export async function setDesignArchived(
  studio: StudioCore,
  { id, revision, title }: Archivable,
  archived: boolean,
): Promise<boolean> {
  const { design, toast } = studio
  const isOpen = () => design.getState().saved?.id === id
  if (studio.isBusy() || (archived && isOpen() && design.getState().dirty)) return false
  const question = `Archive “${title}”? You can restore it from Archived. Revision history, exported Files and shared copies remain.`
  if (archived && !confirmAction(question)) return false
  const isClosing = archived && isOpen()
  const change = async (isCurrent: () => boolean) => {
    const message = await writeOnce.set({
      path: path`designs/${id}/archive`,
      body: { expected_revision: revision, archived },
      about: [revision, archived],
      read: readReceipt,
    })
    emitResourceChanged(['creatives'])
    if (!isCurrent()) return
    if (isClosing) design.close()
    toast(message)
  }
  return runExclusive(studio, change, { replaces: isClosing })
}

function readReceipt(answer: object): string {
  const { success, message } = fieldsOf(answer)
  if (success !== true) throw new Error(textOf(message) || 'The archive change was not verified.')
  return textOf(message)
}
