import { useState } from 'react'
import { confirmAction, useAnnounceNewPosition } from '../../../../kit/ui/index.ts'
import { getBlockName } from '../blocks/blocks.ts'
import type { SectionActions } from '../blocks/SectionActions.ts'
import type { SectionNavigation } from '../DocumentEditorLayout.tsx'
import type { WorkingCopy } from './workingCopy.ts'

/**
 * Returns the functions for editing the sections of a document. They only change the unsaved copy,
 * without sending requests.
 */
export function useDocumentSectionActions(
  copy: WorkingCopy,
  companyId: number,
  { show, activate }: SectionNavigation,
) {
  const announceMove = useAnnounceNewPosition()
  const getBlocks = () => copy.store.getState().document.editor.blocks
  // Create the object only once, so that the memoized section cards don't re-render. This is safe
  // because everything that it uses stays the same while the document is open.
  const [sectionActions] = useState((): SectionActions => ({
    isDocument: true,
    companyId,
    show,
    onTyping: copy.setTyping,
    saveField(id, change) {
      copy.patch(id, change)
      // Nothing is sent until the user saves the whole document, so there is nothing to wait for.
      return Promise.resolve()
    },
    change: copy.patch,
    move(id, step) {
      copy.move(id, step)
      const blocks = getBlocks()
      announceMove(
        blocks.findIndex((block) => block.id === id),
        blocks.length,
      )
    },
    remove(id) {
      const block = getBlocks().find((section) => section.id === id)
      if (!block) return
      const question = `Remove the “${getBlockName(block)}” section from this document? The source template will not be changed.`
      if (confirmAction(question)) copy.remove(id)
    },
    add: (type) => activate(copy.add(type)),
    addClause: (clause) => activate(copy.addClause(clause)),
    replaceClause(id, clause) {
      copy.replaceClause(id, clause)
      activate(id)
    },
  }))
  return sectionActions
}
