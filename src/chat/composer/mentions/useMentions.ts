import { useEffect, useId, useState, type KeyboardEvent } from 'react'
import { useLayer } from '../../../kit/ui/index.ts'
import type { Person } from '../../../lib/people.ts'
import { insertMention, loadMentionUsers, matchUsers, getMentionQuery } from './mentions.ts'

interface MentionOptions {
  text: string
  onChange: (text: string) => void
  disabled: boolean
}

export type Mentions = ReturnType<typeof useMentions>

/** Suggests team members for an "@" at the end of the text. */
export function useMentions({ text, onChange, disabled }: MentionOptions) {
  const id = useId()
  const [users, setUsers] = useState<readonly Person[] | null>(null)
  const [dismissedText, setDismissedText] = useState('')
  const [selection, setSelection] = useState({ query: '', index: 0 })

  const query = disabled || text === dismissedText ? null : getMentionQuery(text)
  const isActive = query !== null
  const matches = query === null ? [] : matchUsers(users ?? [], query)
  const selected = selection.query === query ? Math.min(selection.index, matches.length - 1) : 0

  useEffect(() => {
    if (!isActive || users) return undefined
    const controller = new AbortController()
    const { signal } = controller
    // After a failed request, the next mention tries again.
    loadMentionUsers(signal).then(
      (found) => {
        if (!signal.aborted) setUsers(found)
      },
      () => {},
    )
    return () => controller.abort()
  }, [isActive, users])

  const insert = (user: Person) => onChange(insertMention(text, user))
  const select = (index: number) =>
    setSelection({ query: query ?? '', index: (index + matches.length) % matches.length })

  const isOpen = matches.length > 0
  const dismiss = () => setDismissedText(text)
  useLayer(isOpen, dismiss)

  const actions: Record<string, () => void> = {
    Escape: dismiss,
    ArrowDown: () => select(selected + 1),
    ArrowUp: () => select(selected - 1),
    Enter: () => {
      if (matches[selected]) insert(matches[selected])
    },
  }

  /** Handles keys before the text field does, which would send the message or stop the answer. */
  function handleKeyDown(event: KeyboardEvent) {
    const act = actions[event.key]
    const isInField = event.target instanceof HTMLTextAreaElement
    if (!act || !isOpen || !isInField) return
    if (event.key === 'Enter' && event.shiftKey) return
    event.preventDefault()
    event.stopPropagation()
    act()
  }

  return {
    matches,
    selected,
    select,
    insert,
    onKeyDown: handleKeyDown,
    listId: isOpen ? id : undefined,
    selectedId: isOpen ? `${id}-${selected}` : undefined,
  }
}
