import { useEffect, useRef } from 'react'
import type { Mentions } from './useMentions.ts'
import './mentions.css'

/** Suggests people for the mention that is being typed, above the text field. */
export function MentionPicker({ mentions }: { mentions: Mentions }) {
  const { matches, selected, select, insert, listId } = mentions
  const selectedOption = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    selectedOption.current?.scrollIntoView({ block: 'nearest' })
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
          ref={index === selected ? selectedOption : undefined}
          id={`${listId}-${index}`}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={index === selected}
          // Keep focus in the text field.
          onMouseDown={(event) => event.preventDefault()}
          // Select a person on `mousemove` and not on `mouseenter`. Otherwise, if the list opens
          // under the pointer, a person would be selected although the user hasn't moved the mouse.
          onMouseMove={() => {
            if (index !== selected) select(index)
          }}
          onClick={() => insert(user)}
        >
          {user.name} <small>@{user.handle}</small>
        </button>
      ))}
    </div>
  )
}
