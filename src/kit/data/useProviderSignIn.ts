import { useEffect, useEffectEvent, useRef } from 'react'
import { onAppEvent } from '../../lib/events.ts'
import { throwIfUserChanged } from '../../lib/http.ts'
import { providerSignIn } from '../../lib/providerSignIn.ts'
import { getNativeBridge } from '../../lib/session.ts'
import { isSafeLinkHref } from '../../lib/urls.ts'

/**
 * Opens the sign-in page of an external provider: `const signIn = useProviderSignIn(list.reload)`.
 * In a browser, it replaces this page and later redirects back to it. The phone app stays open:
 * there `signIn` rejects if it fails, and `onReturn` is called once when the user is back.
 */
export function useProviderSignIn(onReturn: () => unknown): (address: string) => Promise<void> {
  const pending = useRef<string | null>(null)
  const handleReturn = useEffectEvent(onReturn)
  useEffect(
    () =>
      onAppEvent('quorvin:mobile-resumed', () => {
        if (pending.current === null) return
        pending.current = null
        handleReturn()
      }),
    [],
  )

  return async (address) => {
    if (!isSafeLinkHref(address)) throw new Error('That link cannot be opened securely.')
    throwIfUserChanged()
    const bridge = getNativeBridge()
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
