/**
 * Keeps the screen on during a recording, and reports whether it works. The phone app has its own
 * function for this. Browsers release the lock when the page is hidden, so it's requested again
 * afterwards.
 */
export function keepScreenAwake(onChange: (isAwake: boolean) => void): () => void {
  const stopController = new AbortController()
  const { signal } = stopController
  const keepAwakeBridge = window.QuorvinKeepAwake
  let lock: WakeLockSentinel | null = null
  let isAcquiring = false

  const reportState = (isAwake: boolean) => {
    if (!signal.aborted) onChange(isAwake)
  }

  async function acquireLock() {
    if (signal.aborted || isAcquiring || document.visibilityState !== 'visible') return
    if (lock && !lock.released) return
    isAcquiring = true
    try {
      reportState(
        keepAwakeBridge ? await keepAwakeInApp(keepAwakeBridge) : await keepAwakeInBrowser(),
      )
    } catch {
      reportState(false)
    } finally {
      isAcquiring = false
    }
  }

  async function keepAwakeInApp({ set }: NonNullable<typeof keepAwakeBridge>): Promise<boolean> {
    await set({ enabled: true })
    // If the recording has ended in the meantime, let the screen turn off again.
    if (signal.aborted) await set({ enabled: false })
    return true
  }

  async function keepAwakeInBrowser(): Promise<boolean> {
    if (!('wakeLock' in navigator)) return false
    const newLock = await navigator.wakeLock.request('screen')
    if (signal.aborted) {
      await newLock.release()
      return false
    }
    lock = newLock
    newLock.addEventListener('release', () => {
      if (lock === newLock) reportState(false)
    })
    return true
  }

  document.addEventListener(
    'visibilitychange',
    () => {
      if (document.visibilityState === 'visible') void acquireLock()
      else reportState(false)
    },
    { signal },
  )
  void acquireLock()

  return () => {
    stopController.abort()
    // Ignore a failure, since there is nothing else to try.
    if (lock && !lock.released) lock.release().catch(() => {})
    if (keepAwakeBridge && !isAcquiring) keepAwakeBridge.set({ enabled: false }).catch(() => {})
  }
}
