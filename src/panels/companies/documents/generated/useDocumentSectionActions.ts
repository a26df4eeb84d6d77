import { useMemo } from 'react'
import { useStableCallback } from '../../../../kit/data/index.ts'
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
  workingCopy: WorkingCopy,
  companyId: number,
  { show, activate }: SectionNavigation,
): SectionActions {
  const announceMove = useStableCallback(useAnnounceNewPosition())
  // The memoized section cards would re-render if this object changed.
  return useMemo(() => {
    const getBlocks = () => workingCopy.store.getState().document.editor.blocks
    return {
      isDocument: true,
      companyId,
      show,
      onTyping: workingCopy.setTyping,
      // Nothing is sent until the user saves the whole document. So unlike in a template, these two do
      // the same, and there is nothing to wait for.
      saveField: async (id, change) => workingCopy.patch(id, change),
      change: workingCopy.patch,
      move(id, step) {
        workingCopy.move(id, step)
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
        if (confirmAction(question)) workingCopy.remove(id)
      },
      add: (type) => activate(workingCopy.add(type)),
      addClause: (clause) => activate(workingCopy.addClause(clause)),
      replaceClause(id, clause) {
        workingCopy.replaceClause(id, clause)
        activate(id)
      },
    }
  }, [workingCopy, companyId, show, activate, announceMove])
}
