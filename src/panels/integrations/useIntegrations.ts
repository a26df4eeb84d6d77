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

/** Each load has a number: what is known of single services is as old as the catalogue. */
interface NumberedCatalogue extends IntegrationCatalogue {
  load: number
}

const NOTHING = readCatalogue({})

const CONNECTED = { connection_status: 'connected', connection_error: '' } as const

async function loadRecord(key: string) {
  const { company_integrations: shared, user_integrations: own } = await loadCatalogue()
  return shared[key] ?? own[key] ?? readIntegration({})
}

/** The outside services, and what can be done with their connections. */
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

  /** What comes of it is said at the top, where it stays in view; whoever has left hears of the `record`. */
  const report = (name: string, record: string | undefined, work: () => Promise<unknown>) =>
    run(name, record, async () => {
      try {
        await work()
      } catch (failure) {
        if (isShown.current) toast(messageOf(failure), 'error')
        // It may have been done.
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

    /** Tells whether it works, or null where it is being tested already. */
    async test({ key }: Integration): Promise<boolean | null> {
      let result: TestResult | null = null
      await run(`test ${key}`, async () => {
        const found = await testConnection(key)
        result = found
        setTests((known) => ({ ...known, [key]: found }))
        // What fails is told as an error where it stands.
        if (found.isOk) say(found.text)
        // Its status follows from the test.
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
     * Shows at once; each is saved on top of those before it. Fails where the setting stands; where
     * that is out of view by then, the failure is said here too.
     */
    async changeFinance({ key, facts, save, done }: FinanceChange, isSettingShown = () => true) {
      let message = ''
      // Several requests save it, and would end with the page.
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

    /** Fails where the keys are typed. */
    async connect(integration: Integration, values: Record<string, string>) {
      try {
        const answer = await connectByForm(integration, values)
        toast(answer.message || 'Connected')
        forgetTest(integration.key)
        // Until the news is there, its card would offer to connect it once more.
        catalogue.change((shown) => ({ ...shown, ...withFacts(shown, integration.key, CONNECTED) }))
        return answer
      } finally {
        // Also after a failure: without an answer it may be connected all the same.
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
