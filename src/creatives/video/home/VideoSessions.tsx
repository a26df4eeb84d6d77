import { useState } from 'react'
import { usePagedList } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  HintText,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Row,
  SearchField,
  Section,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { openOrResumeVideo } from '../studio/openVideo.ts'
import { removeVideoSession } from '../studio/removeVideoSession.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { loadVideoSessions, type VideoSession } from './sessions.ts'

/** The list of all video sessions. A session is a saved brief with its generated videos. */
export function VideoSessions() {
  const studio = useVideoStudio()
  const { busy, openingVideoId } = useVideo((state) => ({
    busy: state.busy,
    openingVideoId: state.openingVideoId,
  }))
  const [search, setSearch] = useState('')
  const [view, setView] = useState<ListView>('list')
  const list = usePagedList(
    ['video sessions', search],
    (page, signal) => loadVideoSessions(page, search, signal),
    { reloadOn: ['creatives'] },
  )
  const [removingId, setRemovingId] = useState<number | null>(null)
  const removeVideo = async (session: VideoSession) => {
    const isRemoved = await removeVideoSession(studio, session, {
      onConfirmed: () => setRemovingId(session.id),
    })
    if (isRemoved) await list.reload()
    setRemovingId(null)
  }
  const getSessionEntryProps = (session: VideoSession) => ({
    title: session.name,
    note: openingVideoId === session.id ? 'Opening…' : formatLastEditOrRevision(session),
    startContent: 'play' as const,
    onOpen: busy ? undefined : () => openOrResumeVideo(studio, session.id),
    actions: (
      <Button
        size="small"
        tone="quiet"
        title="Remove work session; keep media in Files"
        hidesRow
        busy={removingId === session.id}
        disabled={busy}
        onClick={() => void removeVideo(session)}
      >
        Remove session
      </Button>
    ),
  })
  return (
    <Section title="Video sessions" collapsible="never">
      <HintText>
        All video sessions. Work sessions organize the brief and renders. Their files remain in
        Assets.
      </HintText>
      <Toolbar>
        <SearchField
          label="Search video sessions"
          placeholder="Search video titles"
          value={search}
          onChange={setSearch}
          debounceMs={250}
        />
        <ViewSwitch label="Session view" view={view} onChange={setView} />
        <Button
          tone="quiet"
          size="small"
          data-qv-way-back=""
          onClick={() => studio.setState({ view: 'home' })}
        >
          Back to Video home
        </Button>
      </Toolbar>
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        onClear={search.trim() !== '' && (() => setSearch(''))}
        empty={{
          icon: 'play',
          title: 'No matching video sessions',
          text: 'Start with a video idea.',
        }}
      >
        {view === 'list' ? (
          <List aria-label="Video sessions">
            {list.items.map((session) => (
              <Row key={session.id} {...getSessionEntryProps(session)} />
            ))}
          </List>
        ) : (
          <Cards aria-label="Video sessions">
            {list.items.map((session) => (
              <Card key={session.id} {...getSessionEntryProps(session)} />
            ))}
          </Cards>
        )}
        <LoadMoreAtListEnd list={list} />
      </ListOrStatus>
    </Section>
  )
}

const formatLastEditOrRevision = ({ updated_at, revision }: VideoSession) =>
  updated_at ? `Edited ${formatDate(updated_at)}` : `revision ${revision}`
