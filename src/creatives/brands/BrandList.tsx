import { useState } from 'react'
import { useGrowing } from '../../kit/data/index.ts'
import {
  AssistantHelp,
  Button,
  Card,
  Cards,
  confirmAction,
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
import { newBrandKit } from '../document/brand.ts'
import { BrandKitLogo } from '../home/BrandKitLogo.tsx'
import type { CreativeWorkspaceItem } from '../items/records.ts'
import { useItems } from '../items/useItems.ts'
import { CreativeLibraryToolbar } from '../kit/CreativeLibraryToolbar.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { useBrands } from './useKit.ts'

const PLAN =
  'Help me plan a brand kit for my business. Ask about my existing logo, colors and style before proposing changes.'

/** All saved brand kits. */
export function BrandList() {
  const { busy, ask } = useStudio()
  const { mayDiscard, start } = useBrands()
  const [search, setSearch] = useState('')
  const [view, setView] = useState<ListView>('grid')
  const items = useItems()
  const kits = items.data?.filter(({ kind }) => kind === 'brand') ?? []
  const wanted = search.trim().toLocaleLowerCase()
  const found = kits.filter(({ name }) => name.toLocaleLowerCase().includes(wanted))
  const grown = useGrowing(found, wanted)
  const ways = [
    {
      label: 'Create a brand kit',
      disabled: busy,
      onClick: () => mayDiscard() && start(newBrandKit()),
    },
    { label: 'Plan with Quorvin', disabled: busy, onClick: () => ask(PLAN) },
  ]
  const refresh = async () => {
    if ((await items.reload()) === false) throw new Error('The list could not refresh. Try again.')
  }
  const isGrid = view === 'grid'
  const entries = grown.items.map((kit) => <BrandEntry key={kit.id} kit={kit} isCard={isGrid} />)
  return (
    <>
      {kits.length > 0 && (
        <>
          <Toolbar>
            <h3 className="qv-brand-heading">
              Your brand kits{' '}
              <AssistantHelp title="Using brand kits">
                <p>
                  Brand kits are private reusable resources. Applying a kit changes the open design
                  draft; save after reviewing. Existing designs retain their saved appearance when
                  you edit a kit.
                </p>
              </AssistantHelp>
            </h3>
            {ways.map(({ label, ...button }, place) => (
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
          </Toolbar>
          <CreativeLibraryToolbar
            label="brand kits"
            query={search}
            onQuery={setSearch}
            view={view}
            onView={setView}
            onRefresh={refresh}
            busy={busy}
            count={found.length}
          />
        </>
      )}
      <ListStates
        load={items}
        count={items.data && found.length}
        shape="cards"
        empty={
          kits.length > 0 ? (
            <EmptyState
              icon="search"
              title="No matching brand kits"
              text="Try another name or clear the search."
            />
          ) : (
            <ToolWelcome tool="brands" actions={ways}>
              <p>
                Start with your business name. Add your logo, colors and fonts when you are ready.
              </p>
            </ToolWelcome>
          )
        }
      >
        {isGrid ? (
          <Cards size="small" aria-label="Your brand kits">
            {entries}
          </Cards>
        ) : (
          <List aria-label="Your brand kits">{entries}</List>
        )}
        <ListEnd list={grown} />
        <Hint>Showing brand kits in your workspace.</Hint>
      </ListStates>
    </>
  )
}

interface BrandEntryProps {
  kit: CreativeWorkspaceItem
  isCard: boolean
}

function BrandEntry({ kit, isCard }: BrandEntryProps) {
  const { busy } = useStudio()
  const { editor, run, open } = useBrands()
  const { id, name, revision, brand_thumbnail } = kit
  const remove = () => {
    const question = `Remove “${name}” from your workspace? Saved designs and original Files remain.`
    if (confirmAction(question)) void run(() => editor.remove(kit))
  }
  const logo = (
    <span className="qv-brand-logo">
      <BrandKitLogo logo={brand_thumbnail} name={name} />
    </span>
  )
  const facts = {
    title: name,
    note: `Saved brand kit · Version ${revision}`,
    onOpen: busy ? undefined : () => open(id),
    actions: (
      <Button
        tone="quiet"
        size="small"
        aria-label={`Remove ${name}`}
        disabled={busy}
        onClick={remove}
      >
        Remove
      </Button>
    ),
  }
  return isCard ? <Card {...facts} picture={logo} /> : <Row {...facts} lead={logo} />
}
