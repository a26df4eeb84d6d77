import { useEffect, useRef, useState, type RefObject } from 'react'
import { Notice } from '../../kit/ui/index.ts'
import { listen } from '../../lib/events.ts'
import { DashboardOutline } from '../start/DashboardOutline.tsx'
import { useDashboard, useHome } from '../useHome.ts'
import { DashboardView } from './DashboardView.tsx'
import './dashboard.css'

/** The dashboard, or a placeholder while it is loading or if that has failed. */
export default function DashboardPage({ isNarrow }: { isNarrow: boolean }) {
  const { dashboard } = useHome()
  const block = useRef<HTMLDivElement>(null)
  useOnScreen(block, dashboard.setOnScreen)
  const { isKnown, isLoading, error } = useDashboard((state) => ({
    isKnown: state.sections !== null,
    isLoading: state.isLoading,
    error: state.error,
  }))
  return (
    <div ref={block} className="qv-dashboard">
      {isKnown ? (
        <>
          {error && <FailedRefresh error={error} />}
          <DashboardView isNarrow={isNarrow} />
        </>
      ) : isLoading ? (
        <DashboardOutline />
      ) : (
        <Notice tone="error" onRetry={dashboard.reopen}>
          {error ?? 'Dashboard data is temporarily unavailable.'}
        </Notice>
      )}
    </div>
  )
}

function FailedRefresh({ error }: { error: string }) {
  const { dashboard } = useHome()
  const [isRetrying, setRetrying] = useState(false)
  const retry = async () => {
    setRetrying(true)
    await dashboard.refresh()
    setRetrying(false)
  }
  return (
    <Notice
      tone="warning"
      retryLabel="Retry now"
      retrying={isRetrying}
      onRetry={() => void retry()}
    >
      {error}
    </Notice>
  )
}

/**
 * Reports whether the element is visible. It isn't while the page is hidden or the element is
 * scrolled out of view.
 */
function useOnScreen(element: RefObject<HTMLElement | null>, tell: (isOnScreen: boolean) => void) {
  useEffect(() => {
    let isInView = true
    const say = () => tell(isInView && !document.hidden)
    const watcher = new IntersectionObserver((entries) => {
      isInView = entries.at(-1)?.isIntersecting ?? isInView
      say()
    })
    if (element.current) watcher.observe(element.current)
    const listening = new AbortController()
    document.addEventListener('visibilitychange', say, listening)
    window.addEventListener('focus', say, listening)
    const stopListening = listen('quorvin:mobile-resumed', say)
    say()
    return () => {
      watcher.disconnect()
      listening.abort()
      stopListening()
      tell(false)
    }
  }, [element, tell])
}
