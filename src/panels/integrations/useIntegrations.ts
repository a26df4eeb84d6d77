import { useEffect, useMemo, useRef, useState } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import { useAction, useLoad, useProviderSignIn } from '../../kit/data/index.ts'
import { alertUser, useToast } from '../../kit/ui/index.ts'
import { text } from '../../lib/read.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { isUnanswered } from '../../lib/retryIds.ts'
import {
  isInUse,
  listIntegrations,
  loadCatalogue,
  readCatalogue,
  readIntegration,
  rightsIn,
  type Integration,
  type IntegrationCatalogue,
} from './catalogue.ts'
import {
  confirmDisconnect,
  connectByForm,
  disconnect,
  requestIntegration,
  testConnection,
  type TestResult,
} from './connect/requests.ts'
import { checkPayPalPermissions, withFacts, type FinanceChange } from './finance.ts'

export type Integrations = ReturnType<typeof useIntegrations>

/**
 * Each load has a number. When it changes, the details of the services have to be reloaded, too.
 */
interface NumberedCatalogue extends IntegrationCatalogue {
  load: number
}

const NOTHING = readCatalogue({})

const CONNECTED = { connection_status: 'connected', connection_error: '' } as const

async function loadRecord(key: string) {
  const { company_integrations: shared, user_integrations: own } = await loadCatalogue()
  return shared[key] ?? own[key] ?? readIntegration({})
}

/** The external services, with the actions for their connections. */
export function useIntegrations(isOpen: boolean) {
  const loads = useRef(0)
  const catalogue = useLoad<NumberedCatalogue>(['integrations'], async (signal) => ({
    ...(await loadCatalogue(signal)),
    load: ++loads.current,
  }))
  const { data } = catalogue
  const all = useMemo(() => (data ? listIntegrations(data) : []), [data])
  const toast = useToast(6000, 'Dismiss integration message')
  const say = useToast('screen-reader')
  const { run, isBusy } = useAction()
  const [tests, setTests] = useState<Record<string, TestResult>>({})
  const forgetTest = (key: string) => setTests(({ [key]: _, ...others }) => others)
  const signIn = useProviderSignIn(() => {
    setTests({})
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
   * Shows errors as a toast, which stays in view. If the user has left, the error mentions the
   * `record`.
   */
  const report = (name: string, record: string | undefined, work: () => Promise<unknown>) =>
    run(name, record, async () => {
      try {
        await work()
      } catch (failure) {
        if (isShown.current) toast(messageOf(failure), 'error')
        // Without a response, the change may have been made.
        if (isUnanswered(failure)) void catalogue.reload()
        throw failure
      }
    })

  return {
    catalogue,
    all,
    connected: all.filter(isInUse),
    rights: rightsIn(data ?? NOTHING),
    toast,
    testOf: ({ key }: Integration): TestResult | undefined => tests[key],
    isTesting: ({ key }: Integration) => isBusy(`test ${key}`),
    isDisconnecting: ({ key }: Integration) => isBusy(`disconnect ${key}`),
    isCheckingPayPal: isBusy('check paypal'),

    /** Returns whether the connection works, or null if a test is already running. */
    async test({ key }: Integration): Promise<boolean | null> {
      let result: TestResult | null = null
      await run(`test ${key}`, async () => {
        const found = await testConnection(key)
        result = found
        setTests((known) => ({ ...known, [key]: found }))
        // A failure is displayed as an error, which is announced anyway.
        if (found.isOk) say(found.text)
        // The status of this service depends on the test.
        if (key === 'jira') await catalogue.reload()
      })
      return (result as TestResult | null)?.isOk ?? null
    },

    disconnect(integration: Integration) {
      if (!confirmDisconnect(integration)) return
      void report(`disconnect ${integration.key}`, integration.name, async () => {
        const message = await disconnect(integration, data?.account_id)
        toast(message)
        forgetTest(integration.key)
        await catalogue.reload()
      })
    },

    signIn(address: string, { name }: Integration) {
      void report(`sign in ${address}`, name, async () => {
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
      void report('check paypal', undefined, async () => {
        const { kind, text } = await checkPayPalPermissions()
        toast(text, kind)
      })
    },

    /**
     * Displays the change immediately and then saves it. Throws if that fails, so that the error is
     * shown next to the setting. If the setting is no longer visible, the error is also shown here.
     */
    async changeFinance({ key, facts, save, done }: FinanceChange, isSettingShown = () => true) {
      let message = ''
      // Saving takes several requests, which would be interrupted if the page closed.
      const release = warnBeforeUnload(() => true)
      try {
        await catalogue.changeOptimistically(
          async () => {
            message = text((await save(() => loadRecord(key)))['message'])
          },
          (shown) => ({ ...shown, ...withFacts(shown, key, facts) }),
        )
      } catch (failure) {
        const name = all.find((integration) => integration.key === key)?.name ?? key
        const reason = `A setting of ${name} was not saved. ${messageOf(failure)}`
        if (!isShown.current) alertUser(reason)
        else if (!isSettingShown()) toast(reason, 'error')
        throw failure
      } finally {
        release()
      }
      toast(message || done)
      void catalogue.reload()
    },

    /** Throws if it fails. The dialog shows the error. */
    async connect(integration: Integration, values: Record<string, string>) {
      try {
        const answer = await connectByForm(integration, values)
        toast(answer.message || 'Connected')
        forgetTest(integration.key)
        // Until the catalog has reloaded, the card would offer to connect the service again.
        catalogue.change((shown) => ({ ...shown, ...withFacts(shown, integration.key, CONNECTED) }))
        return answer
      } finally {
        // Reload after a failure as well: without a response, the service may have been connected.
        void catalogue.reload()
      }
    },

    async request({ key }: Integration, wishes: object) {
      const { message } = await requestIntegration(key, wishes)
      toast(message || 'Integration request submitted')
      void catalogue.reload()
    },
  }
}
