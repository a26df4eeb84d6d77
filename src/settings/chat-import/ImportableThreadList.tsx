import { useVirtualizer } from '@tanstack/react-virtual'
import { memo, useRef } from 'react'
import { CheckboxField, List } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { formatDate } from '../../lib/time.ts'
import type { ImportableThread } from './chatImport.ts'

interface ThreadChoiceProps {
  threads: readonly ImportableThread[]
  selection: ReadonlySet<number>
  onToggle: (index: number) => void
}

const ROW_HEIGHT = 56

/**
 * List for selecting the conversations to import. Only visible rows are rendered, because an export
 * can contain thousands of conversations.
 */
export function ImportableThreadList({ threads, selection, onToggle }: ThreadChoiceProps) {
  const scrollRef = useRef<HTMLDivElement>(null)
  // oxlint-disable-next-line react/incompatible-library -- nothing here is memoized by a compiler
  const rows = useVirtualizer({
    count: threads.length,
    getScrollElement: () => scrollRef.current,
    estimateSize: () => ROW_HEIGHT,
    getItemKey: (position) => threads[position]?.index ?? position,
    overscan: 5,
  })
  return (
    <div ref={scrollRef} className="qv-import-threads qv-shape-container">
      <List
        className="qv-import-list"
        aria-label="Conversations"
        style={{ height: rows.getTotalSize() }}
      >
        {rows.getVirtualItems().map(({ index: position, start, key }) => {
          const thread = threads[position]
          return (
            thread && (
              <ThreadRow
                key={key}
                ref={rows.measureElement}
                thread={thread}
                position={position}
                start={start}
                count={threads.length}
                selected={selection.has(thread.index)}
                onToggle={onToggle}
              />
            )
          )
        })}
      </List>
    </div>
  )
}

interface ThreadRowProps {
  ref: (row: HTMLLIElement | null) => void
  thread: ImportableThread
  /** Index of the row in the list. `thread.index` identifies the conversation. */
  position: number
  start: number
  count: number
  selected: boolean
  onToggle: (index: number) => void
}

const ThreadRow = memo(function ThreadRow(props: ThreadRowProps) {
  const { ref, thread, position, start, count, selected, onToggle } = props
  const isKnown = thread.already_imported
  const details = [
    formatCountWithNoun(thread.message_count, 'message'),
    formatDate(thread.created_at),
    isKnown && 'Already imported',
  ]
  return (
    <li
      ref={ref}
      data-index={position}
      data-selected={selected || undefined}
      aria-setsize={count}
      aria-posinset={position + 1}
      style={{ translate: `0 ${start}px` }}
    >
      <CheckboxField
        label={thread.title || 'Untitled'}
        help={details.filter(Boolean).join(' · ')}
        assistantFieldName="checked"
        disabled={isKnown}
        value={selected}
        onChange={() => onToggle(thread.index)}
      />
    </li>
  )
})
