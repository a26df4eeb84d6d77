import { useEffect, useState, type ReactNode } from 'react'
import { useActionRunner, useProjects } from '../../kit/data/index.ts'
import {
  Button,
  SelectFilesButton,
  IconButton,
  ModalDialog,
  ActionError,
  SearchField,
  Select,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../kit/ui/index.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { useWorkspaceItems } from '../items/useCreativeWorkspace.ts'
import { StockArtworkList, StoredArtworkList } from './ArtworkLists.tsx'
import {
  loadStockArtwork,
  addToArtworkLibrary,
  uploadArtworkToFiles,
  type ArtworkFile,
  type ArtworkQuery,
  type ArtworkSource,
} from './library.ts'
import { MAX_ARTWORK_BYTES } from './materializeSampleArtwork.ts'
import './assets.css'

export interface AssetLibraryProps {
  /**
   * Called with the chosen picture, after it was registered for use in designs. Errors that it
   * throws are displayed in the library.
   */
  onChoose: (file: ArtworkFile) => void
  disabled?: boolean
  /** Label of the button on each picture, such as "Add to page". */
  chooseLabel?: string
  /** The pictures on the current page of the design, with their actions. */
  pageArtwork?: ReactNode
  /**
   * Called when the user clicks the button for creating a new picture. If omitted, the button is
   * hidden.
   */
  onCreateImage?: () => void
}

const SOURCES: readonly { value: ArtworkSource; label: string }[] = [
  { value: 'creative', label: 'Creative artwork' },
  { value: 'stock', label: 'QV Stock' },
  { value: 'files', label: 'All My Files' },
  { value: 'project', label: 'Project artwork' },
  { value: 'brand', label: 'Brand Kit artwork' },
]
const ON_PAGE = { value: 'page', label: 'Artwork on this page' } as const

const TYPES = 'image/png,image/jpeg,image/webp,image/svg+xml'

interface ArtworkChoice {
  /** Uploads or copies the picture to My Files if it isn't there yet. */
  getFileId: () => Promise<number>
  /** Added to the error if the picture is in My Files, but can't be registered. */
  errorSuffix?: string
  onRegistered?: () => void
}

/**
 * Lets the user choose a picture from their own files, from brand kits and projects, or from the
 * included stock.
 */
export function AssetLibrary(props: AssetLibraryProps) {
  const {
    onChoose,
    disabled = false,
    chooseLabel = 'Add to page',
    pageArtwork,
    onCreateImage,
  } = props
  const [query, setQuery] = useState<ArtworkQuery>({
    source: 'creative',
    search: '',
    ownerId: null,
  })
  const { source, search, ownerId } = query
  const action = useActionRunner()
  const [view, setView] = useState<ListView>('grid')
  /** Incremented to reload the list. */
  const [reloadCount, setReloadCount] = useState(0)
  const [latestChoice] = useState(createLatestRequestTracker)
  // Ignore a choice that is still being saved when the library closes. Otherwise, it could be added
  // to another design that the user has opened.
  useEffect(() => () => latestChoice.invalidate(), [latestChoice])
  const registerAndChooseArtwork = ({ getFileId, errorSuffix = '', onRegistered }: ArtworkChoice) =>
    void action.run('choose', async () => {
      const isLibraryStillOpen = latestChoice.start()
      const fileId = await getFileId()
      try {
        const file = await addToArtworkLibrary(fileId)
        onRegistered?.()
        if (isLibraryStillOpen()) onChoose(file)
      } catch (failure) {
        throw new Error(`${getErrorMessage(failure)}${errorSuffix}`, { cause: failure })
      }
    })
  const uploadAndChooseArtwork = (picture: File) =>
    registerAndChooseArtwork({
      async getFileId() {
        if (picture.size > MAX_ARTWORK_BYTES) throw new Error('Choose an image up to 8 MB.')
        return uploadArtworkToFiles(picture)
      },
      errorSuffix: ' Any completed upload remains in My Files.',
      // An upload appears in the library only after it was registered, so reload the list now.
      onRegistered() {
        setQuery({ source: 'creative', search: '', ownerId: null })
        setReloadCount((count) => count + 1)
      },
    })
  const isDisabled = disabled || action.busy
  const cards = { chooseLabel, view, disabled: isDisabled }
  return (
    <div className="qv-asset-library">
      <Toolbar>
        <Select
          aria-label="Artwork source"
          options={pageArtwork ? [...SOURCES, ON_PAGE] : SOURCES}
          value={source}
          disabled={action.busy}
          onChange={(next) => setQuery({ ...query, source: next, ownerId: null })}
        />
        {source === 'project' && (
          <ArtworkProjectSelect
            value={ownerId}
            onChange={(id) => setQuery({ ...query, ownerId: id })}
          />
        )}
        {source === 'brand' && (
          <ArtworkBrandKitSelect
            value={ownerId}
            onChange={(id) => setQuery({ ...query, ownerId: id })}
          />
        )}
        {source !== 'page' && (
          <SearchField
            label="Search artwork"
            placeholder={
              source === 'stock' ? 'Search industries, holidays or seasons' : 'Search filenames'
            }
            value={search}
            onChange={(text) => setQuery({ ...query, search: text })}
          />
        )}
        {source !== 'page' && <ViewSwitch label="Artwork view" view={view} onChange={setView} />}
        {source !== 'page' && source !== 'stock' && (
          <IconButton
            icon="refresh"
            label="Refresh"
            disabled={action.busy}
            onClick={() => setReloadCount((count) => count + 1)}
          />
        )}
        <SelectFilesButton
          accept={TYPES}
          disabled={isDisabled}
          onFiles={([file]) => file && uploadAndChooseArtwork(file)}
        >
          {action.busy ? 'Working…' : 'Upload from computer'}
        </SelectFilesButton>
        {onCreateImage && (
          <Button
            icon="sparkles"
            disabled={isDisabled}
            title="Describe a new image in chat, then choose it from All My Files"
            onClick={onCreateImage}
          >
            Create an image
          </Button>
        )}
      </Toolbar>
      <ActionError>{action.error}</ActionError>
      {source === 'page' ? (
        pageArtwork
      ) : source === 'stock' ? (
        <StockArtworkList
          {...cards}
          search={search}
          onChoose={(artwork) =>
            registerAndChooseArtwork({
              getFileId: () => loadStockArtwork(artwork),
              errorSuffix: ' The copied artwork remains in My Files.',
            })
          }
        />
      ) : (
        <StoredArtworkList
          {...cards}
          key={`${source} ${reloadCount}`}
          query={query}
          onChoose={(file) =>
            registerAndChooseArtwork({ getFileId: () => Promise.resolve(file.id) })
          }
        />
      )}
    </div>
  )
}

interface OwnerSelectProps {
  value: number | null
  onChange: (id: number | null) => void
}

function ArtworkProjectSelect({ value, onChange }: OwnerSelectProps) {
  const { data = [] } = useProjects()
  return (
    <Select<number | null>
      aria-label="Artwork project"
      options={[
        { value: null, label: 'Choose a project' },
        ...data.map(({ id, project_name: label }) => ({ value: id, label })),
      ]}
      value={value}
      onChange={onChange}
    />
  )
}

function ArtworkBrandKitSelect({ value, onChange }: OwnerSelectProps) {
  const { data = [] } = useWorkspaceItems()
  return (
    <Select<number | null>
      aria-label="Artwork Brand Kit"
      options={[
        { value: null, label: 'Choose a kit' },
        ...data
          .filter(({ kind }) => kind === 'brand')
          .map(({ id, name }) => ({ value: id, label: name })),
      ]}
      value={value}
      onChange={onChange}
    />
  )
}

interface AssetLibraryDialogProps extends AssetLibraryProps {
  title?: string
  note?: string
  onClose: () => void
}

/** The asset library in a dialog, for choosing a single picture. */
export const AssetLibraryDialog = ({
  title = 'Asset library',
  note = 'Your reusable artwork, with names and previews.',
  onClose,
  ...libraryProps
}: AssetLibraryDialogProps) => (
  <ModalDialog
    size="large"
    title={title}
    note={<p>{note}</p>}
    data-qv-searched=""
    onClose={onClose}
  >
    <AssetLibrary {...libraryProps} />
  </ModalDialog>
)
