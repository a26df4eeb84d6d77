import { useEffect, useMemo, useRef } from 'react'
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
  confirmDisconnect,
  disconnectIntegration,
  needsTwoStepDisconnect,
} from './connect/disconnect.ts'
import { connectIntegrationWithFormValues, requestNewIntegration } from './connect/requests.ts'
import { getCatalogueWithChangedIntegration, type FinanceChange } from './finance.ts'
import { checkPayPalPermissions } from './payPalPermissions.ts'
import { saveFinanceSettings } from './saveFinanceSettings.ts'
import { useConnectionTests } from './useConnectionTests.ts'

export type IntegrationsState = ReturnType<typeof useIntegrations>

interface NumberedCatalogue extends IntegrationCatalogue {
  /**
   * Increases each time the catalog is loaded. The rows of connected services then reload their
   * details, too.
   */
  loadNumber: number
}

const EMPTY_CATALOGUE = readCatalogue({})

const CONNECTED = { connection_status: 'connected', connection_error: '' } as const

/**
 * Returns the external services, with functions to connect, test, change and disconnect them. How
 * errors are reported depends on who calls a function:
 *
 * - Buttons: `disconnect`, `signIn` and `checkPayPal` show errors as toasts.
 * - Forms and settings show errors themselves: `connect`, `changeFinanceSettings` and
 *   `requestAvailability` throw them.
 * - Connection tests: the result contains the error.
 */
export function useIntegrations(isOpen: boolean) {
  const loadCount = useRef(0)
  const catalogueLoad = useLoad<NumberedCatalogue>(['integrations'], async (signal) => ({
    ...(await loadCatalogue(signal)),
    loadNumber: ++loadCount.current,
  }))
  const { data } = catalogueLoad
  const allIntegrations = useMemo(() => (data ? listIntegrations(data) : []), [data])
  const toast = useToast(6000, 'Dismiss integration message')
  const announce = useToast('screen-reader')
  const action = useActionRunner()
  const connectionTests = useConnectionTests({
    action,
    announce,
    reloadCatalogue: catalogueLoad.reload,
  })
  const openProviderSignIn = useProviderSignIn(() => {
    connectionTests.clearAllResults()
    void catalogueLoad.reload()
  })
  const isPanelOpen = useIsOpenRef(isOpen)

  /**
   * Runs an action and shows its error as a toast. If the user has closed the panel, `action.run`
   * shows an alert that mentions the service instead.
   */
  const runWithErrorToast = (
    actionName: string,
    serviceName: string | undefined,
    work: () => Promise<unknown>,
  ) =>
    action.run(actionName, serviceName, async () => {
      try {
        await work()
      } catch (failure) {
        if (isPanelOpen.current) toast(getErrorMessage(failure), 'error')
        // If the response was lost, reload the catalog, because the change may have been made
        // anyway.
        if (isRequestOutcomeUnknown(failure)) void catalogueLoad.reload()
        // `action.run` only shows an alert if the panel is closed.
        throw failure
      }
    })

  return {
    catalogueLoad,
    allIntegrations,
    connectedIntegrations: allIntegrations.filter(isConnectedOrFailing),
    permissions: getIntegrationPermissions(data ?? EMPTY_CATALOGUE),
    toast,
    connectionTests,
    isDisconnecting: ({ key }: Integration) => action.isBusy(`disconnect ${key}`),
    isCheckingPayPal: action.isBusy('check paypal'),

    disconnect(integration: Integration) {
      // With two steps, `disconnectIntegration` asks the user itself.
      if (!needsTwoStepDisconnect(integration) && !confirmDisconnect(integration)) return
      void runWithErrorToast(`disconnect ${integration.key}`, integration.name, async () => {
        const message = await disconnectIntegration(integration, data?.account_id)
        toast(message)
        connectionTests.clearResult(integration.key)
        await catalogueLoad.reload()
      })
    },

    signIn(address: string, { name }: Integration) {
      void runWithErrorToast(`sign in ${address}`, name, async () => {
        try {
          await openProviderSignIn(address)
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
     * Saves a changed setting. `isSettingShown` returns whether it's still displayed, next to its
     * error. If not, the error also appears as a toast.
     */
    changeFinanceSettings: (change: FinanceChange, isSettingShown = () => true) =>
      saveFinanceSettings(change, {
        catalogueLoad,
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
        connectionTests.clearResult(integration.key)
        // Mark the service as connected until the catalog has reloaded. Otherwise, its card would
        // offer to connect it again.
        catalogueLoad.setData((current) =>
          getCatalogueWithChangedIntegration(current, integration.key, CONNECTED),
        )
        return response
      } finally {
        // Reload the list even if the request has failed, because the integration may have been
        // connected although the response was lost.
        void catalogueLoad.reload()
      }
    },

    async requestAvailability({ key }: Integration, details: object) {
      const { message } = await requestNewIntegration(key, details)
      toast(message || 'Integration request submitted')
      void catalogueLoad.reload()
    },
  }
}

/** Returns a ref, because actions check it after they have finished. False after unmounting. */
function useIsOpenRef(isOpen: boolean) {
  const isOpenRef = useRef(false)
  useEffect(() => {
    isOpenRef.current = isOpen
    return () => {
      isOpenRef.current = false
    }
  }, [isOpen])
  return isOpenRef
}
