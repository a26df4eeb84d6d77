import { useMemo, useRef } from 'react'
import { useActionRunner, useLoadRecord, useStableCallback } from '../../../../kit/data/index.ts'
import type { OpenTemplate } from '../records.ts'
import { loadDocumentTemplate, createDocumentTemplateClient } from './templates.ts'

type Change = (template: OpenTemplate) => OpenTemplate
const unchanged: Change = (template) => template

export type TemplateState = ReturnType<typeof useDocumentTemplate>

/**
 * Loads the document template that is open in the editor, and saves changes to it. Each change is
 * displayed immediately and saved separately.
 */
export function useDocumentTemplate(companyId: number, id: number) {
  const record = useLoadRecord(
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
  const replaceTemplate = (newTemplate: OpenTemplate) =>
    record.setData(({ preview }) => ({ ...newTemplate, preview: newTemplate.preview ?? preview }))

  /**
   * Saves a change with `send`, and displays the template that it returns. Until then, the template
   * is displayed with the `expectedChange`.
   */
  const save = useStableCallback(
    async (
      send: () => Promise<OpenTemplate>,
      expectedChange: Change = unchanged,
    ): Promise<void> => {
      let hasResponse = false
      const sendAndShowResponse = async () => {
        const newTemplate = await send()
        hasResponse = true
        replaceTemplate(newTemplate)
      }
      const saving = record.changeOptimistically(sendAndShowResponse, (template) =>
        // This is also called after the save, but the response already contains the change.
        hasResponse ? template : expectedChange(template),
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
   * Runs an action that the user has started by clicking a button. Other buttons are disabled until
   * it ends.
   */
  const runButtonAction = useStableCallback((name: string, work: () => Promise<void>) =>
    action.run(name, work),
  )

  return {
    record,
    action,
    requests,
    replaceTemplate,
    save,
    runButtonAction,
    /** Waits for pending saves. Returns false if any of them failed. */
    async waitForSaves(): Promise<boolean> {
      const results = await Promise.allSettled(pendingSaves.current)
      return results.every(({ status }) => status === 'fulfilled')
    },
  }
}
