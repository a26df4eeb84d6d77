import { useEffect, useId, useState, type KeyboardEvent } from 'react'
import { useEscapeHandler } from '../../../kit/ui/index.ts'
import type { Person } from '../../../lib/people.ts'
import {
  completeMentionInDraft,
  loadMentionableUsers,
  findMatchingUsers,
  getMentionQuery,
} from './mentions.ts'

interface MentionOptions {
  text: string
  onChange: (text: string) => void
  disabled: boolean
}

export type Mentions = ReturnType<typeof useMentions>

/** Suggests team members while the user types a mention, such as "@jo", at the end of the text. */
export function useMentions({ text, onChange, disabled }: MentionOptions) {
  const id = useId()
  const [users, setUsers] = useState<readonly Person[] | null>(null)
  const [dismissedText, setDismissedText] = useState('')
  const [selection, setSelection] = useState({ query: '', index: 0 })

  const query = disabled || text === dismissedText ? null : getMentionQuery(text)
  const isActive = query !== null
  const matches = query === null ? [] : findMatchingUsers(users ?? [], query)
  const selected = selection.query === query ? Math.min(selection.index, matches.length - 1) : 0

  useEffect(() => {
    if (!isActive || users) return undefined
    const controller = new AbortController()
    const { signal } = controller
    // Ignore a failed request. The next mention loads the users again.
    loadMentionableUsers(signal).then(
      (found) => {
        if (!signal.aborted) setUsers(found)
      },
      () => {},
    )
    return () => controller.abort()
  }, [isActive, users])

  const insertUserMention = (user: Person) => onChange(completeMentionInDraft(text, user))
  const highlightMentionMatch = (index: number) =>
    setSelection({ query: query ?? '', index: (index + matches.length) % matches.length })

  const isOpen = matches.length > 0
  const dismissMentionMatches = () => setDismissedText(text)
  useEscapeHandler(isOpen, dismissMentionMatches)

  const actions: Record<string, () => void> = {
    Escape: dismissMentionMatches,
    ArrowDown: () => highlightMentionMatch(selected + 1),
    ArrowUp: () => highlightMentionMatch(selected - 1),
    Enter: () => {
      if (matches[selected]) insertUserMention(matches[selected])
    },
  }

  /**
   * Handles the keys that control the list of people, such as Enter. The text field must not get
   * them, because it would send the message or stop the answer.
   */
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
    select: highlightMentionMatch,
    insert: insertUserMention,
    onKeyDown: handleKeyDown,
    listId: isOpen ? id : undefined,
    selectedId: isOpen ? `${id}-${selected}` : undefined,
  }
}
