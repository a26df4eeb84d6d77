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
import type { DocumentBlock } from '../records.ts'
import { getBlockTypeDetails } from '../vocabulary.ts'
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
  return useMemo(
    () => ({
      isDocument: false,
      companyId,
      showOnPage: showBlockOnPage,
      openPricebook,
      onTyping: () => {},
      ...createBlockEdits({ requests, save, runButtonAction, getBlocks, announcePosition }),
    }),
    [
      companyId,
      showBlockOnPage,
      openPricebook,
      requests,
      save,
      runButtonAction,
      getBlocks,
      announcePosition,
    ],
  )
}

interface BlockEditOptions extends Pick<TemplateState, 'requests' | 'save' | 'runButtonAction'> {
  getBlocks: () => readonly DocumentBlock[]
  announcePosition: ReturnType<typeof useAnnounceNewPosition>
}

function createBlockEdits({
  requests,
  save,
  runButtonAction,
  getBlocks,
  announcePosition,
}: BlockEditOptions) {
  const findBlock = (id: number) => {
    const foundBlock = getBlocks().find((block) => block.id === id)
    if (!foundBlock) throw new Error('This section no longer exists.')
    return foundBlock
  }

  /**
   * Saves a change to a block. `getPatch` is first called with the displayed block. If it changes
   * `config`, it's called again with the latest version of the block.
   */
  const patchBlock = async (id: number, getPatch: GetBlockPatch) => {
    const displayedBlock = findBlock(id)
    const patch = getPatch(displayedBlock)
    const isStyleChange = patch.config && patch.config.surface !== displayedBlock.config?.surface

    const sendPatch = async () => {
      let patchToSend = patch
      if (patch.config) {
        // `config` is sent as a whole, so apply the change to its latest version. Otherwise, it
        // could overwrite what a colleague has changed in `config`, such as a price.
        const { blocks } = await requests.read()
        const latestBlock = blocks.find((block) => block.id === id)
        if (latestBlock) patchToSend = getPatch(latestBlock)
      }
      const fields = getBlockRequestFields(patchToSend)
      return requests.changeBlock(id, fields, isStyleChange ? STYLE_ERROR_MESSAGES : {})
    }
    await save(sendPatch, (template) => ({
      ...template,
      blocks: patchBlockInList(template.blocks, id, patch),
    }))
  }

  const saveOrder = async (orderedIds: number[], movedId: number) => {
    await save(
      () => requests.reorder(orderedIds),
      (template) => ({ ...template, blocks: sortBlocksByIds(template.blocks, orderedIds) }),
    )
    announcePosition(orderedIds.indexOf(movedId), orderedIds.length)
  }

  const removeBlock = async (id: number) => {
    if (!confirmAction(`Remove the "${getBlockName(findBlock(id))}" section?`)) return
    await save(
      () => requests.removeBlock(id),
      (template) => ({ ...template, blocks: template.blocks.filter((block) => block.id !== id) }),
    )
  }

  return {
    patchBlock,
    patchBlockAndShowError: (id, getPatch) =>
      void runButtonAction('change', () => patchBlock(id, getPatch)),
    move(id, step) {
      const orderedIds = moveBlock(getBlocks(), id, step)?.map((block) => block.id)
      if (orderedIds) void runButtonAction('move', () => saveOrder(orderedIds, id))
    },
    remove: (id) => void runButtonAction('remove', () => removeBlock(id)),
    add(block_type) {
      const source =
        getBlockTypeDetails(block_type).kind === 'pricebook' ? 'pricelist' : 'generated'
      void runButtonAction('add', () => save(() => requests.addBlock({ block_type, source })))
    },
    addClause({ id: clause_id }) {
      const json = { block_type: 'clause', source: 'clause_library', clause_id }
      void runButtonAction('add', () => save(() => requests.addBlock(json)))
    },
    replaceClause: (id, clause) =>
      void runButtonAction('change', () => patchBlock(id, () => getClauseBlockFields(clause))),
  } satisfies Partial<BlockActions>
}

const STYLE_ERROR_MESSAGES = {
  fallbackMessage: 'Could not save the section style.',
  unreadable: 'The section style could not be confirmed. Please try again.',
}

/**
 * Returns the fields of a block that are sent to the service. Of a clause, only the id is sent,
 * because its text is in the clause library.
 */
const getBlockRequestFields = ({ clause, ...fields }: BlockPatch): object =>
  clause ? { clause_id: clause.id } : fields
