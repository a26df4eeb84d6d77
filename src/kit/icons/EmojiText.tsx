import type { ReactNode } from 'react'
import { splitTextAtEmoji } from './emoji.ts'
import { UiIcon } from './UiIcon.tsx'
import './text-icon.css'

/** Displays the emoji in a text as icons. Other content is rendered unchanged. */
export function EmojiText({ text }: { text: ReactNode }) {
  if (typeof text !== 'string') return text
  return splitTextAtEmoji(text).map((piece, position) =>
    typeof piece === 'string' ? (
      piece
    ) : (
      <UiIcon key={position} name={piece.icon} className="qv-text-icon" />
    ),
  )
}
