import { useMemo, useRef } from 'react'
import { useActionRunner, useLoadRecord, useStableCallback } from '../../../../kit/data/index.ts'
import type { OpenTemplate } from '../records.ts'
import { loadDocumentTemplate, createDocumentTemplateClient } from './templates.ts'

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

  /** Displays the template from a response. */
  const replaceTemplate = (newTemplate: OpenTemplate) =>
    record.setData((template) => keepPreviewIfMissing(newTemplate, template))

  /**
   * Saves a change with `send`, and displays the template that it returns. Until then, the template
   * is displayed with the `expectedChange`.
   */
  const save = useStableCallback(
    async (
      send: () => Promise<OpenTemplate>,
      expectedChange: (template: OpenTemplate) => OpenTemplate = (template) => template,
    ): Promise<void> => {
      // Used for what is displayed and, after the save, for the loaded data.
      let updateTemplate = expectedChange
      const pendingSave = record.changeOptimistically({
        update: (template) => updateTemplate(template),
        save: async () => {
          const savedTemplate = await send()
          updateTemplate = (template) => keepPreviewIfMissing(savedTemplate, template)
        },
      })
      pendingSaves.current.add(pendingSave)
      try {
        await pendingSave
      } finally {
        pendingSaves.current.delete(pendingSave)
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

/** Responses can lack the template's preview. The current one is then kept. */
const keepPreviewIfMissing = (newTemplate: OpenTemplate, { preview }: OpenTemplate) => ({
  ...newTemplate,
  preview: newTemplate.preview ?? preview,
})
