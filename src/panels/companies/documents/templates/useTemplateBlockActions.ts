import { useMemo } from 'react'
import { useStableCallback } from '../../../../kit/data/index.ts'
import { confirmAction, useAnnounceNewPosition } from '../../../../kit/ui/index.ts'
import {
  getClauseBlockFields,
  sortBlocksByIds,
  moveBlock,
  getBlockName,
  patchBlockInList,
  type BlockPatch,
} from '../blocks/blocks.ts'
import type { BlockActions, GetBlockPatch } from '../blocks/BlockActions.ts'
import { getDocumentBlockLabels } from '../vocabulary.ts'
import type { TemplateState } from './useDocumentTemplate.ts'

interface BlockActionsOptions {
  companyId: number
  showBlockOnPage: (id: number) => void
  onOpenPricebook: () => void
}

/** Returns the functions for editing the blocks of a template. Each change sends a request. */
export function useTemplateBlockActions(
  { record, requests, save, runButtonAction }: TemplateState,
  { companyId, showBlockOnPage, onOpenPricebook }: BlockActionsOptions,
): BlockActions {
  const getBlocks = useStableCallback(() => record.data?.blocks ?? [])
  const announcePosition = useStableCallback(useAnnounceNewPosition())
  const openPricebook = useStableCallback(onOpenPricebook)
  // The memoized block cards would re-render if this object changed.
  return useMemo(() => {
    const findBlock = (id: number) => {
      const foundBlock = getBlocks().find((block) => block.id === id)
      if (!foundBlock) throw new Error('This section no longer exists.')
      return foundBlock
    }

    const saveField = async (id: number, getPatch: GetBlockPatch) => {
      const displayedBlock = findBlock(id)
      const optimisticPatch = getPatch(displayedBlock)
      const { config } = optimisticPatch
      const isStyleChange = config && config.surface !== displayedBlock.config?.surface
      // These two requests only differ in their error messages.
      const sendPatch = isStyleChange ? requests.changeBlockStyle : requests.changeBlock
      const sendLatestPatch = async () => {
        // `config` is sent as a whole, so apply the change to its latest version. Otherwise, it
        // could overwrite what a colleague has changed in `config`, such as a price.
        const latestBlock = config && (await loadLatestBlock(id))
        const patchToSend = latestBlock ? getPatch(latestBlock) : optimisticPatch
        return sendPatch(id, getBlockRequestFields(patchToSend))
      }
      await save(sendLatestPatch, (template) => ({
        ...template,
        blocks: patchBlockInList(template.blocks, id, optimisticPatch),
      }))
    }
    const loadLatestBlock = async (id: number) => {
      const { blocks } = await requests.read()
      return blocks.find((block) => block.id === id)
    }

    const saveOrder = async (orderedIds: number[], movedId: number) => {
      await save(
        () => requests.reorder(orderedIds),
        (template) => ({ ...template, blocks: sortBlocksByIds(template.blocks, orderedIds) }),
      )
      announcePosition(orderedIds.indexOf(movedId), orderedIds.length)
    }

    const remove = async (id: number) => {
      if (!confirmAction(`Remove the "${getBlockName(findBlock(id))}" section?`)) return
      await save(
        () => requests.removeBlock(id),
        (template) => ({
          ...template,
          blocks: template.blocks.filter((block) => block.id !== id),
        }),
      )
    }

    return {
      isDocument: false,
      companyId,
      showOnPage: showBlockOnPage,
      openPricebook,
      onTyping: () => {},
      saveField,
      change: (id, getPatch) => void runButtonAction('change', () => saveField(id, getPatch)),
      move(id, step) {
        const orderedIds = moveBlock(getBlocks(), id, step)?.map((block) => block.id)
        if (orderedIds) void runButtonAction('move', () => saveOrder(orderedIds, id))
      },
      remove: (id) => void runButtonAction('remove', () => remove(id)),
      add(block_type) {
        const source =
          getDocumentBlockLabels(block_type).kind === 'pricebook' ? 'pricelist' : 'generated'
        void runButtonAction('add', () => save(() => requests.addBlock({ block_type, source })))
      },
      addClause({ id: clause_id }) {
        const json = { block_type: 'clause', source: 'clause_library', clause_id }
        void runButtonAction('add', () => save(() => requests.addBlock(json)))
      },
      replaceClause: (id, clause) =>
        void runButtonAction('change', () => saveField(id, () => getClauseBlockFields(clause))),
    }
  }, [
    companyId,
    showBlockOnPage,
    getBlocks,
    announcePosition,
    openPricebook,
    requests,
    save,
    runButtonAction,
  ])
}

/**
 * Returns the fields of a block that are sent to the service. Of a clause, only the id is sent,
 * because its text is in the clause library.
 */
const getBlockRequestFields = ({ clause, ...fields }: BlockPatch): object =>
  clause ? { clause_id: clause.id } : fields
