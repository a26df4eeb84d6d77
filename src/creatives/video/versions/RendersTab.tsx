/*
 * Lays out the selected version beside the list of all versions, with the controls for refreshing,
 * switching the layout and starting a new one. The selection, the loading state and the enlarged
 * video live in the shared studio state, so RenderList, RenderCard and the dialog work together
 * without passing callbacks through this component. Only the choice between list and grid is kept
 * locally.
 */
import { useState, type CSSProperties } from 'react'
import {
  EmptyState,
  HintText,
  IconButton,
  ModalDialog,
  Section,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getSelectedOrFirstRender } from '../renders.ts'
import { reloadRendersOrShowError } from '../studio/loadRendersIntoStudio.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { RenderCard } from './RenderCard.tsx'
import { VideoRendersLoadingState, useHaveRendersLoaded } from './VideoRendersLoadingState.tsx'
import { NewRenderActions } from './NewRenderActions.tsx'
import { RenderList } from './RenderList.tsx'
import './versions.css'

/** The tab with the generated versions of the open video. The selected one is shown in detail. */
export function RendersTab() {
  const studio = useVideoStudio()
  const [view, setView] = useState<ListView>('list')
  // Refresh is disabled until the brief has been saved.
  const isSaved = useBriefState(({ saved }) => saved !== null)
  // The empty state waits for this, so "No video yet" isn't shown while the answer is still
  // unknown.
  const hasLoaded = useHaveRendersLoaded()
  // hasFailed lets the content below the list appear after a loading error too; otherwise it would
  // wait for a load that didn't succeed.
  const { selectedRender, busy, hasFailed } = useVideo((state) => ({
    selectedRender: getSelectedOrFirstRender(state),
    busy: state.busy,
    hasFailed: state.rendersError !== null,
  }))
  // The aspect ratio is rewritten for CSS, for example '16:9' to '16 / 9', and the property stays
  // unset when there is no version. RenderCard is keyed by the version's id, so choosing another
  // version mounts a new card and local state such as a chosen option doesn't carry over.
  return (
    <section
      className="qv-renders"
      aria-label="Generated videos"
      data-panel-section="Video renders"
      data-view={view}
      style={
        {
          '--qv-film-shape': selectedRender?.preview.aspect_ratio.replace(':', ' / '),
        } as CSSProperties
      }
    >
      <div className="qv-renders-both">
        <div>
          <VideoRendersLoadingState />
          {selectedRender ? (
            <RenderCard key={selectedRender.id} render={selectedRender} />
          ) : (
            hasLoaded && (
              <EmptyState
                icon="play"
                title="No video yet"
                text="Save your idea, then choose Generate video. This view will show the finished movie first."
              />
            )
          )}
        </div>
        <aside aria-label="Versions">
          <Toolbar>
            <h3>Versions</h3>
            <ViewSwitch label="Versions layout" view={view} onChange={setView} />
            <IconButton
              icon="refresh"
              label="Refresh"
              disabled={busy || !isSaved}
              onClick={() => reloadRendersOrShowError(studio)}
            />
          </Toolbar>
          <RenderList view={view} />
          {/* Wait until the versions have loaded, because the list would push this content down. */}
          {(hasLoaded || hasFailed) && (
            <>
              <HintText>
                Choose a version. Your saved source shots and uploads remain in Assets.
              </HintText>
              <NewRenderActions />
              <Section title="Where your video is saved">
                <p>
                  Quorvin saves the MP4 and source clips in Files and posts completion in the render
                  conversation.
                </p>
                <p>Enabled notifications report completion or stoppage.</p>
              </Section>
            </>
          )}
        </aside>
      </div>
      <ExpandedVideoDialog />
    </section>
  )
}

/**
 * Open exactly while expandedFileId holds a file ID. Closing writes null back to the studio, so
 * the opener needs no reference to this dialog.
 */
function ExpandedVideoDialog() {
  const studio = useVideoStudio()
  const expanded = useVideo((state) => state.expandedFileId)
  // Compares with null rather than testing for truthiness, so the only value that closes the
  // dialog is null.
  if (expanded === null) return null
  return (
    <ModalDialog
      title="Video preview"
      aria-label="Expanded video"
      size="large"
      onClose={() => studio.setState({ expandedFileId: null })}
    >
      <StudioMediaPlayer fileId={expanded} kind="video" label="Expanded video" />
    </ModalDialog>
  )
}
