import { Code } from 'lucide-react'
import { useState } from 'react'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { usePagedList, usePoll } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  LoadMoreAtListEnd,
  ListOrStatus,
  VirtualList,
  PanelFrame,
  SecondarySections,
  Section,
  ServiceDownload,
  StatisticCard,
  StatisticCards,
  Toolbar,
  ToolHint,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import { TeamAccessSection } from '../../../publishing/index.ts'
import {
  loadWebsiteChats,
  getPageNumbersWithPendingSummaries,
  decrementChatTotals,
  mergeChatSummaries,
} from '../chats.ts'
import { ChatWidgetInstall, type InstallMethod } from '../install/ChatWidgetInstall.tsx'
import { HINT } from '../intro.ts'
import { ChatRow } from './ChatRow.tsx'
import '../website-chat.css'

interface WebsiteChatsPanelProps extends PanelProps {
  onViewConversation: (conversationId: number) => void
}

/** Conversations that visitors had with the chat on the company's websites. */
export default function WebsiteChatsPanel(props: WebsiteChatsPanelProps) {
  const { onViewConversation, ...frame } = props
  const isPhone = useIsPhone()
  const [isInstallGuideOpen, setInstallGuideOpen] = useState(false)
  const [method, setMethod] = useState<InstallMethod>('snippet')
  const unsavedInput = useUnsavedInputTracker()
  const toggleInstallGuide = () =>
    unsavedInput.confirmLeave(() => setInstallGuideOpen(!isInstallGuideOpen))
  const chats = useWebsiteChats()
  // Every page of the list also contains the current totals and the settings for the widget.
  const { meta } = chats.data?.lastResponse ?? {}
  const displayedEmbed = isInstallGuideOpen ? meta?.embed : null

  usePanelAdapter({
    view: displayedEmbed ? `website_conversations:embed:${method}` : 'website_conversations',
    loading: chats.loading,
  })

  /**
   * Removes a conversation from the list immediately, because reloading all pages of the list takes
   * a while.
   */
  const removeChatFromList = (id: number) => {
    chats.setData((current) => ({
      ...current,
      items: current.items.filter((chat) => chat.id !== id),
      lastResponse: {
        ...current.lastResponse,
        meta: decrementChatTotals(current.lastResponse.meta),
      },
    }))
    void chats.reload()
  }

  const installButtons = meta?.embed && (
    <>
      <Button
        size="small"
        icon={<Code />}
        aria-pressed={isInstallGuideOpen}
        tone={isInstallGuideOpen ? 'primary' : 'secondary'}
        onClick={toggleInstallGuide}
      >
        Embed Code
      </Button>
      <ServiceDownload href="/downloads/quorvin-chat-widget.zip" size="small">
        WordPress Plugin
      </ServiceDownload>
    </>
  )

  return (
    <PanelFrame
      {...frame}
      toolGroup="communications"
      icon="chat"
      title="Website Chats"
      note="Public widget conversations"
      closeLabel="Close"
      actions={!isPhone && installButtons}
    >
      <SecondarySections className="qv-chat-overview">
        <TeamAccessSection type="website_chats" />
        <ToolHint content={HINT} />
        {isPhone && installButtons && (
          <Section title="Install on your website" isCollapsedOnPhone toolGroup="comm">
            <Toolbar>{installButtons}</Toolbar>
          </Section>
        )}
        {displayedEmbed && (
          <UnsavedInputContext value={unsavedInput}>
            <ChatWidgetInstall
              embed={displayedEmbed}
              method={method}
              onMethodChange={setMethod}
              onClose={toggleInstallGuide}
            />
          </UnsavedInputContext>
        )}
        {meta && (
          <Section title="Conversation totals" isCollapsedOnPhone toolGroup="comm">
            <StatisticCards isCompact>
              <StatisticCard label="Total" value={formatCount(meta.stats.total)} />
              <StatisticCard label="Today" tone="success" value={formatCount(meta.stats.today)} />
              <StatisticCard
                label="Tech Support (7d)"
                tone="error"
                value={formatCount(meta.stats.tech_support_7d)}
              />
              <StatisticCard
                label="Pending Relay"
                tone="warning"
                value={formatCount(meta.stats.pending_relay)}
              />
              <StatisticCard label="Relayed" tone="info" value={formatCount(meta.stats.relayed)} />
            </StatisticCards>
          </Section>
        )}
      </SecondarySections>
      <ListOrStatus
        loadState={chats}
        count={chats.items.length}
        empty={{
          icon: 'chat',
          title: 'No widget conversations yet',
          text: 'Once visitors use the chat widget, their conversations will appear here.',
        }}
      >
        <VirtualList aria-label="Conversations">
          {chats.items.map((chat) => (
            <ChatRow
              key={chat.id}
              chat={chat}
              canWork={meta?.can_work ?? false}
              onView={onViewConversation}
              onDismissed={removeChatFromList}
            />
          ))}
        </VirtualList>
        <LoadMoreAtListEnd list={chats} />
        {!chats.hasMore && chats.items.length > 25 && (
          <p className="qv-chat-end">
            End of list — {formatCountWithNoun(meta?.total ?? chats.items.length, 'conversation')}
          </p>
        )}
      </ListOrStatus>
    </PanelFrame>
  )
}

/** Loads the list of conversations. Also polls for summaries that are still being written. */
function useWebsiteChats() {
  const chats = usePagedList(['website chats'], loadWebsiteChats, { reloadOn: ['websites'] })
  const pagesAwaitingSummary = getPageNumbersWithPendingSummaries(chats.items)
  usePoll(
    async (signal) => {
      for (const page of pagesAwaitingSummary) {
        // If one page fails to load, still update the summaries of the others.
        const items = await loadWebsiteChats(page, signal).then(
          (answer) => answer.items,
          () => [],
        )
        if (signal.aborted) return
        chats.setData((current) => ({
          ...current,
          items: mergeChatSummaries(current.items, items),
        }))
      }
    },
    { everyMs: 8000, enabled: pagesAwaitingSummary.length > 0 },
  )
  return chats
}
