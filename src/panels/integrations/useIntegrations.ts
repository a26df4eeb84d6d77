import { useEffect, useMemo, useRef, useState } from 'react'
import { useActionRunner, useLoad, useProviderSignIn } from '../../kit/data/index.ts'
import { useToast } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import {
  isConnectedOrFailing,
  listIntegrations,
  loadCatalogue,
  readCatalogue,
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
import { saveFinanceSettings } from './saveFinanceSettings.ts'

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

/**
 * Returns the external services, with functions to connect, test, change and disconnect them.
 * Buttons show errors as toasts. Forms and settings show their errors themselves, so their functions
 * throw them.
 */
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

  // A ref, because actions check it after they have finished.
  const isPanelOpen = useRef(false)
  useEffect(() => {
    isPanelOpen.current = isOpen
    return () => {
      isPanelOpen.current = false
    }
  }, [isOpen])

  /**
   * Runs an action and shows its error as a toast. If the user has closed the panel, the error
   * message mentions the service.
   */
  const runWithErrorToast = (
    actionName: string,
    serviceName: string | undefined,
    work: () => Promise<unknown>,
  ) =>
    run(actionName, serviceName, async () => {
      try {
        await work()
      } catch (failure) {
        if (isPanelOpen.current) toast(getErrorMessage(failure), 'error')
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

    changeFinanceSettings: (change: FinanceChange, isSettingShown = () => true) =>
      saveFinanceSettings(change, {
        catalogue,
        allIntegrations,
        toast,
        isPanelOpen: () => isPanelOpen.current,
        isSettingShown,
      }),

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
        catalogue.change((current) =>
          getCatalogueWithChangedIntegration(current, integration.key, CONNECTED),
        )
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
