/*
 * Shows the saved versions of one 3D prototype as cards and, below them, the details of the
 * version that was opened. The cards come from a paged list. Opening a card only stores its
 * revision number; the full record is then loaded by that number and drawn with its fields,
 * picture, files and model preview. Restoring hands the revision and the loaded data to the parent
 * through `onRestore`; nothing is saved here. While the studio is busy, refreshing, opening and
 * restoring are disabled.
 */
import { useState } from 'react'
import { useLoad, usePagedList } from '../../../kit/data/index.ts'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import {
  ArtworkImage,
  Button,
  Card,
  Cards,
  DetailList,
  HintText,
  LoadMoreAtListEnd,
  ListOrStatus,
  Notice,
  RecordOrStatus,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { isConceptWithoutModel, getSourcePictureId, type Prototype } from '../prototype.ts'
import {
  loadPrototypeVersion,
  loadPrototypeVersions,
  type CadModelFile,
  type CadVersion,
} from '../requests.ts'
import { usePreviewMesh } from '../usePreviewMesh.ts'
import { StlModelViewer } from '../viewer/StlModelViewer.tsx'
import { ModelFileDownloads, getVersionModelFiles } from './ModelFileDownloads.tsx'

interface VersionsListProps {
  prototypeId: number
  /**
   * Receives the number of the restored revision along with its full data, so the parent doesn't
   * have to load that version again.
   */
  onRestore: (revision: number, data: Prototype) => void
}

/** Lists all saved versions of a 3D prototype, which can be viewed and restored. */
export function PrototypeVersionsList({ prototypeId, onRestore }: VersionsListProps) {
  const { busy } = useStudio()
  // Null until a card is opened. This holds only the number, not the version, so the opened
  // details don't depend on the list's items. It is also the `key` of the details, so choosing
  // another version mounts them anew instead of reusing the state of the previous one.
  const [selectedRevision, setSelectedRevision] = useState<number | null>(null)
  // The prototype's ID is part of the key, so that the lists of two prototypes are kept apart.
  const versions = usePagedList(['print versions', prototypeId], (page, signal) =>
    loadPrototypeVersions(prototypeId, page, signal),
  )
  return (
    <section className="qv-print-stage">
      <h3>Files &amp; saved versions</h3>
      <HintText>
        Each saved version includes its STL and editable source. To go back to an earlier brief and
        model, save it as a draft. That creates a new version and keeps the history.
      </HintText>
      <Toolbar>
        <Button
          size="small"
          icon="refresh"
          busy={versions.refreshing}
          disabled={busy}
          onClick={() => void versions.reload()}
        >
          Refresh versions
        </Button>
      </Toolbar>
      <ListOrStatus
        loadState={versions}
        count={versions.items.length}
        empty={{ title: 'No saved versions yet.' }}
      >
        <Cards size="wide" aria-label="Saved versions">
          {versions.items.map((version) => (
            <PrototypeVersionCard
              key={version.id}
              version={version}
              isSelected={selectedRevision === version.revision}
              onSelect={busy ? undefined : () => setSelectedRevision(version.revision)}
            />
          ))}
        </Cards>
        <LoadMoreAtListEnd list={versions} />
      </ListOrStatus>
      <HintText>
        These are the verified saves retained by Quorvin. An older version may be unavailable if its
        saved record or files were removed.
      </HintText>
      {selectedRevision !== null && (
        <SelectedPrototypeVersion
          key={selectedRevision}
          prototypeId={prototypeId}
          revision={selectedRevision}
          onRestore={onRestore}
        />
      )}
    </section>
  )
}

interface VersionCardProps {
  version: CadVersion
  isSelected: boolean
  /**
   * Undefined while the studio is busy, so that there is nothing to call when the card is clicked.
   */
  onSelect: (() => void) | undefined
}

function PrototypeVersionCard({ version, isSelected, onSelect }: VersionCardProps) {
  const { revision, current, title, mesh_file_id, created_at, files } = version
  // The wording depends on the mesh file's ID alone, not on `files`: a version keeps the label
  // "STL attached" even if its files were removed. In that case `files` is an empty list and the
  // card adds a hint. If `files` is null, the service sent no list, and the card offers the STL by
  // its ID without a hint.
  const state = mesh_file_id ? 'STL attached' : 'Design brief'
  return (
    <Card
      title={`Version ${revision}${current ? ' · Current' : ''}`}
      note={[title, created_at ? `${state} · ${formatDateTime(created_at)}` : state].join(' · ')}
      selected={isSelected}
      onOpen={onSelect}
      actions={<ModelFileDownloads files={getVersionModelFiles(files, mesh_file_id)} />}
    >
      {mesh_file_id !== null && files?.length === 0 && (
        <HintText>Files no longer available</HintText>
      )}
    </Card>
  )
}

interface VersionProps extends VersionsListProps {
  revision: number
}

/**
 * Loads the full record, because the card's entry in the list lacks the brief, the notes and the
 * picture that the details need.
 */
function SelectedPrototypeVersion({ prototypeId, revision, onRestore }: VersionProps) {
  const version = useLoad(['print version', prototypeId, revision], (signal) =>
    loadPrototypeVersion(prototypeId, revision, signal),
  )
  return (
    <RecordOrStatus loadState={version}>
      {({ data, files }) => (
        <PrototypeVersionDetails
          revision={revision}
          data={data}
          files={files}
          onRestore={onRestore}
        />
      )}
    </RecordOrStatus>
  )
}

interface VersionDetailsProps {
  revision: number
  data: Prototype
  /**
   * Null and empty differ: null falls back to the STL file of `data`, while an empty list shows no
   * download buttons.
   */
  files: readonly CadModelFile[] | null
  onRestore: VersionsListProps['onRestore']
}

/**
 * Scrolls to the version that was opened, because it is displayed below the whole list of versions.
 */
const scrollToVersion = (version: HTMLElement | null) => {
  // React calls this ref with the element on mounting and with null on unmounting. Because the
  // function is defined outside the component, it stays the same between renders; an inline
  // function would be called again on each render and would pull the page back to this version.
  version?.scrollIntoView({ behavior: getScrollBehavior() })
}

/**
 * Fields of the brief that are left out of the list of facts. The description has its own
 * paragraph above that list.
 */
const HIDDEN_FIELDS = ['description', 'model_mode', 'reference_file_id']

function PrototypeVersionDetails({ revision, data, files, onRestore }: VersionDetailsProps) {
  const { busy } = useStudio()
  const { title, design_brief, notes, mesh_file_id } = data
  // A preview is possible if a mesh was saved, or if the brief is in "simple" mode, which counts
  // as having geometry even without a mesh file.
  const hasGeometry = Boolean(mesh_file_id) || design_brief.model_mode === 'simple'
  const { mesh, message, loading } = usePreviewMesh(data, hasGeometry)
  // `message` has two uses: it is the progress text during loading and the reason for a failure
  // afterwards. Splitting it here keeps progress from being displayed as an error.
  const error = loading ? '' : message
  const sourcePictureId = getSourcePictureId(data)
  // Only null and empty text are dropped, so 0 and false still appear. For example, a field
  // `hole_count` with the value 0 becomes the pair "hole count" and "0".
  const facts = Object.entries(design_brief)
    .filter(([name, value]) => !HIDDEN_FIELDS.includes(name) && value !== null && value !== '')
    .map(([name, value]) => [name.replaceAll('_', ' '), String(value)] as const)
  return (
    <article ref={scrollToVersion} className="qv-print-stage">
      <h4>
        Previewing version {revision} · {title}
      </h4>
      <p>{design_brief.description || 'No description was saved.'}</p>
      <DetailList details={facts} />
      {notes && <p className="qv-print-notes">{notes}</p>}
      {sourcePictureId !== null && (
        <ArtworkImage
          className="qv-print-picture"
          src={path`/api/creatives/artwork/${sourcePictureId}/preview`}
          alt="Reference saved with this version"
        />
      )}
      <ModelFileDownloads files={getVersionModelFiles(files, mesh_file_id)} />
      {mesh && <StlModelViewer mesh={mesh} />}
      {loading && <p role="status">{message}</p>}
      {error && <Notice tone="error">This version’s model preview is unavailable. {error}</Notice>}
      {isConceptWithoutModel(data) && (
        <HintText>This version contains a design brief; no model had been attached yet.</HintText>
      )}
      <div>
        <Button tone="primary" disabled={busy} onClick={() => onRestore(revision, data)}>
          Use version {revision} as a draft
        </Button>
      </div>
    </article>
  )
}
