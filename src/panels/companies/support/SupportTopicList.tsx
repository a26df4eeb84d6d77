import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  EmptyState,
  HintText,
  List,
  Pagination,
  Row,
  SearchField,
  Toolbar,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { normalizeForSearch, formatCountWithNoun } from '../../../lib/text.ts'
import { matchesTopicSearch, type KnowledgeDraftStore } from './knowledge.ts'
import { TopicForm } from './TopicForm.tsx'

interface TopicListProps {
  draft: KnowledgeDraftStore
  search: string
  onSearch: (search: string) => void
}

const PAGE_SIZE = 8

/**
 * Lists the topics for which the company has approved answers, in pages. Only one topic can be
 * expanded at a time.
 */
export function SupportTopicList({ draft, search, onSearch }: TopicListProps) {
  const [openKey, setOpenKey] = useState<number | null>(null)
  const [requestedPage, setRequestedPage] = useState(1)
  const query = normalizeForSearch(search.trim())
  const keys = useStore(draft, (state) => state.topics.map(({ key }) => key))
  const approvedCount = useStore(draft, (state) => state.topics.filter((it) => it.approved).length)
  const visibleKeys = useStore(draft, (state) =>
    // Keep the expanded topic in the list, even if it no longer matches the search.
    state.topics
      .filter((topic) => topic.key === openKey || matchesTopicSearch(topic, query))
      .map(({ key }) => key),
  )
  const pages = Math.max(1, Math.ceil(visibleKeys.length / PAGE_SIZE))
  const page = Math.min(requestedPage, pages)
  const pageStartIndex = (page - 1) * PAGE_SIZE
  useAnnounceResultCount(visibleKeys.length, search)

  const addAndOpenTopic = () => {
    onSearch('')
    // The new topic will be the last one.
    setRequestedPage(Math.ceil((keys.length + 1) / PAGE_SIZE))
    setOpenKey(draft.addTopic())
  }
  return (
    <>
      {keys.length === 0 ? (
        <EmptyState
          icon="chat"
          title="Start with one common question"
          text="Add an issue, write the steps, then approve and save. For example: “I cannot sign in.”"
        />
      ) : (
        <Toolbar>
          <SearchField
            label="Find a support topic"
            placeholder="Search titles, situations or answers"
            value={search}
            onChange={(next) => {
              onSearch(next)
              setRequestedPage(1)
            }}
          />
        </Toolbar>
      )}
      {keys.length > 0 && visibleKeys.length === 0 && (
        <HintText>No topics match this search.</HintText>
      )}
      <List>
        {visibleKeys.slice(pageStartIndex, pageStartIndex + PAGE_SIZE).map((key) => (
          <SupportTopicRow
            key={key}
            draft={draft}
            topicKey={key}
            number={keys.indexOf(key) + 1}
            isOpen={key === openKey}
            onToggle={() => setOpenKey(key === openKey ? null : key)}
          />
        ))}
      </List>
      <Pagination
        label="Support topic"
        page={page}
        pages={pages}
        buttonTexts={['Previous', 'Next']}
        summary={`${page} of ${pages}`}
        onChange={setRequestedPage}
      />
      <div className="qv-company-bar">
        <HintText as="span">
          {formatCountWithNoun(keys.length, 'topic')} · {approvedCount} approved
        </HintText>
        <Button icon="add" size="small" onClick={addAndOpenTopic}>
          Add support topic
        </Button>
      </div>
    </>
  )
}

interface TopicRowProps {
  draft: KnowledgeDraftStore
  topicKey: number
  /** Position of the topic in the full library, not in the filtered list. Starts at 1. */
  number: number
  isOpen: boolean
  onToggle: () => void
}

function SupportTopicRow({ draft, topicKey, number, isOpen, onToggle }: TopicRowProps) {
  const topic = useStore(draft, (state) => state.topics.find(({ key }) => key === topicKey))
  if (!topic) return null
  return (
    <Row
      title={topic.title || `New topic ${number}`}
      endContent={
        <Badge tone={topic.approved ? 'success' : 'neutral'}>
          {topic.approved ? 'Approved' : 'Draft'}
        </Badge>
      }
      onOpen={onToggle}
      isExpandable
      below={
        isOpen && (
          <TopicForm
            topic={topic}
            number={number}
            onChange={(change) => draft.changeTopic(topicKey, change)}
            onRemove={() => {
              onToggle()
              draft.removeTopic(topicKey)
            }}
          />
        )
      }
    />
  )
}
