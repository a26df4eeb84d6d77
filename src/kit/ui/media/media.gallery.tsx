/*
 * Gallery examples for stored images, artwork and framed HTML pages, covering the normal,
 * unavailable and lazily loaded states. In browsers, `AuthImage` displays the given `src` and
 * doesn't use `fileId`; in the phone app, the id decides what is requested.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { ArtworkImage } from './ArtworkImage.tsx'
import { AuthImage } from './AuthImage.tsx'
import { HtmlDocumentFrame } from './HtmlDocumentFrame.tsx'

const LETTER = '<img src="/favicon.svg" alt="Logo" width="64">'
/**
 * Contains a link and a script because the frame disables both: the `href` is removed, and the
 * sandbox keeps the script from changing the title.
 */
const NEWSLETTER = `<body style="font-family: sans-serif"><h1>Storm season</h1>
<p>Have your roof <a href="https://roofs.example">checked</a> before October.</p>
<script>document.title = 'ran'</script></body>`

export default {
  title: 'Stored media',
  examples: {
    'At once': () => <AuthImage fileId={7} src="/favicon.svg" alt="Roof" width={64} height={64} />,
    'No stored file': () => <AuthImage fileId={0} src="/favicon.svg" width={64} height={64} />,
    Artwork: () => <ArtworkImage src="/favicon.svg" alt="Yard sign" width={64} height={64} />,
    'Artwork that is gone': () => <ArtworkImage src="" alt="Yard sign" />,
    'A page from outside': () => (
      <div style={{ height: 180 }}>
        <HtmlDocumentFrame title="Newsletter" html={NEWSLETTER} />
      </div>
    ),
    'What a page from outside holds': () => {
      // Goes from 0 to 1 once the frame has loaded, as `LETTER` holds one picture. Passing
      // `onDocument` is what gives the frame `allow-same-origin`, without which its document
      // couldn't be read.
      const [count, setCount] = useState(0)
      return (
        <>
          <div style={{ height: 90 }}>
            <HtmlDocumentFrame
              title="Letter"
              html={LETTER}
              onDocument={(page) => setCount(page.images.length)}
            />
          </div>
          <output aria-label="Pictures in it">{count}</output>
        </>
      )
    },
    'When it comes into view': () => (
      <div style={{ paddingTop: '200vh' }}>
        <AuthImage fileId={8} src="/favicon.svg" alt="Gutter" loading="lazy" width={64} />
        <ArtworkImage src="/favicon.svg?van" alt="Van" loading="lazy" width={64} />
      </div>
    ),
  },
} satisfies GalleryEntry
