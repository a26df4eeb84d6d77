import {
  UnsavedInputContext,
  usePanelAdapter,
  useViewNavigation,
} from '../../../kit/context/index.ts'
import { useLoad, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  HintText,
  IconButton,
  ListOrStatus,
  Section,
  StatisticCard,
  StatisticCards,
  Toolbar,
  PanelBackLink,
} from '../../../kit/ui/index.ts'
import { number, object, type Read } from '../../../lib/read.ts'
import { formatCount } from '../../../lib/text.ts'
import {
  AutomaticScheduleSetup,
  BLOG_PROGRAMS,
  marketingFetchJson,
  ProgramCards,
  ProgramDetail,
  PROGRAM_LIST_FIELDS,
  getProgramsApiPath,
  useEditorialPlanChanges,
  usePublishingProgram,
} from '../../../publishing/index.ts'
import '../blog.css'

export interface ProgramsProps {
  /**
   * If set, only the programs of this site are shown, together with a form for starting a new one.
   * If omitted, the programs of all sites are shown, without the form.
   */
  siteId?: number | string | undefined
  /** Puts a request to the assistant into the chat's message field. */
  onAskQuorvin?: ((text: string) => void) | undefined
}

const readProgramsResponse = object({
  ...PROGRAM_LIST_FIELDS,
  provider: object({
    connected_sites: number,
    drafts: number,
    scheduled: number,
    published_30d: number,
  }),
})

/**
 * The question before unsaved changes are lost. It mentions the blog, because this component is
 * also displayed in the Websites panel.
 */
const LEAVE_QUESTION = 'Discard unsaved Blog changes?'

/**
 * Lists the blog programs, or shows the one that the user has opened. In a program, the service
 * regularly writes posts for a website.
 */
export default function Programs({ siteId, onAskQuorvin }: ProgramsProps) {
  /** The view is the ID of the open program, or null for the list. */
  const navigation = useViewNavigation<number | null>(null, LEAVE_QUESTION)
  const openProgramId = navigation.view
  const list = useLoad(
    ['blog programs'],
    (signal) =>
      marketingFetchJson(getProgramsApiPath('wordpress'), { read: readProgramsResponse, signal }),
    { reloadOn: ['websites'] },
  )
  const openProgram = usePublishingProgram(BLOG_PROGRAMS, openProgramId)
  useEditorialPlanChanges('wordpress', () =>
    Promise.all([list.reload(), openProgramId !== null && openProgram.reload()]),
  )
  usePanelAdapter({
    view: openProgramId === null ? 'publishing_programs' : 'publishing_program:detail',
    loading: list.loading,
  })

  if (openProgramId === null)
    return (
      <>
        {siteId !== undefined && (
          <UnsavedInputContext value={navigation.inputTracker}>
            <AutomaticScheduleSetup
              key={siteId}
              channel="wordpress"
              siteId={siteId}
              onStarted={list.reload}
            />
          </UnsavedInputContext>
        )}
        <ProgramList
          list={list}
          siteId={siteId}
          onAskQuorvin={onAskQuorvin}
          onOpen={navigation.show}
        />
      </>
    )

  return (
    <>
      <PanelBackLink label="Back to programs" onBack={() => navigation.leave(null)} />
      <Toolbar className="qv-blog-heading">
        <h3 className="qv-record-name">{openProgram.data?.program.name ?? 'Program'}</h3>
        <RefreshButton load={openProgram} />
      </Toolbar>
      <ProgramDetail
        programKind={BLOG_PROGRAMS}
        load={openProgram}
        onAsk={onAskQuorvin}
        onChanged={list.reload}
        onRemoved={() => {
          list.setData((current) => ({
            ...current,
            programs: current.programs.filter(({ id }) => id !== openProgramId),
          }))
          navigation.leave(null)
          return list.reload()
        }}
      />
    </>
  )
}

interface ProgramListProps extends ProgramsProps {
  list: Loaded<Read<typeof readProgramsResponse>>
  onOpen: (programId: number) => void
}

/** Totals of all programs and sites, and below them the programs. */
function ProgramList({ list, siteId, onAskQuorvin, onOpen }: ProgramListProps) {
  const { summary, provider: wordPressTotals } = list.data ?? {}
  const visiblePrograms = (list.data?.programs ?? []).filter(
    ({ site_id }) => siteId === undefined || String(site_id) === String(siteId),
  )
  return (
    <>
      {summary && (
        <Section title="Program overview" isCollapsedOnPhone toolGroup="pub">
          <StatisticCards isCompact>
            <StatisticCard label="Active" value={formatCount(summary.active)} />
            <StatisticCard label="Needs attention" value={formatCount(summary.needs_attention)} />
            <StatisticCard label="Scheduled" value={formatCount(summary.scheduled)} />
            <StatisticCard label="Completed" value={formatCount(summary.completed)} />
          </StatisticCards>
        </Section>
      )}
      {wordPressTotals && (
        <section className="qv-blog-totals" aria-label="WordPress operating summary">
          <header className="qv-blog-heading">
            <div>
              <h3>WordPress operating summary</h3>
              <HintText>Verified local records for your connected sites</HintText>
            </div>
            <RefreshButton load={list} />
          </header>
          <Section title="WordPress totals" isCollapsedOnPhone toolGroup="pub">
            <StatisticCards isCompact>
              <StatisticCard label="Sites" value={formatCount(wordPressTotals.connected_sites)} />
              <StatisticCard label="Drafts" value={formatCount(wordPressTotals.drafts)} />
              <StatisticCard label="Future" value={formatCount(wordPressTotals.scheduled)} />
              <StatisticCard
                label="Published 30d"
                value={formatCount(wordPressTotals.published_30d)}
              />
            </StatisticCards>
          </Section>
        </section>
      )}
      <ListOrStatus
        loadState={list}
        count={visiblePrograms.length}
        shape="cards"
        empty={
          <EmptyState
            icon="calendar"
            title="No automatic blog schedule yet"
            text={
              siteId !== undefined &&
              'Open “Set up automatic blog posts” above to choose your topics and schedule.'
            }
            action={
              onAskQuorvin && (
                <Button onClick={() => onAskQuorvin(FIRST_PROGRAM_REQUEST)}>Start in chat</Button>
              )
            }
          />
        }
      >
        <ProgramCards
          programKind={BLOG_PROGRAMS}
          programs={visiblePrograms}
          onOpen={({ id }) => onOpen(id)}
        />
      </ListOrStatus>
    </>
  )
}

const FIRST_PROGRAM_REQUEST =
  'Create a recurring WordPress editorial program for one of my connected sites.'

const RefreshButton = ({ load }: { load: { reload: () => unknown; refreshing: boolean } }) => (
  <IconButton
    icon="refresh"
    label="Refresh"
    busy={load.refreshing}
    data-qv-panel-control="refresh"
    onClick={() => void load.reload()}
  />
)
