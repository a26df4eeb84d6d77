import type { Loaded, useIncrementallyRenderedList } from '../../kit/data/index.ts'
import {
  Badge,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Row,
  SearchField,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useIsPhone,
} from '../../kit/ui/index.ts'
import { HINT, WELCOME } from './intro.ts'
import {
  formatMeetingDetails,
  getMeetingStatusBadge,
  type Meeting,
  type MeetingId,
} from './meetings.ts'

interface MeetingListProps {
  list: Loaded<Meeting[]>
  /** The part of the list that is rendered so far. It grows as the user scrolls. */
  renderedMeetings: ReturnType<typeof useIncrementallyRenderedList<Meeting>>
  search: string
  onSearch: (search: string) => void
  onOpen: (id: MeetingId) => void
  onNew: () => void
}

export function MeetingList({
  list,
  renderedMeetings,
  search,
  onSearch,
  onOpen,
  onNew,
}: MeetingListProps) {
  const isPhone = useIsPhone()
  return (
    <>
      <Toolbar>
        {!isPhone && <ToolHint content={HINT} />}
        <SearchField label="Search meetings" debounceMs={0} value={search} onChange={onSearch} />
      </Toolbar>
      <ListOrStatus
        loadState={list}
        count={list.data?.length}
        empty={
          search === '' ? (
            <ToolWelcome content={WELCOME} actions={[{ label: 'New meeting', onClick: onNew }]} />
          ) : (
            {
              icon: 'search',
              title: 'No meetings yet',
              text: 'Click "New Meeting" to record or upload your first one.',
            }
          )
        }
      >
        <List aria-busy={list.isPreviousData}>
          {renderedMeetings.items.map((meeting) => (
            <MeetingRow key={meeting.id} meeting={meeting} onOpen={() => onOpen(meeting.id)} />
          ))}
        </List>
        <LoadMoreAtListEnd list={renderedMeetings} />
      </ListOrStatus>
    </>
  )
}

function MeetingRow({ meeting, onOpen }: { meeting: Meeting; onOpen: () => void }) {
  const { id, title, summary } = meeting
  const { label, tone } = getMeetingStatusBadge(meeting)
  return (
    <Row
      className="qv-meeting-row"
      data-qv-record={`meeting ${id}`}
      title={title}
      note={
        <>
          {formatMeetingDetails(meeting)}
          {summary && <span>{summary.slice(0, 150)}...</span>}
        </>
      }
      endContent={
        <Badge pill={tone === 'error'} tone={tone}>
          {label}
        </Badge>
      }
      onOpen={onOpen}
    />
  )
}
