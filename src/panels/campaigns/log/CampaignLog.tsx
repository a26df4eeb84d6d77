import { useIncrementallyRenderedList, useQuickAddForm, useLoad } from '../../../kit/data/index.ts'
import {
  AddFormSubmitButton,
  Badge,
  LoadMoreAtListEnd,
  ListOrStatus,
  ActionError,
  TextField,
} from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { useReloadOnPanelRefresh, type SectionContext } from '../sectionContext.ts'
import {
  addCampaignNote,
  ENTRY_TONES,
  getSavedMetrics,
  loadCampaignLog,
  type LogEntry,
} from './log.ts'

const NO_NOTE = { note: '' }

/** Notes and changes of a campaign, newest first. */
export function CampaignLog({ sectionContext }: { sectionContext: SectionContext }) {
  const { campaign, toast } = sectionContext
  const log = useLoad(
    ['campaign log', campaign.id],
    (signal) => loadCampaignLog(campaign.id, signal),
    {
      reloadOn: ['campaigns'],
    },
  )
  useReloadOnPanelRefresh(sectionContext, log)
  const form = useQuickAddForm(
    NO_NOTE,
    'note',
    async ({ note }) => {
      const entry = await addCampaignNote(campaign.id, note.trim())
      log.setData((current) => [entry, ...current.filter(({ id }) => id !== entry.id)])
      toast(`Added a note to ${campaign.name}.`)
    },
    { keptForm: sectionContext.keptForms.getOrCreate('note') },
  )
  const renderedEntries = useIncrementallyRenderedList(log.data ?? [], campaign.id)
  return (
    <>
      <form className="qv-campaigns-note" aria-label="Add a note" onSubmit={form.submit}>
        <TextField
          label="Note"
          hideLabel
          placeholder="Add a note…"
          {...form.field('note')}
          assistantFieldName="newLogContent"
        />
        <AddFormSubmitButton form={form}>Add</AddFormSubmitButton>
        <ActionError>{form.error}</ActionError>
      </form>
      <ListOrStatus
        loadState={log}
        count={log.data?.length}
        empty={{ icon: 'clock', title: 'No log entries yet.' }}
      >
        <ol className="qv-campaigns-timeline">
          {renderedEntries.items.map((entry) => (
            <CampaignLogEntryItem key={entry.id} entry={entry} />
          ))}
        </ol>
        <LoadMoreAtListEnd list={renderedEntries} />
      </ListOrStatus>
    </>
  )
}

function CampaignLogEntryItem({ entry }: { entry: LogEntry }) {
  const figures = getSavedMetrics(entry)
  return (
    <li>
      <header>
        <time>{formatDateTime(entry.created_at)}</time>
        <Badge tone={ENTRY_TONES[entry.entry_type]}>
          {entry.entry_type.replaceAll('_', ' ').toUpperCase()}
        </Badge>
      </header>
      <p className="qv-campaigns-text">{entry.content}</p>
      {figures.length > 0 && (
        <p className="qv-campaigns-facts">
          {figures.map(([name, value]) => (
            <span key={name}>
              {name}: <b>{value}</b>
            </span>
          ))}
        </p>
      )}
    </li>
  )
}
