import { useEffect, useState } from 'react'
import { IconDefaultsProvider } from '../kit/icons/index.ts'
import { AppLayout } from './layout/AppLayout.tsx'
import { startApp } from './start/startApp.ts'
import { createAppState } from './state/app.ts'
import { AppContext } from './state/useApp.ts'

/**
 * Root component. Creates the app's state, starts all background tasks, and renders the page once
 * there is a conversation to show.
 */
export function AppRoot() {
  const [app] = useState(createAppState)
  const [isReady, setReady] = useState(false)
  useEffect(() => startApp(app, () => setReady(true)), [app])
  return (
    <IconDefaultsProvider>
      <AppContext value={app}>{isReady && <AppLayout />}</AppContext>
    </IconDefaultsProvider>
  )
}
