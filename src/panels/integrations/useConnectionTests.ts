import { useState } from 'react'
import type { Action } from '../../kit/data/index.ts'
import type { Integration } from './catalogue.ts'
import { testConnection, type TestResult } from './connect/requests.ts'

interface ConnectionTestsOptions {
  action: Pick<Action, 'run' | 'isBusy'>
  /** Announces a text to screen readers. */
  announce: (text: string) => void
  reloadCatalogue: () => Promise<unknown>
}

/** Tests the connections to external services, and keeps the results. */
export function useConnectionTests({ action, announce, reloadCatalogue }: ConnectionTestsOptions) {
  const [results, setResults] = useState<Record<string, TestResult>>({})
  return {
    getResult: ({ key }: Integration): TestResult | undefined => results[key],
    isRunning: ({ key }: Integration) => action.isBusy(`test ${key}`),
    clearResult: (integrationKey: string) =>
      setResults(({ [integrationKey]: _, ...others }) => others),
    clearAllResults: () => setResults({}),

    /** Tests a connection. Returns whether it works, or null if a test is already running. */
    async testIntegration({ key }: Integration): Promise<boolean | null> {
      let isOk: boolean | null = null
      // If a test of this service is already running, `action.run` doesn't call the function.
      await action.run(`test ${key}`, async () => {
        const result = await testConnection(key)
        isOk = result.isOk
        setResults((current) => ({ ...current, [key]: result }))
        // Only announce a successful test. A failed test is displayed in a notice, which screen
        // readers announce automatically.
        if (result.isOk) announce(result.text)
        // The test can change the status of Jira in the catalog.
        if (key === 'jira') await reloadCatalogue()
      })
      return isOk
    },
  }
}
