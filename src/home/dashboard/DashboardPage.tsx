import { useEffect, useRef, useState, type RefObject } from 'react'
import { Notice } from '../../kit/ui/index.ts'
import { onAppEvent } from '../../lib/events.ts'
import { DashboardOutline } from '../start/DashboardOutline.tsx'
import { useDashboard, useHome } from '../useHome.ts'
import { DashboardView } from './DashboardView.tsx'
import './dashboard.css'

/**
 * Shows the dashboard, a placeholder while it is loading, or an error message if loading has
 * failed.
 */
export default function DashboardPage({ isNarrow }: { isNarrow: boolean }) {
  const { dashboard } = useHome()
  const containerRef = useRef<HTMLDivElement>(null)
  useElementVisibilityChange(containerRef, dashboard.setOnScreen)
  const { hasLoaded, isLoading, error } = useDashboard((state) => ({
    hasLoaded: state.sections !== null,
    isLoading: state.isLoading,
    error: state.error,
  }))
  return (
    <div ref={containerRef} className="qv-dashboard">
      {hasLoaded ? (
        <>
          {error && <DashboardRefreshError error={error} />}
          <DashboardView isNarrow={isNarrow} />
        </>
      ) : isLoading ? (
        <DashboardOutline />
      ) : (
        <Notice tone="error" onRetry={dashboard.retryIfFailed}>
          {error ?? 'Dashboard data is temporarily unavailable.'}
        </Notice>
      )}
    </div>
  )
}

function DashboardRefreshError({ error }: { error: string }) {
  const { dashboard } = useHome()
  const [isRetrying, setRetrying] = useState(false)
  const retryDashboardRefresh = async () => {
    setRetrying(true)
    await dashboard.refresh()
    setRetrying(false)
  }
  return (
    <Notice
      tone="warning"
      retryLabel="Retry now"
      retrying={isRetrying}
      onRetry={() => void retryDashboardRefresh()}
    >
      {error}
    </Notice>
  )
}

/**
 * Calls `onVisible` with true while the element is visible, and with false while the browser tab is
 * in the background or the element is scrolled out of view.
 */
function useElementVisibilityChange(
  element: RefObject<HTMLElement | null>,
  onVisible: (isVisible: boolean) => void,
) {
  useEffect(() => {
    let isInView = true
    const reportElementVisibility = () => onVisible(isInView && !document.hidden)
    const observer = new IntersectionObserver((entries) => {
      isInView = entries.at(-1)?.isIntersecting ?? isInView
      reportElementVisibility()
    })
    if (element.current) observer.observe(element.current)
    const controller = new AbortController()
    const { signal } = controller
    document.addEventListener('visibilitychange', reportElementVisibility, { signal })
    window.addEventListener('focus', reportElementVisibility, { signal })
    const stopListening = onAppEvent('quorvin:mobile-resumed', reportElementVisibility)
    reportElementVisibility()
    return () => {
      observer.disconnect()
      controller.abort()
      stopListening()
      onVisible(false)
    }
  }, [element, onVisible])
}
