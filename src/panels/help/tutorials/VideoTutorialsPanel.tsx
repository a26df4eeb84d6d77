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
  useTellFound,
} from '../../../kit/ui/index.ts'
import { thumbnailAddress } from './player.ts'
import { TutorialPlayer } from './TutorialPlayer.tsx'
import {
  findTutorials,
  TUTORIAL_CATEGORIES,
  VIDEO_TUTORIALS,
  type TutorialCategory,
  type VideoTutorial,
} from './tutorials.ts'
import './tutorials.css'

interface VideoTutorialsPanelProps extends PanelProps {
  /** A tutorial that another part of the app refers to. The list only shows this one. */
  focusRequest: { id: string } | null
  onFocusRequestHandled: () => void
}

const CHOICES = [
  { value: 'all' as const, label: 'All videos' },
  ...Object.entries(TUTORIAL_CATEGORIES).map(([value, label]) => ({
    value: value as TutorialCategory,
    label,
  })),
]

export default function VideoTutorialsPanel(props: VideoTutorialsPanelProps) {
  const { isOpen, focusRequest, onFocusRequestHandled } = props
  const [playing, setPlaying] = useState<VideoTutorial | null>(null)
  const [category, setCategory] = useState<TutorialCategory | 'all'>('all')
  const [search, setSearch] = useState('')

  const [seen, setSeen] = useState<typeof focusRequest>(null)
  if (!isOpen && playing) setPlaying(null)
  if (isOpen && focusRequest && focusRequest !== seen) {
    setSeen(focusRequest)
    const wanted = VIDEO_TUTORIALS.find(({ id }) => id === focusRequest.id)
    if (wanted) {
      setPlaying(null)
      setCategory('all')
      setSearch(wanted.title)
    }
  }
  const handled = useEffectEvent(onFocusRequestHandled)
  useEffect(() => {
    if (isOpen && focusRequest) handled()
  }, [isOpen, focusRequest])

  usePanelAdapter({
    view: playing ? 'video' : 'list',
    filters: { search, category },
    selected: { tutorial: playing?.title },
  })

  const found = findTutorials(category, search)
  useTellFound(found.flatMap(({ tutorials }) => tutorials).length, search)
  return (
    <PanelFrame
      {...props}
      family="help"
      icon="play"
      title="Video Tutorials"
      note={`(${VIDEO_TUTORIALS.length})`}
      noteLabel="Panel details"
      subject={category}
      top={
        <Toolbar>
          <SearchField
            label="Search tutorials"
            field="searchQuery"
            restMs={0}
            value={search}
            onChange={setSearch}
          />
          <Select
            aria-label="Video category"
            className="qv-help-category qv-tutorials-category"
            value={category}
            options={CHOICES}
            onChange={setCategory}
          />
        </Toolbar>
      }
    >
      {found.length === 0 && <EmptyState icon="search" title="No tutorials match your search." />}
      {found.map((group) => (
        <section key={group.category} className="qv-tutorials">
          <h3>{TUTORIAL_CATEGORIES[group.category]}</h3>
          <Cards>
            {group.tutorials.map((tutorial) => (
              <TutorialCard key={tutorial.id} tutorial={tutorial} onPlay={setPlaying} />
            ))}
          </Cards>
        </section>
      ))}
      {playing && <TutorialPlayer video={playing} onClose={() => setPlaying(null)} />}
    </PanelFrame>
  )
}

interface TutorialCardProps {
  tutorial: VideoTutorial
  onPlay: (tutorial: VideoTutorial) => void
}

function TutorialCard({ tutorial, onPlay }: TutorialCardProps) {
  const { youtubeId, title, description, duration } = tutorial
  return (
    <Card
      data-qv-tutorial-card=""
      picture={
        <>
          <img src={thumbnailAddress(youtubeId)} alt="" loading="lazy" />
          <UiIcon name="play" />
        </>
      }
      title={title}
      openLabel={`Watch ${title}${duration ? `, ${duration}` : ''}`}
      end={duration && <Badge>{duration}</Badge>}
      note={description}
      onOpen={() => onPlay(tutorial)}
    />
  )
}
