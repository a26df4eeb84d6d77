import { useMemo } from 'react'
import { useStableCallback } from '../../../../kit/data/index.ts'
import { confirmAction, useAnnounceNewPosition } from '../../../../kit/ui/index.ts'
import { getBlockName } from '../blocks/blocks.ts'
import type { BlockActions } from '../blocks/BlockActions.ts'
import type { BlockNavigation } from '../DocumentEditorLayout.tsx'
import type { WorkingCopy } from './workingCopy.ts'

/**
 * Returns the functions for editing the blocks of a document. They only change the unsaved copy,
 * without sending requests.
 */
export function useDocumentBlockActions(
  workingCopy: WorkingCopy,
  companyId: number,
  { showBlockOnPage, setActiveBlock }: BlockNavigation,
): BlockActions {
  const announcePosition = useStableCallback(useAnnounceNewPosition())
  // The memoized block cards would re-render if this object changed.
  return useMemo(() => {
    const getBlocks = () => workingCopy.store.getState().document.editor.blocks
    return {
      isDocument: true,
      companyId,
      showOnPage: showBlockOnPage,
      onTyping: workingCopy.setTyping,
      // Neither of these can fail, because they only change the unsaved copy.
      patchBlock: async (id, getPatch) => workingCopy.patch(id, getPatch),
      patchBlockAndShowError: workingCopy.patch,
      move(id, step) {
        workingCopy.move(id, step)
        const blocks = getBlocks()
        const newIndex = blocks.findIndex((block) => block.id === id)
        announcePosition(newIndex, blocks.length)
      },
      remove(id) {
        const removedBlock = getBlocks().find((block) => block.id === id)
        if (!removedBlock) return
        const question = `Remove the “${getBlockName(removedBlock)}” section from this document? The source template will not be changed.`
        if (confirmAction(question)) workingCopy.remove(id)
      },
      add: (type) => setActiveBlock(workingCopy.add(type)),
      addClause: (clause) => setActiveBlock(workingCopy.addClause(clause)),
      replaceClause(id, clause) {
        workingCopy.replaceClause(id, clause)
        setActiveBlock(id)
      },
    }
  }, [workingCopy, companyId, showBlockOnPage, setActiveBlock, announcePosition])
}
