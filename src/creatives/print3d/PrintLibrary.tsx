import { Box } from 'lucide-react'
import { useState } from 'react'
import { useGrowing } from '../../kit/data/index.ts'
import {
  ArtworkImage,
  AssistantHelp,
  Button,
  Card,
  Cards,
  EmptyState,
  Hint,
  List,
  ListEnd,
  ListStates,
  Row,
  Toolbar,
  ToolWelcome,
  type ListView,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import type { CreativeWorkspaceItem } from '../items/records.ts'
import { useItems } from '../items/useItems.ts'
import { CreativeLibraryToolbar } from '../kit/CreativeLibraryToolbar.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { ImportButtons } from './ImportButtons.tsx'
import type { ImportWays } from './PrintStudio.tsx'
import { PLAN } from './prompts.ts'
import { newCadDocument } from './prototype.ts'
import { usePrints } from './usePrints.ts'

/** All saved prototypes, and the ways to a new one. */
export function PrintLibrary({ imports }: { imports: ImportWays }) {
  const { busy, ask } = useStudio()
  const { start } = usePrints()
  const [search, setSearch] = useState('')
  const [view, setView] = useState<ListView>('grid')
  const items = useItems()
  const prototypes = items.data?.filter(({ kind }) => kind === 'cad') ?? []
  const wanted = search.trim().toLocaleLowerCase()
  const found = prototypes.filter(({ name }) => name.toLocaleLowerCase().includes(wanted))
  const grown = useGrowing(found, wanted)
  const ways = [
    { label: 'Start a prototype', disabled: busy, onClick: () => start(newCadDocument()) },
    { label: 'Plan with Quorvin', disabled: busy, onClick: () => ask(PLAN) },
  ]
  const refresh = async () => {
    if ((await items.reload()) === false) throw new Error('The list could not refresh. Try again.')
  }
  const isGrid = view === 'grid'
  const entries = grown.items.map((item) => <Entry key={item.id} item={item} isCard={isGrid} />)
  return (
    <>
      <Toolbar>
        {prototypes.length > 0 &&
          ways.map(({ label, ...button }, place) => (
            <Button
              key={label}
              size="small"
              icon={place === 0 ? 'add' : 'sparkles'}
              tone={place === 0 ? 'primary' : 'quiet'}
              {...button}
            >
              {label}
            </Button>
          ))}
        <ImportButtons imports={imports} labels={['Upload a model', 'Import from Files']} />
        <AssistantHelp title="Importing 3D models">
          <p>
            <strong>STL models:</strong> up to 25 MB and 2,000,000 triangles.
          </p>
          <p>
            <strong>ZIP archives:</strong> upload a ZIP of STL models, then choose one of them.
          </p>
          <p>
            <strong>Older Quorvin backups:</strong> JSON prototype settings up to 1 MB. Your
            account’s upload policy also applies.
          </p>
        </AssistantHelp>
      </Toolbar>
      {prototypes.length > 0 && (
        <CreativeLibraryToolbar
          label="prototypes"
          query={search}
          onQuery={setSearch}
          view={view}
          onView={setView}
          onRefresh={refresh}
          busy={busy}
          count={found.length}
        />
      )}
      <ListStates
        load={items}
        count={items.data && found.length}
        shape="cards"
        empty={
          prototypes.length > 0 ? (
            <EmptyState
              icon="search"
              title="No matching prototypes"
              text="Try another name or clear the search."
            />
          ) : (
            <ToolWelcome tool="cad" actions={ways} />
          )
        }
      >
        {isGrid ? (
          <Cards size="small" aria-label="Your prototypes">
            {entries}
          </Cards>
        ) : (
          <List aria-label="Your prototypes">{entries}</List>
        )}
        <ListEnd list={grown} />
        <Hint>Showing prototypes in your workspace.</Hint>
      </ListStates>
    </>
  )
}

interface EntryProps {
  item: CreativeWorkspaceItem
  isCard: boolean
}

function Entry({ item, isCard }: EntryProps) {
  const { busy } = useStudio()
  const { run, open } = usePrints()
  const { id, name, revision, reference_file_id: reference } = item
  const picture = (
    <span className="qv-print-thumb">
      {reference ? (
        <ArtworkImage
          loading="lazy"
          src={path`/api/creatives/artwork/${reference}/preview`}
          alt={`${name} reference`}
        />
      ) : (
        <Box aria-hidden="true" />
      )}
    </span>
  )
  const facts = {
    title: name,
    note: `Version ${revision} · ${reference ? 'Reference image' : 'Open prototype'}`,
    onOpen: busy ? undefined : () => void run(() => open(id)),
  }
  return isCard ? <Card {...facts} picture={picture} /> : <Row {...facts} lead={picture} />
}
