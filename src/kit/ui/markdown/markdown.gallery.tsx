/*
 * Displays one sample report in the gallery, rendered by the same `Markdown` component that the
 * app uses.
 */
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Markdown } from './Markdown.tsx'

/**
 * The second table has nine columns so that it can overflow its box and become focusable. The last
 * link has a `javascript:` address, so only its words are rendered.
 */
const REPORT = `## Harbor Street roof

The **north side** leaks. Dana wants it *before* the holidays: see [the quote](https://quorvin.example/q/7).

- Flashing, two pallets of shingles
- [x] Ladder inspected

| Part | Price |
| --- | --- |
| Roof | $11,900 |
| Gutters | $4,280 |

| Wide tables scroll by themselves, with the arrow keys too | Flashing | Shingles | Gutters | Scaffolding | Waste | Permits | Travel | Insurance |
| --- | --- | --- | --- | --- | --- | --- | --- | --- |
| Harbor Street | $1,240 | $4,280 | $980 | $2,240 | $310 | $120 | $84 | $260 |

> Gutters first, the roof in spring.

[A link that goes nowhere](javascript:alert(1))`

export default {
  title: 'Formatted text',
  examples: { 'A report': () => <Markdown text={REPORT} /> },
} satisfies GalleryEntry
