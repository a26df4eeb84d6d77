import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { flag, object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { Business, Person, ProviderMatch } from '../records.ts'
import { write } from '../requests.ts'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { getPersonKey } from './people.ts'
import { useBusinessActionRunner, type BusinessActionRunner } from './useBusinessActionRunner.ts'
import { useSaveOptions } from './useSaveOptions.ts'

export type BusinessActions = ReturnType<typeof useBusinessActions>

export interface BusinessFacts {
  business: Business
  /** Reloads the list and returns whether it worked. */
  reload: () => Promise<boolean>
  isPhone: boolean
}

/** Actions for a business in a saved list: running them, saving the business, and more research. */
export function useBusinessActions(facts: BusinessFacts) {
  const { business, reload } = facts
  const panel = useMarketPanel()
  const listId = useSearchTabState((searchTab) => searchTab.listId)
  // Without an id, there are no buttons for these actions, so 0 is never sent.
  const businessId = business.id ?? 0
  const runner = useBusinessActionRunner(businessId)
  const resultUrl = path`/api/mi/results/${businessId}`
  const saveOptions = useSaveOptions({ ...facts, resultUrl }, runner)
  return {
    ...facts,
    runner,
    resultUrl,
    saveOptions,

    /** Repeats the research on the website and other sources of the business. */
    async refreshDetails() {
      if (!confirmAction(CONFIRM_REFRESH_DETAILS)) return
      await runner.run({ name: 'refresh-details', messageKey: 'research' }, async () => {
        await write.create(`${resultUrl}/re-enrich`)
        panel.showListProgress(listId, 'Re-enriching single result...', 1)
        runner.announceMessage(
          'research',
          'Business research started. You can close the panel; saved findings remain available.',
        )
      })
    },

    /** Buys missing company data from a provider. */
    async fillDataGaps() {
      if (!confirmAction(CONFIRM_FILL_DATA_GAPS)) return
      await runner.run({ name: 'fill-data-gaps', messageKey: 'research' }, async () => {
        const { message, post_write_verified, status } = await write.create(
          `${resultUrl}/apollo-enhance`,
          {},
          { requestIdIn: 'body', read: readEnhanced },
        )
        runner.announceMessage('research', message || 'Enhanced')
        // Reload only if the service has confirmed that the data is saved, now or earlier.
        const isDataSaved = post_write_verified || status === 'verified_existing'
        // A failed reload isn't displayed as an error, because the data is saved.
        if (isDataSaved && !(await reload()))
          runner.setMessage(
            'research',
            'Company details were saved, but this view could not refresh. Reopen the saved list before trying again.',
          )
      })
    },

    /**
     * Accepts the match that a data provider has found for a person. If this fails, the list is
     * reloaded, too, to show the current status of the match.
     */
    acceptContactMatch: (person: Person, review: ProviderMatch) =>
      runner.runWithOwnMessages(`accept-match:${getPersonKey(person)}`, async () => {
        const messageKey = `person:${getPersonKey(person)}` as const
        runner.setMessage(messageKey, null)
        try {
          const response = await write.create(
            `${resultUrl}/apollo-review/accept`,
            { expected_review: review.sent },
            { read: object({ message: text }) },
          )
          saveOptions.closeReview()
          const isReloaded = await reload()
          runner.announceMessage(
            messageKey,
            isReloaded
              ? response.message || 'Match accepted.'
              : 'Match accepted, but this view could not refresh. Reopen the saved list to see it. No new lookup is needed.',
          )
        } catch (failure) {
          const errorMessage = getErrorMessage(failure)
          const isReloaded = await reload()
          runner.setMessage(
            messageKey,
            isReloaded
              ? `${errorMessage} The latest saved details are now shown.`
              : `${errorMessage} This view could not refresh. Close and reopen this saved list before trying again.`,
            true,
          )
        }
      }),
  }
}

/**
 * Returns whether contact details of the business's people are being looked up, or the result of
 * such a lookup is still displayed.
 */
export const hasContactLookupStatus = ({
  runningAction,
  messages,
}: Pick<BusinessActionRunner, 'runningAction' | 'messages'>) =>
  runningAction === 'look-up-contacts' || Boolean(messages['contact-lookup'])

const readEnhanced = object({ message: text, post_write_verified: flag, status: text })

const CONFIRM_REFRESH_DETAILS =
  'Re-enrich this result? Quorvin will re-run website/provider research while preserving the currently saved data until replacement data succeeds.'

const CONFIRM_FILL_DATA_GAPS = `Enhance this company with Apollo?

This requests paid Apollo organization data (approximately 1 Apollo credit). Quorvin will not automatically retry an uncertain provider response.`
