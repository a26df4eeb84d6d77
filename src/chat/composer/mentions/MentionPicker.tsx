import { useEffect, useRef } from 'react'
import type { Mentions } from './useMentions.ts'
import './mentions.css'

/** The people whom the text may mean, above the field. */
export function MentionPicker({ mentions }: { mentions: Mentions }) {
  const { matches, selected, select, insert, listId } = mentions
  const chosen = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    chosen.current?.scrollIntoView({ block: 'nearest' })
  }, [selected])
  if (matches.length === 0) return null
  return (
    <div
      id={listId}
      role="listbox"
      aria-label="Choose a direct-message recipient"
      className="qv-team-mentions qv-shape-container"
    >
      {matches.map((user, index) => (
        <button
          key={user.id}
          ref={index === selected ? chosen : undefined}
          id={`${listId}-${index}`}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={index === selected}
          // The field keeps the focus.
          onMouseDown={(event) => event.preventDefault()}
          // One is chosen, by whatever moved last. A list that opens below a resting pointer isn't.
          onMouseMove={() => index !== selected && select(index)}
          onClick={() => insert(user)}
        >
          {user.name} <small>@{user.handle}</small>
        </button>
      ))}
    </div>
  )
}
