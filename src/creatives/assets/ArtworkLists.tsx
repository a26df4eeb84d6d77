import type { ReactNode } from 'react'
import { useIncrementallyRenderedList, usePagedList } from '../../kit/data/index.ts'
import {
  ArtworkImage,
  Button,
  Card,
  Cards,
  EmptyState,
  HintText,
  List,
  ListOrStatus,
  LoadMoreAtListEnd,
  Row,
  type ListView,
} from '../../kit/ui/index.ts'
import { formatCount } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { searchStarterArtwork, type StarterArtwork } from '../document/starterArtwork.ts'
import { RowPicture } from '../render/RowPicture.tsx'
import {
  loadArtworkPage,
  type ArtworkFile,
  type ArtworkQuery,
  type ArtworkSource,
} from './library.ts'

interface ChoiceProps {
  chooseLabel: string
  view: ListView
  disabled: boolean
}

interface StockArtworkProps extends ChoiceProps {
  search: string
  onChoose: (artwork: StarterArtwork) => void
}

/** The pictures that are included with the app. */
export function StockArtworkList({
  search,
  chooseLabel,
  view,
  disabled,
  onChoose,
}: StockArtworkProps) {
  const visibleArtwork = useIncrementallyRenderedList(searchStarterArtwork(search), search, 24)
  if (visibleArtwork.items.length === 0)
    return (
      <EmptyState
        icon="image"
        title="No matching QV Stock artwork."
        text="Try an industry, holiday or season."
      />
    )
  return (
    <>
      <HintText>
        Included QV artwork for your designs. Choosing an image saves a copy to My Files.
      </HintText>
      <ArtworkEntries view={view}>
        {visibleArtwork.items.map((artwork) => (
          <ArtworkCard
            key={artwork.key}
            src={artwork.src}
            name={artwork.name}
            note="QV Stock · Included artwork"
            chooseLabel={chooseLabel}
            view={view}
            disabled={disabled}
            onChoose={() => onChoose(artwork)}
          />
        ))}
      </ArtworkEntries>
      <LoadMoreAtListEnd list={visibleArtwork} />
    </>
  )
}

interface StoredArtworkProps extends ChoiceProps {
  query: ArtworkQuery
  onChoose: (file: ArtworkFile) => void
}

const OWNER_HINTS: Partial<Record<ArtworkSource, string>> = {
  brand: 'Choose a Brand Kit above.',
  project: 'Choose a project above.',
}

const NO_CREATIVE_ARTWORK =
  'No matching Creative artwork yet. Upload a picture or switch to All My Files.'
const NO_ARTWORK =
  'No matching supported artwork. Only your owned PNG, JPEG, WebP and simplified SVG files up to 8 MB appear here.'

/** The user's own pictures, from their files, a project or a brand kit. */
export function StoredArtworkList({
  query,
  chooseLabel,
  view,
  disabled,
  onChoose,
}: StoredArtworkProps) {
  const { source, search, ownerId } = query
  const ownerHint = ownerId === null && OWNER_HINTS[source]
  const list = usePagedList(
    ['artwork library', source, search.trim(), ownerId],
    (page, signal) => loadArtworkPage({ source, search: search.trim(), ownerId }, page, signal),
    { enabled: !ownerHint, keepPreviousData: true, reloadOn: ['files'] },
  )
  if (ownerHint) return <HintText>{ownerHint}</HintText>
  return (
    <ListOrStatus
      loadState={list}
      count={list.items.length}
      shape="cards"
      empty={
        <EmptyState icon="image" title={source === 'creative' ? NO_CREATIVE_ARTWORK : NO_ARTWORK} />
      }
    >
      <ArtworkEntries view={view} busy={list.isPreviousData}>
        {list.items.map((file) => (
          <ArtworkCard
            key={file.id}
            src={path`/api/creatives/artwork/${file.id}/preview`}
            name={file.title || file.name}
            note={[file.title && file.title !== file.name && file.name, formatFileTypeAndSize(file)]
              .filter(Boolean)
              .join(' · ')}
            chooseLabel={chooseLabel}
            view={view}
            disabled={disabled}
            onChoose={() => onChoose(file)}
          />
        ))}
      </ArtworkEntries>
      <LoadMoreAtListEnd list={list} />
    </ListOrStatus>
  )
}

const formatFileTypeAndSize = ({ mime, size }: ArtworkFile): string => {
  const type = mime === 'image/svg+xml' ? 'SVG' : (mime.split('/')[1] ?? '').toUpperCase()
  return `${type} · ${formatCount(Math.ceil(size / 1024))} KB`
}

interface EntriesProps {
  view: ListView
  /** True while the results of the previous search are still displayed. */
  busy?: boolean
  children: ReactNode
}

const ArtworkEntries = ({ view, busy, children }: EntriesProps) =>
  view === 'grid' ? (
    <Cards size="small" aria-busy={busy}>
      {children}
    </Cards>
  ) : (
    <List aria-busy={busy}>{children}</List>
  )

interface ArtworkCardProps extends ChoiceProps {
  src: string
  name: string
  note: string
  onChoose: () => void
}

function ArtworkCard({ src, name, note, chooseLabel, view, disabled, onChoose }: ArtworkCardProps) {
  const picture = <ArtworkImage src={src} alt="" loading="lazy" />
  const sharedProps = { title: name, note }
  return view === 'grid' ? (
    <Card
      {...sharedProps}
      picture={picture}
      openLabel={`${chooseLabel}: ${name}`}
      {...(!disabled && { onOpen: onChoose })}
    />
  ) : (
    <Row
      {...sharedProps}
      startContent={<RowPicture>{picture}</RowPicture>}
      endContent={
        <Button size="small" disabled={disabled} onClick={onChoose}>
          {chooseLabel}
        </Button>
      }
    />
  )
}
