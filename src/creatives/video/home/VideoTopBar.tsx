import { useEffect, useRef } from 'react'
import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { openVideo, startNewVideoBrief } from '../studio/openVideo.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { useSavedVideos } from './useSavedVideos.ts'

/**
 * The bar at the top of the Video tab, with the title of the open brief and buttons for the other
 * views.
 */
export function VideoTopBar() {
  const studio = useVideoStudio()
  const { view, busy, openingVideoId } = useVideo((state) => ({
    view: state.view,
    busy: state.busy,
    openingVideoId: state.openingVideoId,
  }))
  const { title, openId } = useBriefState((state) => ({
    title: state.draft?.title,
    openId: state.saved?.id,
  }))
  const [recent] = useSavedVideos()
  // On the start page and in the editor, another button is the main one.
  const isNewVideoMainButton = view !== 'home' && view !== 'editor'
  const bar = useRef<HTMLDivElement>(null)
  const isPreparing = useVideo((state) => state.preparingSince !== null)
  const wasPreparing = useRef(false)
  useEffect(() => {
    // Scroll to the bar when the preparation of a plan starts or ends, because its progress and its
    // result are shown below the bar.
    if (isPreparing !== wasPreparing.current) bar.current?.scrollIntoView({ block: 'start' })
    wasPreparing.current = isPreparing
  }, [isPreparing])
  return (
    <Toolbar ref={bar} className="qv-video-bar">
      <h3 title={view === 'editor' ? title : undefined}>
        Video studio{view === 'editor' && title !== undefined && <span>: {title}</span>}
      </h3>
      <Button
        size="small"
        icon="add"
        tone={isNewVideoMainButton ? 'primary' : 'secondary'}
        disabled={busy}
        onClick={() => startNewVideoBrief(studio)}
      >
        New video
      </Button>
      <Button
        size="small"
        tone="quiet"
        aria-pressed={view === 'assets'}
        onClick={() => studio.setState({ view: 'assets' })}
      >
        Assets
      </Button>
      <Button
        size="small"
        tone="quiet"
        aria-pressed={view === 'sessions'}
        data-qv-way-back={view === 'editor' ? '' : undefined}
        onClick={() => studio.setState({ view: 'sessions' })}
      >
        All sessions
      </Button>
      {recent && recent.id !== openId && (
        <Button
          size="small"
          tone="quiet"
          className="qv-video-name"
          busy={openingVideoId === recent.id}
          disabled={busy}
          onClick={() => void openVideo(studio, recent.id)}
        >
          <span>Recent: {recent.name}</span>
        </Button>
      )}
    </Toolbar>
  )
}
