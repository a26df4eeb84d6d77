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
import type { SectionActions } from '../blocks/SectionActions.ts'
import type { OpenTemplate } from '../records.ts'
import { getDocumentBlockLabels } from '../vocabulary.ts'
import type { TemplateState } from './useDocumentTemplate.ts'

interface SectionActionsOptions {
  companyId: number
  show: (id: number) => void
  openPricebook: () => void
}

/** Returns the functions for editing the sections of a template. Each change sends a request. */
export function useTemplateSectionActions(
  { record, requests, save, runButtonAction }: TemplateState,
  { companyId, show, openPricebook }: SectionActionsOptions,
): SectionActions {
  const blocks = record.data?.blocks ?? []
  const findBlock = useStableCallback((id: number) => {
    const block = blocks.find((section) => section.id === id)
    if (!block) throw new Error('This section no longer exists.')
    return block
  })
  const announceMove = useAnnounceNewPosition()
  const move = useStableCallback((id: number, step: -1 | 1) => {
    const orderedIds = moveBlock(blocks, id, step)?.map((block) => block.id)
    if (!orderedIds) return
    void runButtonAction('move', async () => {
      await save(
        () => requests.reorder(orderedIds),
        (template) => ({ ...template, blocks: sortBlocksByIds(template.blocks, orderedIds) }),
      )
      announceMove(orderedIds.indexOf(id), orderedIds.length)
    })
  })
  const handleOpenPricebook = useStableCallback(openPricebook)
  return useMemo(() => {
    const saveField: SectionActions['saveField'] = async (id, change) => {
      const block = findBlock(id)
      const patch = change(block)
      /**
       * `config` is sent as a whole, so apply the change to its latest version. Otherwise, it could
       * overwrite what a colleague has changed in `config`, such as a price.
       */
      const getLatestPatch = async () => {
        if (!patch.config) return patch
        const latest = (await requests.read()).blocks.find((section) => section.id === id)
        return latest ? change(latest) : patch
      }
      // These two requests only differ in their error messages.
      const hasNewStyle = patch.config && patch.config.surface !== block.config?.surface
      const sendPatch = hasNewStyle ? requests.changeStyle : requests.changeBlock
      await save(
        async () => sendPatch(id, getBlockRequestFields(await getLatestPatch())),
        (template) => ({ ...template, blocks: patchBlockInList(template.blocks, id, patch) }),
      )
    }
    const createBlockRemover = (id: number) => (template: OpenTemplate) => ({
      ...template,
      blocks: template.blocks.filter((block) => block.id !== id),
    })
    return {
      isDocument: false,
      companyId,
      show,
      move,
      saveField,
      onTyping: () => {},
      openPricebook: handleOpenPricebook,
      change: (id, change) => void runButtonAction('change', () => saveField(id, change)),
      remove: (id) =>
        void runButtonAction('remove', async () => {
          if (confirmAction(`Remove the "${getBlockName(findBlock(id))}" section?`))
            await save(() => requests.removeBlock(id), createBlockRemover(id))
        }),
      replaceClause: (id, clause) =>
        void runButtonAction('change', () => saveField(id, () => getClauseBlockFields(clause))),
      add(block_type) {
        const source =
          getDocumentBlockLabels(block_type).kind === 'pricebook' ? 'pricelist' : 'generated'
        void runButtonAction('add', () => save(() => requests.addBlock({ block_type, source })))
      },
      addClause({ id: clause_id }) {
        const json = { block_type: 'clause', source: 'clause_library', clause_id }
        void runButtonAction('add', () => save(() => requests.addBlock(json)))
      },
    }
  }, [companyId, show, move, handleOpenPricebook, requests, save, runButtonAction, findBlock])
}

/**
 * Returns the fields of a section that are sent to the service. Of a clause, only the id is sent,
 * because its text is in the clause library.
 */
const getBlockRequestFields = ({ clause, ...fields }: BlockPatch): object =>
  clause ? { clause_id: clause.id } : fields
