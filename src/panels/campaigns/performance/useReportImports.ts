import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isOutcomeUnknown } from '../../../lib/retryIds.ts'
import { importReport } from '../writes.ts'
import { readImport, type ImportResult } from './performance.ts'

export type Reports = ReturnType<typeof useReportImports>

/**
 * Imports ad reports and keeps the result for each campaign, so that it is still displayed if the
 * user has switched to another section in the meantime.
 */
export function useReportImports(toast: (text: string) => void) {
  const { run, isBusy } = useAction()
  const [results, setResults] = useState<Readonly<Record<number, ImportResult | null>>>({})
  const setResult = (campaign: number, result: ImportResult | null) =>
    setResults((known) => ({ ...known, [campaign]: result }))
  return {
    isBusy: (campaign: number) => isBusy(`import ${campaign}`),
    getResult: (campaign: number) => results[campaign] ?? null,
    dismissResult: (campaign: number) => setResult(campaign, null),
    importFile: (campaign: number, file: File) =>
      run(`import ${campaign}`, async () => {
        setResult(campaign, null)
        try {
          const result = await importReport(campaign, file)
          setResult(campaign, result)
          const { message, inserted, skipped_exact: skipped } = result
          toast(
            message ||
              `Imported ${inserted} performance row(s); ${skipped} exact duplicate(s) skipped.`,
          )
        } catch (failure) {
          const body = failure instanceof RequestError ? failure.body : null
          setResult(campaign, {
            ...readImport(body ?? {})!,
            error: getErrorMessage(failure),
            isUnknown: isOutcomeUnknown(failure),
          })
          throw failure
        }
      }),
  }
}
