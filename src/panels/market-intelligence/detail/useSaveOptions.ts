import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload } from '../../../kit/data/index.ts'
import { object, text } from '../../../lib/read.ts'
import { marketRequest, write } from '../requests.ts'
import type { LoadErrorKey, SaveKey } from './businessActionStores.ts'
import {
  readSaveOptions,
  type ContactProposal,
  type SaveOptions,
  type SaveTarget,
} from './saveOptions.ts'
import type { BusinessFacts } from './useBusinessActions.ts'
import type { BusinessActionRunner } from './useBusinessActionRunner.ts'

/**
 * Saves a business as a lead, and its people as contacts. The user first reviews what would change,
 * and selects which existing fields to update.
 */
export function useSaveOptions(
  { business, resultUrl, reload, isPhone }: BusinessFacts & { resultUrl: string },
  { runningAction, messages, run, setMessage }: BusinessActionRunner,
) {
  const [review, setReview] = useState<SaveOptions | null>(null)
  const [reviewOpenCount, setReviewOpenCount] = useState(0)
  const { selectedFields, toggleField, clearFieldsOf, clearAllFields } = useFieldSelection()
  const handoffUrl = `${resultUrl}/handoff`

  const fetchReview = async () => {
    const loadedReview = await marketRequest(handoffUrl, { read: readSaveOptions })
    setReview(loadedReview)
  }
  const reloadOpenReview = useEffectEvent(() => (review ? fetchReview() : undefined))
  useEffect(() => registerListReload(() => reloadOpenReview()), [])

  /** Returns whether both could be reloaded. */
  const reloadReviewAndList = async (): Promise<boolean> => {
    try {
      await fetchReview()
      return await reload()
    } catch {
      return false
    }
  }

  async function saveAsLeadOrContact(target: SaveTarget, contact?: ContactProposal) {
    const proposalKey = contact?.key ?? 'lead'
    /** Name of the running action, and of its message. */
    const saveKey: SaveKey = contact ? `contact:${contact.key}` : 'lead'
    const subject = contact?.name ?? business.name ?? 'The business'
    await run({ name: saveKey, messageKey: saveKey, subject }, async () => {
      const response = await write.create(
        handoffUrl,
        {
          target,
          ...(contact && { person_key: contact.key, fingerprint: contact.fingerprint }),
          fields: selectedFields[proposalKey] ?? [],
          ...(review?.lead && { expected_revision: review.lead.revision }),
        },
        { read: object({ message: text }) },
      )
      const message = response.message || `${subject} saved.`
      setMessage(saveKey, message)
      // On wide screens, all options are in one review, which starts over after each save. On
      // phones, keep the fields that the user has selected in the other sections.
      if (isPhone) clearFieldsOf(proposalKey)
      else clearAllFields()
      if (!(await reloadReviewAndList()))
        setMessage(saveKey, `${message} ${getReloadAfterSaveErrorMessage(target, isPhone)}`)
    })
  }

  return {
    /** What would change if the business and its people were saved. Null until it has loaded. */
    review,
    isReviewLoading: runningAction === 'load-save-options',
    /** Number of times the user has opened the save options. */
    reviewOpenCount,
    /** Loads the save options, and returns whether this worked. The error appears under this key. */
    openReview: (errorKey: LoadErrorKey) =>
      run({ name: 'load-save-options', messageKey: errorKey }, async () => {
        await fetchReview()
        setReviewOpenCount((count) => count + 1)
        clearAllFields()
      }),
    hasLoadFailed: (errorKey: LoadErrorKey) => messages[errorKey] !== undefined,
    closeReview: () => setReview(null),

    selectedFields,
    toggleField,
    saveAsLeadOrContact,
  }
}

/** Holds which fields of existing contacts and of the lead the user wants to update. */
function useFieldSelection() {
  /** Names of the selected fields, by the key of the contact, or under `lead`. */
  const [selectedFields, setSelectedFields] = useState<Readonly<Record<string, readonly string[]>>>(
    {},
  )
  return {
    selectedFields,
    toggleField: (proposalKey: ContactProposal['key'], field: string) =>
      setSelectedFields((current) => {
        const fields = current[proposalKey] ?? []
        const newFields = fields.includes(field)
          ? fields.filter((other) => other !== field)
          : [...fields, field]
        return { ...current, [proposalKey]: newFields }
      }),
    clearFieldsOf: (proposalKey: ContactProposal['key']) =>
      setSelectedFields(({ [proposalKey]: _, ...others }) => others),
    clearAllFields: () => setSelectedFields({}),
  }
}

function getReloadAfterSaveErrorMessage(target: SaveTarget, isPhone: boolean): string {
  const phoneSection = target === 'contact' ? 'Save to Contacts' : 'Lead Tracker'
  const sectionName = isPhone ? phoneSection : 'Save / review updates'
  return `This view could not refresh. Reopen ${sectionName} to confirm the latest details; do not submit the same save again.`
}
