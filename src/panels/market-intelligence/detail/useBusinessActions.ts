import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { flag, object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { Business, Person, ProviderMatch } from '../records.ts'
import { idempotentRequest } from '../client.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { getPersonKey } from './people.ts'
import { useBusinessActionRunner } from './useBusinessActionRunner.ts'
import { useBusinessSave } from './useBusinessSave.ts'

export type BusinessActions = ReturnType<typeof useBusinessActions>

export interface BusinessActionOptions {
  business: Business
  /** Reloads the list and returns whether it worked. */
  reload: () => Promise<boolean>
  isPhone: boolean
}

/** Actions for a business in a saved list: running them, saving the business, and more research. */
export function useBusinessActions(options: BusinessActionOptions) {
  const { business, reload } = options
  const market = useMarket()
  const listId = useSearchTabState((searchTab) => searchTab.listId)
  // Without an id, there are no buttons for these actions, so 0 is never sent.
  const businessId = business.id ?? 0
  const runner = useBusinessActionRunner(businessId)
  const resultUrl = path`/api/mi/results/${businessId}`
  const saveActions = useBusinessSave({ ...options, resultUrl }, runner)
  return {
    ...options,
    ...saveActions,
    runner,
    resultUrl,

    /** Repeats the research on the website and other sources of the business. */
    async refreshDetails() {
      if (!confirmAction(CONFIRM_REFRESH_DETAILS)) return
      await runner.run({ name: 'refresh-details', messageKey: 'research' }, async () => {
        await idempotentRequest.create(`${resultUrl}/re-enrich`)
        market.showListProgress(listId, 'Re-enriching single result...', 1)
        runner.setAndAnnounceMessage(
          'research',
          'Business research started. You can close the panel; saved findings remain available.',
        )
      })
    },

    /** Buys missing company data from a provider. */
    async fillDataGaps() {
      if (!confirmAction(CONFIRM_FILL_DATA_GAPS)) return
      await runner.run({ name: 'fill-data-gaps', messageKey: 'research' }, async () => {
        const { message, post_write_verified, status } = await idempotentRequest.create(
          `${resultUrl}/apollo-enhance`,
          {},
          { requestIdIn: 'body', read: readDataGapsResponse },
        )
        runner.setAndAnnounceMessage('research', message || 'Enhanced')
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

    /** Accepts the match that a data provider has found for a person. */
    acceptContactMatch(person: Person, match: ProviderMatch) {
      const personKey = getPersonKey(person)
      const messageKey = `person:${personKey}` as const
      return runner.run({ name: `accept-match:${personKey}` }, async () => {
        runner.setMessage(messageKey, null)
        try {
          const { message } = await idempotentRequest.create(
            `${resultUrl}/apollo-review/accept`,
            { expected_review: match.sent },
            { read: object({ message: text }) },
          )
          saveActions.closeSavePreview()
          const isReloaded = await reload()
          runner.setAndAnnounceMessage(
            messageKey,
            isReloaded ? message || 'Match accepted.' : MATCH_ACCEPTED_BUT_NOT_RELOADED,
          )
        } catch (failure) {
          const errorMessage = getErrorMessage(failure)
          // Show the current status of the match, which may be the reason for the failure.
          const isReloaded = await reload()
          const reloadResult = isReloaded ? LATEST_DETAILS_SHOWN : LATEST_DETAILS_NOT_LOADED
          runner.setMessage(messageKey, `${errorMessage} ${reloadResult}`, { isError: true })
        }
      })
    },
  }
}

const readDataGapsResponse = object({ message: text, post_write_verified: flag, status: text })

const CONFIRM_REFRESH_DETAILS =
  'Re-enrich this result? Quorvin will re-run website/provider research while preserving the currently saved data until replacement data succeeds.'

const CONFIRM_FILL_DATA_GAPS = `Enhance this company with Apollo?

This requests paid Apollo organization data (approximately 1 Apollo credit). Quorvin will not automatically retry an uncertain provider response.`

const MATCH_ACCEPTED_BUT_NOT_RELOADED =
  'Match accepted, but this view could not refresh. Reopen the saved list to see it. No new lookup is needed.'

const LATEST_DETAILS_SHOWN = 'The latest saved details are now shown.'

const LATEST_DETAILS_NOT_LOADED =
  'This view could not refresh. Close and reopen this saved list before trying again.'
