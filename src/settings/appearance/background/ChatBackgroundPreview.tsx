/*
 * Renders a sample conversation on the edited background, so that changes are visible before they
 * are saved.
 */
import type { CSSProperties } from 'react'
import { chatBackgroundLayers, clampChatBackgroundOpacity } from './background.ts'
import type { BackgroundOptionsProps } from './chatBackgroundProps.ts'

/** Shows two messages in front of the chosen background. */
export function ChatBackgroundPreview({
  overrides,
  theme,
  assetBase,
  baseColor,
}: BackgroundOptionsProps) {
  const opacity = clampChatBackgroundOpacity(overrides['_chat_bg_opacity'])
  // The opacity isn't applied to the element, as that would fade the messages, too. It becomes a
  // layer in `baseColor` over the image: 60 gives a layer with an alpha of 0.4. The fallbacks
  // equal the values that `getPatchForImage` sets.
  const style: CSSProperties = {
    backgroundColor: baseColor,
    backgroundImage: chatBackgroundLayers(theme.background, baseColor, opacity, assetBase),
    backgroundPosition: overrides['chat_bg_position'] || 'center',
    backgroundSize: overrides['chat_bg_size'] || 'cover',
    backgroundRepeat: overrides['chat_bg_repeat'] || 'no-repeat',
  }
  return (
    <figure
      className="qv-background-preview qv-shape-container"
      aria-label="Background preview"
      style={style}
    >
      <figcaption>Live preview</figcaption>
      <p data-side="user" className="qv-shape-bubble">
        Help me plan my day.
      </p>
      <p data-side="assistant" className="qv-shape-bubble">
        Let’s start with what matters most.
      </p>
    </figure>
  )
}
