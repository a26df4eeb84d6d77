/*
 * Shows the icons in three gallery examples: the named set, the service icons and the emoji of a
 * text. The first two build their rows from the keys of `ICONS` and `PROVIDERS`, so a new entry
 * appears without a change here.
 */
import type { GalleryEntry } from '../gallery/entries.ts'
import { EmojiText } from './EmojiText.tsx'
import { ICONS } from './icons.ts'
import { PROVIDERS, ProviderIcon } from './ProviderIcon.tsx'
import { UiIcon } from './UiIcon.tsx'

/**
 * `another` isn't a key of `PROVIDERS`, so it shows the fallback icon, `Link`.
 */
export default {
  title: 'Icons',
  examples: {
    'By name': () => (
      <div className="qv-gallery-row">
        {Object.keys(ICONS).map((name) => (
          <span key={name} title={name}>
            <UiIcon name={name} />
          </span>
        ))}
      </div>
    ),
    'Outside services': () => (
      <div className="qv-gallery-row">
        {[...Object.keys(PROVIDERS), 'another'].map((provider) => (
          <span key={provider} title={provider}>
            <ProviderIcon provider={provider} />
          </span>
        ))}
      </div>
    ),
    'Emoji of a text': () => (
      <p>
        <EmojiText text="✅ Sent to Dana, ⏰ due Friday, 📎 Harbor Street quote" />
      </p>
    ),
  },
} satisfies GalleryEntry
