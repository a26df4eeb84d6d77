import { useLayoutEffect, useState } from 'react'
import { ChatProvider, PhoneVoiceScreen } from '../../chat/index.ts'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { ErrorBoundary } from '../../kit/ui/index.ts'
import { isIosBrowser } from '../../lib/iosBrowser.ts'
import { OpenDialogs } from '../dialogs/OpenDialogs.tsx'
import { Menus } from '../menus/Menus.tsx'
import { createPanelHost } from '../panels/panelHost.ts'
import { WaitingForSaveNotice } from '../panels/WaitingForSaveNotice.tsx'
import { RegisteredPanels } from '../panels/RegisteredPanels.tsx'
import { useApp } from '../state/useApp.ts'
import { ConversationView } from '../views/ConversationView.tsx'
import { ChatColumn } from './ChatColumn.tsx'
import { Header } from './Header.tsx'
import { ChatQaReviewOverlay } from './ChatQaReviewOverlay.tsx'
import { InstallPrompt } from './InstallPrompt.tsx'
import { OutdatedBrowserWarning } from './OutdatedBrowserWarning.tsx'
import { SplitView } from './SplitView.tsx'
import { AppProblemNotice } from './AppProblemNotice.tsx'
import { UploadStatusToast } from './UploadStatusToast.tsx'
import './frame.css'

/**
 * Root component of the page. It renders only once, and each child subscribes to the state that it
 * needs.
 */
export function AppLayout() {
  const app = useApp()
  const [host] = useState(() => createPanelHost(app))
  useLayoutEffect(() => {
    // Browsers on iOS display their own bars over the top of the page. CSS uses this attribute to
    // leave room for them.
    document.documentElement.toggleAttribute('data-qv-ios-browser', isIosBrowser(navigator))
  }, [])
  return (
    <ChatProvider chat={app.chat} voice={app.voice} host={host}>
      <div className="qv-frame">
        <OutdatedBrowserWarning />
        <ErrorBoundary name="The header">
          <Header />
        </ErrorBoundary>
        <UnsavedInputContext value={app.chatInputTracker}>
          <ChatColumn>
            <ConversationView host={host} />
            <WaitingForSaveNotice />
          </ChatColumn>
        </UnsavedInputContext>
        <ErrorBoundary name="The voice conversation">
          <PhoneVoiceScreen />
        </ErrorBoundary>
        <ErrorBoundary name="The code preview">
          <SplitView />
        </ErrorBoundary>
        <RegisteredPanels host={host} />
        <ChatQaReviewOverlay />
        <Menus />
        <ErrorBoundary name="This dialog">
          <OpenDialogs host={host} />
        </ErrorBoundary>
        <ErrorBoundary name="This notice">
          <InstallPrompt />
          <UploadStatusToast />
          <AppProblemNotice />
        </ErrorBoundary>
      </div>
    </ChatProvider>
  )
}
