/*
 * Lists the saved versions of the open design as cards, each with its artwork, and lets the user
 * open one for viewing. A design that was never saved gets a prompt to save it first instead of
 * the list. Opening and refreshing go through the session functions, which receive the studio
 * core; the cards then follow the session's state, including which version is marked as selected.
 * Both actions are blocked while the studio is busy or the design has unsaved changes.
 */
import { ArtworkImage, Button, Card, Cards, Toolbar } from '../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { openSavedVersion, reloadVersionList } from '../session/versions.ts'
import { getRevisionArtworkUrl } from './artwork.ts'
import { formatVersionDate, versionListEntries } from './entries.ts'
import '../../render/design-cards.css'
import './versions.css'

/** The saved versions of the open design. */
export default function Versions() {
  const isSaved = useOpenDesignState(({ saved }) => saved !== null)
  return (
    <>
      <CreativeTaskHeader section="Versions" />
      {isSaved ? <SavedVersionsList /> : <SaveFirstVersion section="Versions" />}
    </>
  )
}

/**
 * Rendered only while `saved` is set, so the zero fallbacks for `id` and `current` don't stand for
 * a real design here.
 */
function SavedVersionsList() {
  const { busy, core } = useStudio()
  // When no earlier version is being viewed, `viewed` falls back to the current revision. With
  // revision 5 current, card 5 is selected; after opening version 3, card 3 is selected while card
  // 5 keeps its "Current" label.
  const { id, current, viewed, versions, dirty } = useOpenDesignState((state) => ({
    id: state.saved?.id ?? 0,
    current: state.saved?.revision ?? 0,
    viewed: state.viewedVersion?.revision ?? state.saved?.revision,
    versions: state.saved?.revisions,
    dirty: state.dirty,
  }))
  const disabled = busy || dirty
  return (
    <section className="qv-versions" aria-label="Saved design versions">
      <Toolbar>
        <div>
          <h4>Saved versions</h4>
          <p>
            {dirty
              ? 'Save or discard your changes before opening another version.'
              : 'Open any version to see its artwork. Browsing does not change your design.'}
          </p>
        </div>
        <Button
          size="small"
          icon="refresh"
          disabled={disabled}
          onClick={() => void reloadVersionList(core)}
        >
          Refresh versions
        </Button>
      </Toolbar>
      <Cards size="small" className="qv-design-cards" aria-label="Saved versions">
        {versionListEntries(current, versions).map(({ revision, created_at }) => {
          const isCurrent = revision === current
          // The current version is opened by passing null, the same call that leads back from the
          // preview of an earlier version. While `disabled` is set, the card gets no `onOpen`
          // handler at all.
          return (
            <Card
              key={revision}
              picture={
                <ArtworkImage
                  src={getRevisionArtworkUrl(id, revision)}
                  alt=""
                  loading="lazy"
                  className="qv-creative-art"
                />
              }
              title={`Version ${revision}${isCurrent ? ' · Current' : ''}`}
              note={formatVersionDate(created_at)}
              selected={revision === viewed}
              onOpen={
                disabled
                  ? undefined
                  : () => void openSavedVersion(core, isCurrent ? null : revision)
              }
            />
          )
        })}
      </Cards>
    </section>
  )
}
