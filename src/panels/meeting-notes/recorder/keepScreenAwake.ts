/**
 * Keeps the screen on during a recording, and reports whether it works. The phone app has its own
 * function for this. Browsers release the lock whenever the page is hidden.
 */
export function keepScreenAwake(tell: (isAwake: boolean) => void): () => void {
  const ending = new AbortController()
  const { signal } = ending
  const shell = window.QuorvinKeepAwake
  let lock: WakeLockSentinel | null = null
  let isAcquiring = false

  const say = (isAwake: boolean) => {
    if (!signal.aborted) tell(isAwake)
  }

  async function acquire() {
    if (signal.aborted || isAcquiring || document.visibilityState !== 'visible') return
    if (lock && !lock.released) return
    isAcquiring = true
    try {
      say(shell ? await keepByShell(shell) : await keepByBrowser())
    } catch {
      say(false)
    } finally {
      isAcquiring = false
    }
  }

  async function keepByShell({ set }: NonNullable<typeof shell>): Promise<boolean> {
    await set({ enabled: true })
    // The recording has ended in the meantime, so turn it off again.
    if (signal.aborted) await set({ enabled: false })
    return true
  }

  async function keepByBrowser(): Promise<boolean> {
    if (!('wakeLock' in navigator)) return false
    const held = await navigator.wakeLock.request('screen')
    if (signal.aborted) {
      await held.release()
      return false
    }
    lock = held
    held.addEventListener('release', () => {
      if (lock === held) say(false)
    })
    return true
  }

  document.addEventListener(
    'visibilitychange',
    () => {
      if (document.visibilityState === 'visible') void acquire()
      else say(false)
    },
    { signal },
  )
  void acquire()

  return () => {
    ending.abort()
    // Ignore a failure, since there is nothing else to try.
    if (lock && !lock.released) lock.release().catch(() => {})
    if (shell && !isAcquiring) shell.set({ enabled: false }).catch(() => {})
  }
}
