/*
 * Shows one memory as a selectable card with its parsed key, badges, text and details. Editing,
 * deleting and selection belong to the parent, and the card itself just keeps whether its text is
 * expanded. Long text starts collapsed; a measurement of the rendered element decides whether the
 * button for expanding it appears.
 */
import { useCallback, useState } from 'react'
import type { Selection } from '../../kit/data/index.ts'
import { renderIcon } from '../../kit/icons/index.ts'
import { Badge, Button, Card, HintText, IconButton, SelectBox } from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { MEMORY_AUDIENCE_BADGES, type MemoryRecord } from './memories.ts'
import { parseMemoryKey } from './memoryKeys.ts'

interface MemoryCardProps {
  memory: MemoryRecord
  /**
   * Shared by the cards in the list; this card looks up and changes its own id in it.
   */
  selection: Selection<number>
  isDeleting: boolean
  onEdit: () => void
  onDelete: () => void
}

/** With any other audience, only the owner can see the memory. */
const SHARED_AUDIENCES = ['all', 'staff', 'admin']

/** A memory with its text, its tags, and who can see it. */
export function MemoryCard({ memory, selection, isDeleting, onEdit, onDelete }: MemoryCardProps) {
  const [isExpanded, setExpanded] = useState(false)
  const { textRef, isLong } = useIsTextLong(isExpanded)
  const { id, memory_key: key, memory_value: value, audience } = memory
  const { icon, label, path } = parseMemoryKey(key)
  // Decides both whether the "Knowledge" badge appears and which audience badge is used. An
  // audience outside the list is shown as private.
  const isShared = SHARED_AUDIENCES.includes(audience)
  const audienceBadge = MEMORY_AUDIENCE_BADGES[isShared ? audience : 'private']
  const tags = memory.tags.split(',').map((tag) => tag.trim())
  // Duplicates must go because each tag is also the React key of its badge. For example, "hr,
  // policy,,hr" is split into "hr", "policy", "" and "hr", and ends up as "hr" and "policy".
  const uniqueTags = [...new Set(tags)].filter(Boolean)
  // Empty parts of the details line are filtered out before joining, so a missing time leaves no
  // separator at the end. A memory without an owner or thread shows "System" and "Global".
  return (
    <Card
      className="qv-memory-card"
      data-qv-record={`memory ${id}`}
      selected={selection.has(id)}
      startContent={<SelectBox selection={selection} id={id} label={`Select memory ${id}`} />}
      title={
        <span className="qv-memory-title">
          {renderIcon(icon)}
          {[label, ...path].join(' › ')}
        </span>
      }
      note={<code>{key}</code>}
      actions={
        <>
          {isLong && (
            <Button
              tone="quiet"
              size="small"
              aria-expanded={isExpanded}
              onClick={() => setExpanded(!isExpanded)}
            >
              {isExpanded ? 'Hide' : 'Show More'}
            </Button>
          )}
          <span className="qv-memory-actions">
            <IconButton
              icon="edit"
              label={`Edit memory ${id}`}
              title="Edit"
              data-qv-row-action=""
              onClick={onEdit}
            />
            <IconButton
              icon="delete"
              label={`Delete memory ${id}`}
              title="Delete this memory"
              busy={isDeleting}
              onClick={onDelete}
            />
          </span>
        </>
      }
    >
      <p className="qv-memory-badges">
        {isShared && <Badge tone="accent">Knowledge</Badge>}
        <Badge icon={audienceBadge?.icon}>{audienceBadge?.label}</Badge>
        {uniqueTags.map((tag) => (
          <Badge key={tag}>{tag}</Badge>
        ))}
      </p>
      <p
        ref={textRef}
        className="qv-memory-value"
        data-collapsed={!isExpanded || undefined}
        data-long={isLong || undefined}
      >
        {value}
      </p>
      <HintText>
        {[
          `#${id}`,
          `Owner: ${memory.owner_name || 'System'}`,
          `Thread: ${memory.thread_id ? `#${memory.thread_id}` : 'Global'}`,
          formatDateTime(memory.updated_at),
        ]
          .filter(Boolean)
          .join(' · ')}
      </HintText>
    </Card>
  )
}

/** Measures whether the collapsed text is cut off. While it is expanded, the result is kept. */
function useIsTextLong(isExpanded: boolean) {
  const [isLong, setLong] = useState(false)
  // Changing `isExpanded` creates a new callback, so React detaches the old ref and attaches the
  // new one. That restarts measuring after the text collapses.
  const textRef = useCallback(
    (text: HTMLElement | null) => {
      // Expanded text isn't cut off, so measuring it would set `isLong` to false and remove the
      // "Hide" button.
      if (!text || isExpanded) return undefined
      // The observer reports once when it starts and again when the element's size changes, for
      // example after the window is resized. Content 120 pixels high in a box of 72 counts as
      // long.
      const observer = new ResizeObserver(() => setLong(text.scrollHeight > text.clientHeight))
      observer.observe(text)
      // React runs this cleanup when the element is removed or the callback is replaced, so no
      // observer is left behind.
      return () => observer.disconnect()
    },
    [isExpanded],
  )
  return { textRef, isLong }
}
