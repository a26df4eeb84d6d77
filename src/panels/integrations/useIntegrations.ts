import { useEffect, useMemo, useRef, useState } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import { useActionRunner, useLoad, useProviderSignIn } from '../../kit/data/index.ts'
import { alertUser, useToast } from '../../kit/ui/index.ts'
import { text } from '../../lib/read.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import {
  isConnectedOrFailing,
  listIntegrations,
  loadCatalogue,
  readCatalogue,
  readIntegration,
  getIntegrationPermissions,
  type Integration,
  type IntegrationCatalogue,
} from './catalogue.ts'
import {
  confirmSingleStepDisconnect,
  connectIntegrationWithFormValues,
  disconnectIntegration,
  requestNewIntegration,
  testConnection,
  type TestResult,
} from './connect/requests.ts'
import {
  checkPayPalPermissions,
  getCatalogueWithChangedIntegration,
  type FinanceChange,
} from './finance.ts'

export type Integrations = ReturnType<typeof useIntegrations>

/**
 * The catalog of integrations. `loadNumber` increases each time it's loaded, because the details of
 * the services then have to be reloaded, too.
 */
interface NumberedCatalogue extends IntegrationCatalogue {
  loadNumber: number
}

const EMPTY_CATALOGUE = readCatalogue({})

const CONNECTED = { connection_status: 'connected', connection_error: '' } as const

async function loadIntegration(key: string) {
  const { company_integrations: shared, user_integrations: own } = await loadCatalogue()
  return shared[key] ?? own[key] ?? readIntegration({})
}

/** Returns the external services, with functions to connect, test, change and disconnect them. */
export function useIntegrations(isOpen: boolean) {
  const loadCount = useRef(0)
  const catalogue = useLoad<NumberedCatalogue>(['integrations'], async (signal) => ({
    ...(await loadCatalogue(signal)),
    loadNumber: ++loadCount.current,
  }))
  const { data } = catalogue
  const allIntegrations = useMemo(() => (data ? listIntegrations(data) : []), [data])
  const toast = useToast(6000, 'Dismiss integration message')
  const announce = useToast('screen-reader')
  const { run, isBusy } = useActionRunner()
  const [testResults, setTestResults] = useState<Record<string, TestResult>>({})
  const clearTestResult = (key: string) => setTestResults(({ [key]: _, ...others }) => others)
  const signIn = useProviderSignIn(() => {
    setTestResults({})
    void catalogue.reload()
  })

  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = isOpen
    return () => {
      isShown.current = false
    }
  }, [isOpen])

  /**
   * Runs an action and shows its error as a toast. If the user has closed the panel, the error
   * message mentions `record`, the name of the service.
   */
  const runWithErrorToast = (
    name: string,
    record: string | undefined,
    work: () => Promise<unknown>,
  ) =>
    run(name, record, async () => {
      try {
        await work()
      } catch (failure) {
        if (isShown.current) toast(getErrorMessage(failure), 'error')
        // If the response was lost, reload the catalog, because the change may have been made
        // anyway.
        if (isRequestOutcomeUnknown(failure)) void catalogue.reload()
        throw failure
      }
    })

  return {
    catalogue,
    allIntegrations,
    connectedIntegrations: allIntegrations.filter(isConnectedOrFailing),
    permissions: getIntegrationPermissions(data ?? EMPTY_CATALOGUE),
    toast,
    getTestResult: ({ key }: Integration): TestResult | undefined => testResults[key],
    isTesting: ({ key }: Integration) => isBusy(`test ${key}`),
    isDisconnecting: ({ key }: Integration) => isBusy(`disconnect ${key}`),
    isCheckingPayPal: isBusy('check paypal'),

    /** Tests a connection. Returns whether it works, or null if a test is already running. */
    async testIntegration({ key }: Integration): Promise<boolean | null> {
      let isOk: boolean | null = null
      await run(`test ${key}`, async () => {
        const result = await testConnection(key)
        isOk = result.isOk
        setTestResults((current) => ({ ...current, [key]: result }))
        // Only announce a successful test. A failed test is displayed in a notice, which screen
        // readers announce automatically.
        if (result.isOk) announce(result.text)
        // The test can change the status of Jira in the catalog, so reload it.
        if (key === 'jira') await catalogue.reload()
      })
      return isOk
    },

    disconnect(integration: Integration) {
      if (!confirmSingleStepDisconnect(integration)) return
      void runWithErrorToast(`disconnect ${integration.key}`, integration.name, async () => {
        const message = await disconnectIntegration(integration, data?.account_id)
        toast(message)
        clearTestResult(integration.key)
        await catalogue.reload()
      })
    },

    signIn(address: string, { name }: Integration) {
      void runWithErrorToast(`sign in ${address}`, name, async () => {
        try {
          await signIn(address)
        } catch (failure) {
          throw new Error(
            `Quorvin couldn’t open the browser for ${name} sign-in. Try Connect again.`,
            { cause: failure },
          )
        }
      })
    },

    checkPayPal() {
      void runWithErrorToast('check paypal', undefined, async () => {
        const { kind, text } = await checkPayPalPermissions()
        toast(text, kind)
      })
    },

    /**
     * Displays a changed setting immediately and then saves it. If that fails, throws the error,
     * which is then shown next to the setting. If the setting is no longer visible, also shows the
     * error as a toast or a dialog.
     */
    async changeFinanceSettings(
      { key, changedFields, save, successMessage }: FinanceChange,
      isSettingShown = () => true,
    ) {
      let message = ''
      // Saving takes several requests, and closing the page would interrupt them. Until it has
      // finished, the browser asks before the page closes.
      const stopWarning = warnBeforeUnload(() => true)
      try {
        await catalogue.changeOptimistically(
          async () => {
            message = text((await save(() => loadIntegration(key)))['message'])
          },
          (current) => ({
            ...current,
            ...getCatalogueWithChangedIntegration(current, key, changedFields),
          }),
        )
      } catch (failure) {
        const name = allIntegrations.find((integration) => integration.key === key)?.name ?? key
        const reason = `A setting for ${name} could not be saved. ${getErrorMessage(failure)}`
        if (!isShown.current) alertUser(reason)
        else if (!isSettingShown()) toast(reason, 'error')
        throw failure
      } finally {
        stopWarning()
      }
      toast(message || successMessage)
      void catalogue.reload()
    },

    /**
     * Connects an external service. If that fails, throws the error, which the dialog then shows.
     */
    async connect(integration: Integration, values: Record<string, string>) {
      try {
        const response = await connectIntegrationWithFormValues(integration, values)
        toast(response.message || 'Connected')
        clearTestResult(integration.key)
        // Mark the service as connected until the catalog has reloaded. Otherwise, its card would
        // offer to connect it again.
        catalogue.change((current) => ({
          ...current,
          ...getCatalogueWithChangedIntegration(current, integration.key, CONNECTED),
        }))
        return response
      } finally {
        // Reload the list even if the request has failed, because the integration may have been
        // connected although the response was lost.
        void catalogue.reload()
      }
    },

    async requestAvailability({ key }: Integration, details: object) {
      const { message } = await requestNewIntegration(key, details)
      toast(message || 'Integration request submitted')
      void catalogue.reload()
    },
  }
}
