/*
 * Lists the tutorials by category, narrows them by search text and category, and plays the chosen
 * one in a dialog. The state lives in the panel component: each render computes the matching
 * groups from `category` and `search`, and a card's click stores its tutorial in `playingVideo`,
 * which mounts the player. A link to a tutorial arrives as `focusRequest` and changes that same
 * state during rendering.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Card,
  Cards,
  EmptyState,
  PanelFrame,
  SearchField,
  Select,
  Toolbar,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { getTutorialThumbnailUrl } from './player.ts'
import { TutorialPlayer } from './TutorialPlayer.tsx'
import {
  groupMatchingTutorialsByCategory,
  TUTORIAL_CATEGORIES,
  VIDEO_TUTORIALS,
  type TutorialCategory,
  type VideoTutorial,
} from './tutorials.ts'
import './tutorials.css'

interface VideoTutorialsPanelProps extends PanelProps {
  /**
   * The tutorial to show, if the panel was opened through a link to it. The panel then searches for
   * the title of this tutorial.
   */
  focusRequest: { id: string } | null
  /**
   * Called from an effect once the open panel has rendered with the request, even if no tutorial
   * has the requested ID.
   */
  onFocusRequestHandled: () => void
}

const CATEGORY_OPTIONS = [
  { value: 'all' as const, label: 'All videos' },
  ...Object.entries(TUTORIAL_CATEGORIES).map(([value, label]) => ({
    value: value as TutorialCategory,
    label,
  })),
]

export default function VideoTutorialsPanel(props: VideoTutorialsPanelProps) {
  const { isOpen } = props
  const [playingVideo, setPlayingVideo] = useState<VideoTutorial | null>(null)
  const [category, setCategory] = useState<TutorialCategory | 'all'>('all')
  const [search, setSearch] = useState('')

  // Closing the panel also ends the video, so it doesn't play again on reopening. The check for
  // `playingVideo` stops the render from repeating forever. Search and category are kept.
  if (!isOpen && playingVideo) setPlayingVideo(null)
  useFocusRequest(props, (requestedTutorial) => {
    setPlayingVideo(null)
    // A category left over from earlier could hide the requested tutorial, so the filter is reset
    // before its title becomes the search.
    setCategory('all')
    setSearch(requestedTutorial.title)
  })

  usePanelAdapter({
    view: playingVideo ? 'video' : 'list',
    filters: { search, category },
    selected: { tutorial: playingVideo?.title },
  })

  const matchingGroups = groupMatchingTutorialsByCategory(category, search)
  useAnnounceResultCount(matchingGroups.flatMap(({ tutorials }) => tutorials).length, search)
  return (
    <PanelFrame
      {...props}
      toolGroup="help"
      icon="play"
      title="Video Tutorials"
      note={`(${VIDEO_TUTORIALS.length})`}
      noteLabel="Panel details"
      scrollKey={category}
      subheader={
        <Toolbar>
          <SearchField
            label="Search tutorials"
            assistantFieldName="searchQuery"
            debounceMs={0}
            value={search}
            onChange={setSearch}
          />
          <Select
            aria-label="Video category"
            className="qv-help-category qv-tutorials-category"
            value={category}
            options={CATEGORY_OPTIONS}
            onChange={setCategory}
          />
        </Toolbar>
      }
    >
      {matchingGroups.length === 0 && (
        <EmptyState icon="search" title="No tutorials match your search." />
      )}
      {matchingGroups.map((group) => (
        <section key={group.category} className="qv-tutorials">
          <h3>{TUTORIAL_CATEGORIES[group.category]}</h3>
          <Cards>
            {group.tutorials.map((tutorial) => (
              <TutorialCard key={tutorial.id} tutorial={tutorial} onPlay={setPlayingVideo} />
            ))}
          </Cards>
        </section>
      ))}
      {playingVideo && (
        <TutorialPlayer video={playingVideo} onClose={() => setPlayingVideo(null)} />
      )}
    </PanelFrame>
  )
}

/** Calls `onRequest` during rendering, once for each link to a tutorial that the user has opened. */
function useFocusRequest(
  { isOpen, focusRequest, onFocusRequestHandled }: VideoTutorialsPanelProps,
  onRequest: (tutorial: VideoTutorial) => void,
) {
  // The app only removes the request after the effect below, so this remembers it until then.
  const [handledRequest, setHandledRequest] = useState<typeof focusRequest>(null)
  // Requests are compared as objects, so a second link to the same tutorial counts as new if it
  // comes in a new object. While the panel is closed, the request waits.
  if (isOpen && focusRequest && focusRequest !== handledRequest) {
    // Must be set even for an unknown ID: it makes the condition above false when React renders
    // again, which prevents an endless loop.
    setHandledRequest(focusRequest)
    const requestedTutorial = VIDEO_TUTORIALS.find(({ id }) => id === focusRequest.id)
    if (requestedTutorial) onRequest(requestedTutorial)
  }
  // Keeps the callback out of the effect's dependencies, so a parent that passes a new function on
  // each render doesn't trigger the effect again.
  const notifyRequestHandled = useEffectEvent(onFocusRequestHandled)
  useEffect(() => {
    if (isOpen && focusRequest) notifyRequestHandled()
  }, [isOpen, focusRequest])
}

interface TutorialCardProps {
  tutorial: VideoTutorial
  onPlay: (tutorial: VideoTutorial) => void
}

function TutorialCard({ tutorial, onPlay }: TutorialCardProps) {
  // `duration` is optional. With it, the label reads "Watch Tour the main screen, 4:20"; without
  // it, the comma and the badge are left out.
  const { youtubeId, title, description, duration } = tutorial
  return (
    <Card
      data-qv-tutorial-card=""
      picture={
        <>
          <img src={getTutorialThumbnailUrl(youtubeId)} alt="" loading="lazy" />
          <UiIcon name="play" />
        </>
      }
      title={title}
      openLabel={`Watch ${title}${duration ? `, ${duration}` : ''}`}
      endContent={duration && <Badge>{duration}</Badge>}
      note={description}
      onOpen={() => onPlay(tutorial)}
    />
  )
}
