/**
 * Keeps the screen on during a recording, and reports whether this works. Browsers let the screen
 * turn off again once the page was hidden, so this is requested again when the page is visible. The
 * phone app has its own function for it.
 */
export function keepScreenAwake(onChange: (isAwake: boolean) => void): () => void {
  const stopController = new AbortController()
  const { signal } = stopController
  const keepAwakeBridge = window.QuorvinKeepAwake
  let lock: WakeLockSentinel | null = null
  let isAcquiring = false

  const reportScreenAwakeState = (isAwake: boolean) => {
    if (!signal.aborted) onChange(isAwake)
  }

  async function acquireWakeLock() {
    if (signal.aborted || isAcquiring || document.visibilityState !== 'visible') return
    if (lock && !lock.released) return
    isAcquiring = true
    try {
      reportScreenAwakeState(
        keepAwakeBridge
          ? await keepScreenAwakeInApp(keepAwakeBridge)
          : await keepScreenAwakeInBrowser(),
      )
    } catch {
      reportScreenAwakeState(false)
    } finally {
      isAcquiring = false
    }
  }

  async function keepScreenAwakeInApp({
    set,
  }: NonNullable<typeof keepAwakeBridge>): Promise<boolean> {
    await set({ enabled: true })
    // If the recording has ended in the meantime, let the screen turn off again.
    if (signal.aborted) await set({ enabled: false })
    return true
  }

  async function keepScreenAwakeInBrowser(): Promise<boolean> {
    if (!('wakeLock' in navigator)) return false
    const newLock = await navigator.wakeLock.request('screen')
    if (signal.aborted) {
      await newLock.release()
      return false
    }
    lock = newLock
    newLock.addEventListener('release', () => {
      if (lock === newLock) reportScreenAwakeState(false)
    })
    return true
  }

  document.addEventListener(
    'visibilitychange',
    () => {
      if (document.visibilityState === 'visible') void acquireWakeLock()
      else reportScreenAwakeState(false)
    },
    { signal },
  )
  void acquireWakeLock()

  return () => {
    stopController.abort()
    // Let the screen turn off again. Ignore errors, because there is nothing else to try.
    if (lock && !lock.released) lock.release().catch(() => {})
    if (keepAwakeBridge && !isAcquiring) keepAwakeBridge.set({ enabled: false }).catch(() => {})
  }
}
