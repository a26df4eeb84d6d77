import { object, text } from '../../../lib/read.ts'
import { idempotentRequest } from '../client.ts'
import type { SaveKey } from './businessActionStores.ts'
import type { ContactProposal, SaveTarget } from './savePreview.ts'
import type { BusinessActionOptions } from './useBusinessActions.ts'
import type { BusinessActionRunner } from './useBusinessActionRunner.ts'
import { useFieldSelection } from './useFieldSelection.ts'
import { useSavePreview } from './useSavePreview.ts'

/**
 * Saves a business as a lead, and its people as contacts. The user first sees a preview of what would
 * change, and selects which existing fields to update.
 */
export function useBusinessSave(
  {
    business,
    resultUrl,
    reload: reloadList,
    isPhone,
  }: BusinessActionOptions & { resultUrl: string },
  runner: BusinessActionRunner,
) {
  const saveUrl = `${resultUrl}/handoff`
  const { selectedFields, toggleField, clearFieldsOf, clearAllFields } = useFieldSelection()
  const { refreshSavePreview, ...preview } = useSavePreview(saveUrl, runner, clearAllFields)

  async function save(target: SaveTarget, contact?: ContactProposal) {
    const { savePreview } = preview
    const saveKey: SaveKey = contact ? `contact:${contact.key}` : 'lead'
    const subject = contact?.name ?? business.name ?? 'The business'
    await runner.run({ name: saveKey, messageKey: saveKey, subject }, async () => {
      const response = await idempotentRequest.create(
        saveUrl,
        {
          target,
          ...(contact && { person_key: contact.key, fingerprint: contact.fingerprint }),
          fields: selectedFields[saveKey] ?? [],
          ...(savePreview?.lead && { expected_revision: savePreview.lead.revision }),
        },
        { read: object({ message: text }) },
      )
      const message = response.message || `${subject} saved.`
      runner.setMessage(saveKey, message)
      // On wide screens, the whole preview is displayed together, and starts over after each save. On
      // phones, keep the fields that the user has selected in the other sections.
      if (isPhone) clearFieldsOf(saveKey)
      else clearAllFields()
      if (!(await refreshPreviewAndList())) {
        const reloadError = getReloadAfterSaveErrorMessage(target, isPhone)
        runner.setMessage(saveKey, `${message} ${reloadError}`)
      }
    })
  }

  /** Returns whether both could be reloaded. */
  async function refreshPreviewAndList(): Promise<boolean> {
    try {
      await refreshSavePreview()
      return await reloadList()
    } catch {
      return false
    }
  }

  return {
    ...preview,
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
