import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { readImportResult, type ImportResult } from './performance.ts'
import { importAdReport } from './performanceWrites.ts'

export type AdReportImports = ReturnType<typeof useAdReportImports>

/**
 * Imports ad reports and keeps the result for each campaign, so that it is still displayed if the
 * user has switched to another section in the meantime.
 */
export function useAdReportImports(toast: (text: string) => void) {
  const { run, isBusy } = useActionRunner()
  const [results, setResults] = useState<Readonly<Record<number, ImportResult | null>>>({})
  const setImportResult = (campaignId: number, result: ImportResult | null) =>
    setResults((current) => ({ ...current, [campaignId]: result }))
  return {
    isBusy: (campaignId: number) => isBusy(`import ${campaignId}`),
    getResult: (campaignId: number) => results[campaignId] ?? null,
    dismissResult: (campaignId: number) => setImportResult(campaignId, null),
    importFile: (campaignId: number, file: File) =>
      run(`import ${campaignId}`, async () => {
        setImportResult(campaignId, null)
        try {
          const result = await importAdReport(campaignId, file)
          setImportResult(campaignId, result)
          const { message, inserted, skipped_exact: skipped } = result
          toast(
            message ||
              `Imported ${inserted} performance row(s); ${skipped} exact duplicate(s) skipped.`,
          )
        } catch (failure) {
          // The response to a rejected import says which rows were the reason.
          const response = failure instanceof RequestError ? failure.body : null
          setImportResult(campaignId, {
            ...readImportResult(response ?? {}),
            error: getErrorMessage(failure),
            isUnknown: isRequestOutcomeUnknown(failure),
          })
          throw failure
        }
      }),
  }
}
