import { useMemo, useRef } from 'react'
import { useActionRunner, useRecord, useStableCallback } from '../../../../kit/data/index.ts'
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
import { loadDocumentTemplate, createDocumentTemplateClient } from './templates.ts'

type Change = (template: OpenTemplate) => OpenTemplate
const unchanged: Change = (template) => template

/**
 * Loads the document template that is open in the editor, and saves changes to it. Each change is
 * displayed immediately and saved separately.
 */
export function useDocumentTemplate(companyId: number, id: number) {
  const record = useRecord(
    ['document template', companyId, id],
    (signal) => loadDocumentTemplate(companyId, id, signal),
    { reloadOn: ['company_documents'] },
  )
  const action = useActionRunner()
  const requests = useMemo(() => createDocumentTemplateClient(companyId, id), [companyId, id])
  const pendingSaves = useRef(new Set<Promise<void>>())

  /**
   * Replaces the displayed template with the version from a response. If the response has no
   * preview, the current one is kept.
   */
  const replaceTemplateKeepingPreview = (newTemplate: OpenTemplate) =>
    record.change(({ preview }) => ({ ...newTemplate, preview: newTemplate.preview ?? preview }))

  const save = useStableCallback(
    async (send: () => Promise<OpenTemplate>, applyExpected: Change = unchanged): Promise<void> => {
      let hasResponse = false
      const saving = record.changeOptimistically(
        async () => {
          const answer = await send()
          hasResponse = true
          replaceTemplateKeepingPreview(answer)
        },
        // Until the response arrives, display the template as it is expected to be after the save.
        (template) => (hasResponse ? template : applyExpected(template)),
      )
      pendingSaves.current.add(saving)
      try {
        await saving
      } finally {
        pendingSaves.current.delete(saving)
      }
    },
  )
  /**
   * Saves a change that the user has made by clicking a button. Other buttons are disabled until it
   * is saved.
   */
  const runExclusively = useStableCallback((name: string, work: () => Promise<void>) =>
    action.run(name, work),
  )

  return {
    record,
    action,
    requests,
    replaceTemplate: replaceTemplateKeepingPreview,
    save,
    runExclusively,
    /** Waits for pending saves. Returns false if any of them failed. */
    async waitForSaves(): Promise<boolean> {
      const results = await Promise.allSettled(pendingSaves.current)
      return results.every(({ status }) => status === 'fulfilled')
    },
  }
}

export type TemplateState = ReturnType<typeof useDocumentTemplate>

interface SectionActionsOptions {
  companyId: number
  show: (id: number) => void
  openPricebook: () => void
}

/** Returns the functions for editing the sections of a template. Each change sends a request. */
export function useTemplateSectionActions(
  { record, requests, save, runExclusively }: TemplateState,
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
    void runExclusively('move', async () => {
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
      const isStyle = patch.config && patch.config.surface !== block.config?.surface
      await save(
        async () => {
          // `config` is sent as a whole, so apply the change to its latest version. Otherwise, it
          // could overwrite what a colleague has changed in `config`, such as a price.
          const latest =
            patch.config && (await requests.read()).blocks.find((section) => section.id === id)
          const latestPatch = latest ? change(latest) : patch
          const fields = getBlockRequestFields(latestPatch)
          return isStyle ? requests.changeStyle(id, fields) : requests.changeBlock(id, fields)
        },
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
      change: (id, change) => void runExclusively('change', () => saveField(id, change)),
      remove: (id) =>
        void runExclusively('remove', async () => {
          if (confirmAction(`Remove the "${getBlockName(findBlock(id))}" section?`))
            await save(() => requests.removeBlock(id), createBlockRemover(id))
        }),
      replaceClause: (id, clause) =>
        void runExclusively('change', () => saveField(id, () => getClauseBlockFields(clause))),
      add(block_type) {
        const source =
          getDocumentBlockLabels(block_type).kind === 'pricebook' ? 'pricelist' : 'generated'
        void runExclusively('add', () => save(() => requests.addBlock({ block_type, source })))
      },
      addClause({ id: clause_id }) {
        const json = { block_type: 'clause', source: 'clause_library', clause_id }
        void runExclusively('add', () => save(() => requests.addBlock(json)))
      },
    }
  }, [companyId, show, move, handleOpenPricebook, requests, save, runExclusively, findBlock])
}

/**
 * Returns the fields of a section that are sent to the service. Of a clause, only the id is sent,
 * because its text is in the clause library.
 */
const getBlockRequestFields = ({ clause, ...fields }: BlockPatch): object =>
  clause ? { clause_id: clause.id } : fields
