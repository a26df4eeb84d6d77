import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload, useActionRunner, useStore } from '../../../kit/data/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import { flag, record, text } from '../../../lib/read.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import type { Business } from '../records.ts'
import { marketRequest as ask, write } from '../requests.ts'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { readSaveReview, type ContactProposal, type SaveReview, type SaveTarget } from './review.ts'

export type BusinessState = ReturnType<typeof useBusinessActions>

interface BusinessFacts {
  business: Business
  /** Reloads the list and returns whether it worked. */
  reload: () => Promise<boolean>
  isPhone: boolean
}

/**
 * Actions for a business in a saved list. Only one runs at a time, and each shows its result next
 * to its button.
 */
export function useBusinessActions({ business, reload, isPhone }: BusinessFacts) {
  const panel = useMarketPanel()
  const listId = useSearchTabState((slot) => slot.listId)
  const action = useActionRunner()
  const store = panel.getBusinessActionStore(business.id ?? 0)
  const { doing, messages } = useStore(store)
  const announce = useToast('screen-reader')
  const [review, setReview] = useState<SaveReview | null>(null)
  /**
   * Number of times the user has opened the save options. Used as a key, so that the options scroll
   * into view each time.
   */
  const [reviewRequestCount, setReviewRequestCount] = useState(0)
  const [selectedFields, setSelectedFields] = useState<Readonly<Record<string, readonly string[]>>>(
    {},
  )
  const address = path`/api/mi/results/${business.id ?? 0}`

  const setActionMessage = (messageKey: string, text: string | null, isError = false) =>
    store.setState(({ messages: { [messageKey]: _, ...others } }) => ({
      messages: text ? { ...others, [messageKey]: { text, isError } } : others,
    }))

  /**
   * Shows a result message. Screen readers also announce it, because the focus stays on the clicked
   * button.
   */
  const showAndAnnounceMessage = (messageKey: string, text: string) => {
    setActionMessage(messageKey, text)
    announce(text)
  }

  /**
   * Runs an action, unless another one is still running. All buttons are disabled in the meantime.
   */
  const runBusinessAction = async (name: string, work: () => Promise<void>) => {
    if (store.getState().doing) return false
    return action.run('work', async () => {
      store.setState({ doing: name })
      try {
        await work()
      } finally {
        store.setState({ doing: null })
      }
    })
  }

  /**
   * Runs an action on the business. If it fails, shows the error where the message for `messageKey`
   * is displayed.
   */
  const runActionAndShowError = (name: string, messageKey: string, work: () => Promise<void>) =>
    runBusinessAction(name, async () => {
      setActionMessage(messageKey, null)
      try {
        await work()
      } catch (failure) {
        setActionMessage(messageKey, getErrorMessage(failure), true)
        throw failure
      }
    })

  const fetchSaveReview = async () => {
    const loadedReview = await ask(`${address}/handoff`, { read: readSaveReview })
    setReview(loadedReview)
  }
  const reloadSaveReview = useEffectEvent(() => (review ? fetchSaveReview() : undefined))
  useEffect(() => registerListReload(() => reloadSaveReview()), [])

  async function saveAsLeadOrContact(target: SaveTarget, contact?: ContactProposal) {
    const key = contact?.key ?? 'lead'
    const messageKey = contact ? `contact:${key}` : 'lead'
    const name = contact?.name ?? business.name ?? 'The business'
    await runBusinessAction(messageKey, async () => {
      setActionMessage(messageKey, null)
      let message: string
      try {
        const answer = await write.add(
          `${address}/handoff`,
          {
            target,
            ...(contact && { person_key: contact.key, fingerprint: contact.fingerprint }),
            fields: selectedFields[key] ?? [],
            ...(review?.lead && { expected_revision: review.lead.revision }),
          },
          { read: record({ message: text }) },
        )
        message = answer.message || `${name} saved.`
      } catch (failure) {
        setActionMessage(messageKey, `${name}: ${getErrorMessage(failure)}`, true)
        throw failure
      }
      setActionMessage(messageKey, message)
      setSelectedFields(({ [key]: _, ...others }) => (isPhone ? others : {}))
      const isReloaded = await fetchSaveReview().then(reload, () => false)
      if (!isReloaded)
        setActionMessage(
          messageKey,
          `${message} ${getReloadAfterSaveErrorMessage(target, isPhone)}`,
        )
    })
  }

  return {
    business,
    address,
    reload,
    isPhone,
    doing,
    busy: doing !== null,
    messages,
    setMessage: setActionMessage,
    announceMessage: showAndAnnounceMessage,
    run: runBusinessAction,
    runWithMessage: runActionAndShowError,
    review,
    reviewRequestCount,
    selectedFields,
    saveAsLeadOrContact,

    /** Loads what would change if the business were saved as a lead and its people as contacts. */
    loadSaveReview: (messageKey: string) =>
      runActionAndShowError('review', messageKey, async () => {
        await fetchSaveReview()
        setReviewRequestCount((known) => known + 1)
        setSelectedFields({})
      }),
    dropReview: () => setReview(null),
    toggleField: (key: ContactProposal['key'], field: string) =>
      setSelectedFields((known) => {
        const fields = known[key] ?? []
        const next = fields.includes(field)
          ? fields.filter((other) => other !== field)
          : [...fields, field]
        return { ...known, [key]: next }
      }),

    /** Repeats the research on the website and other sources of the business. */
    async repeatResearch() {
      if (!confirmAction(RESEARCH_AGAIN)) return
      await runActionAndShowError('research', 'research', async () => {
        await write.add(`${address}/re-enrich`)
        panel.showListProgress(listId, 'Re-enriching single result...', 1)
        showAndAnnounceMessage(
          'research',
          'Business research started. You can close the panel; saved findings remain available.',
        )
      })
    },

    /** Buys missing company data from a provider. */
    async fillCompanyGaps() {
      if (!confirmAction(FILL_GAPS)) return
      await runActionAndShowError('gaps', 'research', async () => {
        const { message, post_write_verified, status } = await write.add(
          `${address}/apollo-enhance`,
          {},
          { idIn: 'body', read: readEnhanced },
        )
        showAndAnnounceMessage('research', message || 'Enhanced')
        if (!post_write_verified && status !== 'verified_existing') return
        if (!(await reload()))
          setActionMessage(
            'research',
            'Company details were saved, but this view could not refresh. Reopen the saved list before trying again.',
          )
      })
    },
  }
}

/**
 * Returns whether contact details of the business's people are being looked up, or the result of
 * such a lookup is still displayed.
 */
export const hasContactLookupStatus = ({
  doing,
  messages,
}: Pick<BusinessState, 'doing' | 'messages'>) => doing === 'batch' || Boolean(messages['batch'])

const readEnhanced = record({ message: text, post_write_verified: flag, status: text })

const RESEARCH_AGAIN =
  'Re-enrich this result? Quorvin will re-run website/provider research while preserving the currently saved data until replacement data succeeds.'

const FILL_GAPS = `Enhance this company with Apollo?

This requests paid Apollo organization data (approximately 1 Apollo credit). Quorvin will not automatically retry an uncertain provider response.`

function getReloadAfterSaveErrorMessage(target: SaveTarget, isPhone: boolean): string {
  const phoneSection = target === 'contact' ? 'Save to Contacts' : 'Lead Tracker'
  const sectionName = isPhone ? phoneSection : 'Save / review updates'
  return `This view could not refresh. Reopen ${sectionName} to confirm the latest details; do not submit the same save again.`
}
