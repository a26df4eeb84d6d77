import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, Card, Cards, ListStates, SearchField, Toolbar } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { DesignThumbnail } from '../../render/DesignThumbnail.tsx'
import { loadDesigns } from './loadDesigns.ts'
import './library.css'

const PLAN =
  'Help me plan a design for my business. Ask what I need to make and who it is for before creating anything.'

/** All saved designs. */
export function DesignLibrary() {
  const { ask, busy, openDesign } = useStudio()
  const load = useLoad(['creative designs'], loadDesigns, { news: ['creatives'] })
  const [search, setSearch] = useState('')
  const wanted = search.trim().toLocaleLowerCase()
  const found = load.data?.filter(({ title }) => title.toLocaleLowerCase().includes(wanted)) ?? []
  return (
    <>
      {Boolean(load.data?.length) && (
        <Toolbar>
          <SearchField label="Search designs" value={search} onChange={setSearch} restMs={0} />
        </Toolbar>
      )}
      <ListStates
        load={load}
        count={found.length}
        shape="cards"
        onClear={wanted !== '' && (() => setSearch(''))}
        empty={{
          icon: 'image',
          title: 'Your first design starts here',
          text: 'Say what you need, and Quorvin makes a design that you can change.',
          action: <Button onClick={() => ask(PLAN)}>Plan with Quorvin</Button>,
        }}
      >
        <Cards className="qv-design-cards" aria-label="Your designs">
          {found.map((design) => (
            <Card
              key={design.id}
              picture={<DesignThumbnail design={design} />}
              title={design.title}
              note={`Revision ${design.revision}`}
              onOpen={busy ? undefined : () => void openDesign(design.id)}
            />
          ))}
        </Cards>
      </ListStates>
    </>
  )
}
