import { useSession, useStore } from '../../kit/data/index.ts'
import { HeaderLogo } from '../../kit/ui/index.ts'
import { shortenText } from '../../lib/text.ts'
import { useApp } from '../state/useApp.ts'
import { useIsChatScrolled } from './useIsChatScrolled.ts'

/**
 * Shows the account's logo, or the conversation's title once its beginning is scrolled out of view.
 */
export function HeaderTitle() {
  const { chat } = useApp()
  const threadId = useStore(chat, ({ threadId }) => threadId)
  const title = useStore(
    chat.threads,
    ({ threads }) => threads.find(({ id }) => id === threadId)?.title ?? '',
  )
  const isLoading = useStore(chat, ({ historyLoading }) => historyLoading)
  const { isScrolled, isAnimated } = useIsChatScrolled(threadId, isLoading)
  const { logoUrl, displayName } = useSession((facts) => ({
    logoUrl: facts.logoUrl,
    displayName: facts.displayName,
  }))
  const showsTitle = isScrolled && title !== ''
  return (
    <div className="qv-header-title" data-animated={isAnimated || undefined}>
      <div aria-hidden={showsTitle}>
        <HeaderLogo logoUrl={logoUrl} displayName={displayName} />
      </div>
      {title && (
        <h1 className="qv-header-thread" data-shown={showsTitle}>
          {window.innerWidth < 768 ? shortenHeaderTitle(title) : title}
        </h1>
      )}
    </div>
  )
}

const shortenHeaderTitle = (title: string) =>
  title.length > 15 ? `${shortenText(title, 20)}…` : title
