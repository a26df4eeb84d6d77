import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload } from '../../../kit/data/index.ts'
import { object, text } from '../../../lib/read.ts'
import { marketRequest, write } from '../client.ts'
import type { LoadErrorKey, SaveKey } from './businessActionStores.ts'
import {
  readSaveOptions,
  type ContactProposal,
  type SaveOptions,
  type SaveTarget,
} from './saveOptions.ts'
import type { BusinessActionOptions } from './useBusinessActions.ts'
import type { BusinessActionRunner } from './useBusinessActionRunner.ts'
import { useFieldSelection } from './useFieldSelection.ts'

/**
 * Saves a business as a lead, and its people as contacts. The user first loads the save options,
 * which list what would change, and selects which existing fields to update.
 */
export function useSaveOptions(
  {
    business,
    resultUrl,
    reload: reloadList,
    isPhone,
  }: BusinessActionOptions & { resultUrl: string },
  runner: BusinessActionRunner,
) {
  const [saveOptions, setSaveOptions] = useState<SaveOptions | null>(null)
  const [saveOptionsLoadCount, setSaveOptionsLoadCount] = useState(0)
  const { selectedFields, toggleField, clearFieldsOf, clearAllFields } = useFieldSelection()
  const saveUrl = `${resultUrl}/handoff`

  const fetchSaveOptions = async () => {
    const loadedOptions = await marketRequest(saveUrl, { read: readSaveOptions })
    setSaveOptions(loadedOptions)
  }
  const reloadSaveOptions = useEffectEvent(() => (saveOptions ? fetchSaveOptions() : undefined))
  useEffect(() => registerListReload(() => reloadSaveOptions()), [])

  /** Returns whether both could be reloaded. */
  const reloadSaveOptionsAndList = async (): Promise<boolean> => {
    try {
      await fetchSaveOptions()
      return await reloadList()
    } catch {
      return false
    }
  }

  async function save(target: SaveTarget, contact?: ContactProposal) {
    const saveKey: SaveKey = contact ? `contact:${contact.key}` : 'lead'
    const subject = contact?.name ?? business.name ?? 'The business'
    await runner.run({ name: saveKey, messageKey: saveKey, subject }, async () => {
      const response = await write.create(
        saveUrl,
        {
          target,
          ...(contact && { person_key: contact.key, fingerprint: contact.fingerprint }),
          fields: selectedFields[saveKey] ?? [],
          ...(saveOptions?.lead && { expected_revision: saveOptions.lead.revision }),
        },
        { read: object({ message: text }) },
      )
      const message = response.message || `${subject} saved.`
      runner.setMessage(saveKey, message)
      // On wide screens, all options are displayed together, and start over after each save. On
      // phones, keep the fields that the user has selected in the other sections.
      if (isPhone) clearFieldsOf(saveKey)
      else clearAllFields()
      if (!(await reloadSaveOptionsAndList())) {
        const reloadError = getReloadAfterSaveErrorMessage(target, isPhone)
        runner.setMessage(saveKey, `${message} ${reloadError}`)
      }
    })
  }

  return {
    /** What would change if the business and its people were saved. Null until it has loaded. */
    saveOptions,
    areSaveOptionsLoading: runner.runningAction === 'load-save-options',
    /** Increases each time the user opens the save options, which then scroll into view again. */
    saveOptionsLoadCount,
    /** Returns whether the save options have loaded. If not, the error appears under `errorKey`. */
    loadSaveOptions: (errorKey: LoadErrorKey) =>
      runner.run({ name: 'load-save-options', messageKey: errorKey }, async () => {
        await fetchSaveOptions()
        setSaveOptionsLoadCount((count) => count + 1)
        clearAllFields()
      }),
    hasLoadError: (errorKey: LoadErrorKey) => runner.messages[errorKey] !== undefined,
    closeSaveOptions: () => setSaveOptions(null),

    selectedFields,
    toggleField,
    /** Saves the business as a lead. If it's already one, updates its selected fields. */
    saveLead: () => save('lead'),
    /** Saves a person as a contact. If they are already one, updates the selected fields. */
    saveContact: (contact: ContactProposal) => save('contact', contact),
    /** Links a contact to the lead. Creates both if they don't exist yet. */
    linkContactToLead: (contact: ContactProposal) => save('lead_contact', contact),
  }
}

function getReloadAfterSaveErrorMessage(target: SaveTarget, isPhone: boolean): string {
  const phoneSection = target === 'contact' ? 'Save to Contacts' : 'Lead Tracker'
  const sectionName = isPhone ? phoneSection : 'Save / review updates'
  return `This view could not refresh. Reopen ${sectionName} to confirm the latest details; do not submit the same save again.`
}
