import { useEffect, useEffectEvent, useRef } from 'react'
import { listen } from '../../lib/events.ts'
import { refuseOtherUser } from '../../lib/http.ts'
import { providerSignIn } from '../../lib/providerSignIn.ts'
import { nativeBridge } from '../../lib/session.ts'
import { isSafeLinkHref } from '../../lib/urls.ts'

/**
 * Leads to the sign-in page of another provider: `const signIn = useProviderSignIn(list.reload)`. A
 * browser's page goes there and comes back by itself. The phone app opens it beside itself: then
 * `signIn` fails when it can't, and `onReturn` runs once when the user is back.
 */
export function useProviderSignIn(onReturn: () => unknown): (address: string) => Promise<void> {
  const pending = useRef<string | null>(null)
  const comeBack = useEffectEvent(onReturn)
  useEffect(
    () =>
      listen('quorvin:mobile-resumed', () => {
        if (pending.current === null) return
        pending.current = null
        comeBack()
      }),
    [],
  )

  return async (address) => {
    if (!isSafeLinkHref(address)) throw new Error('That link cannot be opened securely.')
    refuseOtherUser()
    const bridge = nativeBridge()
    if (!bridge) {
      providerSignIn.begin()
      return window.location.assign(address)
    }
    pending.current = address
    try {
      await bridge.openWebsite(address)
    } catch (failure) {
      if (pending.current === address) pending.current = null
      throw failure
    }
  }
}
