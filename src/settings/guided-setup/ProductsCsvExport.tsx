/*
 * Turns the selected product suggestions into a CSV file in two steps. `prepare` sends their
 * values to the service and keeps the URL that it returns, and the download button is shown only
 * while there is a URL. Edits don't clear it by themselves, so the hook's caller has to call
 * `discardOutdatedFile`.
 */
import { useState } from 'react'
import type { Action } from '../../kit/data/index.ts'
import { Button, HintText, ServiceDownload } from '../../kit/ui/index.ts'
import type { SuggestionDraftStore } from './drafts.ts'
import { requestProductsCsvUrl } from './run.ts'

interface ProductsCsvOptions {
  runId: string
  draftStore: SuggestionDraftStore
  action: Action
  showToast: (text: string) => void
}

type ProductsCsv = ReturnType<typeof useProductsCsv>

/** Creates a CSV file of the selected products. */
export function useProductsCsv({ runId, draftStore, action, showToast }: ProductsCsvOptions) {
  const [url, setUrl] = useState('')
  return {
    /** Empty until the file has been prepared. */
    url,
    prepare: () =>
      void action.run('csv', async () => {
        // Read when the action runs, not during rendering, so the file contains the latest edits.
        // Selected indexes 0 and 2 give the values of those two drafts, in that order.
        const { drafts, selectedIndexes } = draftStore.getState()
        const products = selectedIndexes.map((index) => drafts[index]!.suggestion.values)
        // If this request fails, neither the URL nor the toast is updated.
        setUrl(await requestProductsCsvUrl(runId, products))
        showToast(
          'CSV prepared with the Products & Pricing template columns. Download, then use Import CSV. No company products were changed.',
        )
      }),
    /** Call this when the user changes or selects products. */
    discardOutdatedFile: () => setUrl(''),
  }
}

interface ProductsCsvExportProps {
  csv: ProductsCsv
  selectedCount: number
  isBusy: boolean
}

export function ProductsCsvExport({ csv, selectedCount, isBusy }: ProductsCsvExportProps) {
  return (
    <>
      <div className="qv-guided-buttons">
        <Button size="small" disabled={isBusy || selectedCount === 0} onClick={csv.prepare}>
          Prepare CSV ({selectedCount} selected)
        </Button>
        {csv.url && (
          <ServiceDownload size="small" href={csv.url}>
            Download product CSV
          </ServiceDownload>
        )}
      </div>
      <HintText>
        Uses the exact import columns. Blank quoting permission uses the company default. No import
        happens automatically.
      </HintText>
    </>
  )
}
