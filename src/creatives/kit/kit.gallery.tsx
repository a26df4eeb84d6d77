import { useRef, useState } from 'react'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { ToolWelcome, type ListView } from '../../kit/ui/index.ts'
import { DESIGNS_WELCOME } from '../intro.ts'
import { CreativeAsk } from './CreativeAsk.tsx'
import { SYSTEM_FONT_CATALOG } from '../document/fonts.ts'
import { CreativeFontPicker } from './CreativeFontPicker.tsx'
import { CreativeLibraryToolbar } from './CreativeLibraryToolbar.tsx'
import { CreativeTaskHeader } from './CreativeTaskHeader.tsx'
import { CreativeTaskStep } from './CreativeTaskStep.tsx'
import { ResizableInspector } from './ResizableInspector.tsx'
import { useFitWidth } from './useFitWidth.ts'

const PAPER = { aspectRatio: '4 / 3', background: 'white', color: 'black', border: '1px solid' }
const DESIGNS = ['Spring roof check', 'Storm season', 'Yard sign']

function FitWidthExample() {
  const box = useRef<HTMLDivElement>(null)
  const width = useFitWidth(box, 4, 3)
  return (
    <div ref={box} style={{ display: 'grid', placeItems: 'center', height: '100%' }}>
      {width && <div style={{ ...PAPER, width }}>Spring roof check</div>}
    </div>
  )
}

export default {
  title: 'The studio',
  examples: {
    'Above a library': () => {
      const [query, setQuery] = useState('')
      const [view, setView] = useState<ListView>('grid')
      const found = DESIGNS.filter((title) => title.toLowerCase().includes(query.toLowerCase()))
      return (
        <CreativeLibraryToolbar
          label="designs"
          query={query}
          onQuery={setQuery}
          view={view}
          onView={setView}
          onRefresh={() => {}}
          count={found.length}
        />
      )
    },
    'What a section is for': () => (
      <>
        <CreativeTaskHeader section="Review" />
        <CreativeTaskHeader section="Connections" />
      </>
    ),
    'Step by step': () => (
      <>
        <CreativeTaskStep number={1} title="Choose where it goes" hint="Select a workspace" open>
          <p>Campaigns, newsletters and documents</p>
        </CreativeTaskStep>
        <CreativeTaskStep title="Previous copies">
          <p>None yet</p>
        </CreativeTaskStep>
      </>
    ),
    'A font': () => {
      const [font, setFont] = useState('Georgia')
      return (
        <CreativeFontPicker
          label="Headline font"
          value={font}
          catalog={SYSTEM_FONT_CATALOG}
          onChange={setFont}
        />
      )
    },
    'Requests about a design': () => {
      const [asked, setAsked] = useState('')
      const suggestions = [
        { label: 'Shorten the text', prompt: 'Shorten the text of this design to two lines.' },
        { label: 'Find a better picture', prompt: 'Suggest three pictures that fit this design.' },
      ]
      return (
        <>
          <CreativeAsk suggestions={suggestions} onAsk={setAsked} />
          <CreativeAsk suggestions={suggestions} onAsk={setAsked} disabled />
          <output aria-label="Request">{asked}</output>
        </>
      )
    },
    'In the place of the first design': () => (
      <ToolWelcome
        content={DESIGNS_WELCOME}
        actions={[
          { label: 'Browse templates', onClick: () => {} },
          { label: 'Start a blank design', onClick: () => {} },
        ]}
      />
    ),
    'Work and controls': () => (
      <div style={{ height: 260 }}>
        <ResizableInspector scope="gallery">
          <FitWidthExample />
          <p>Position, size and colors</p>
        </ResizableInspector>
      </div>
    ),
  },
} satisfies GalleryEntry
