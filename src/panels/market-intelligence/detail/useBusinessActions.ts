import { confirmAction } from '../../../kit/ui/index.ts'
import { flag, record, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { Business } from '../records.ts'
import { write } from '../requests.ts'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { useBusinessActionRunner, type BusinessActionRunner } from './useBusinessActionRunner.ts'
import { useSaveOptions } from './useSaveOptions.ts'

export type BusinessState = ReturnType<typeof useBusinessActions>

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
  const listId = useSearchTabState((slot) => slot.listId)
  const runner = useBusinessActionRunner(business.id ?? 0)
  const resultUrl = path`/api/mi/results/${business.id ?? 0}`
  const saveOptions = useSaveOptions({ ...facts, resultUrl }, runner)
  return {
    ...facts,
    runner,
    resultUrl,
    saveOptions,

    /** Repeats the research on the website and other sources of the business. */
    async repeatResearch() {
      if (!confirmAction(RESEARCH_AGAIN)) return
      await runner.runWithMessage({ name: 'research', messageKey: 'research' }, async () => {
        await write.add(`${resultUrl}/re-enrich`)
        panel.showListProgress(listId, 'Re-enriching single result...', 1)
        runner.announceMessage(
          'research',
          'Business research started. You can close the panel; saved findings remain available.',
        )
      })
    },

    /** Buys missing company data from a provider. */
    async fillCompanyGaps() {
      if (!confirmAction(FILL_GAPS)) return
      await runner.runWithMessage({ name: 'gaps', messageKey: 'research' }, async () => {
        const { message, post_write_verified, status } = await write.add(
          `${resultUrl}/apollo-enhance`,
          {},
          { idIn: 'body', read: readEnhanced },
        )
        runner.announceMessage('research', message || 'Enhanced')
        // Reload only if the service has confirmed that the data is saved, now or earlier.
        const isDataSaved = post_write_verified || status === 'verified_existing'
        if (isDataSaved && !(await reload()))
          runner.setMessage(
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
}: Pick<BusinessActionRunner, 'doing' | 'messages'>) =>
  doing === 'batch' || Boolean(messages['batch'])

const readEnhanced = record({ message: text, post_write_verified: flag, status: text })

const RESEARCH_AGAIN =
  'Re-enrich this result? Quorvin will re-run website/provider research while preserving the currently saved data until replacement data succeeds.'

const FILL_GAPS = `Enhance this company with Apollo?

This requests paid Apollo organization data (approximately 1 Apollo credit). Quorvin will not automatically retry an uncertain provider response.`
