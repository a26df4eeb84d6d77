/*
 * Displays the saved lists of leads or competitors, with actions to open, rename, research again,
 * export and delete each one. One load result and one action runner are created at the top and
 * handed to each row, so rows edit the shared data instead of holding copies. Each edit follows a
 * successful server request. Changes to the ended research runs in the market state trigger a
 * reload of the whole collection.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { plural, titleCaseKey } from '../../../lib/text.ts'
import { formatDay } from '../../../lib/time.ts'
import {
  useAction,
  useGrowingList,
  useLoad,
  type Action,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  confirmAction,
  downloadFromService,
  EditInPlace,
  List,
  ListEnd,
  ListStates,
  Menu,
  Row,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ContactsExportShare } from '../../contacts/index.ts'
import { SAVED_COMPETITORS_WELCOME, SAVED_LEADS_WELCOME } from '../intro.ts'
import type { SavedList } from '../records.ts'
import { loadLists, write } from '../requests.ts'
import { endedRunsOf } from '../runs/notices.ts'
import { useMarket, useMarketPanel } from '../useMarket.ts'
import { companyName } from './saved.ts'

interface SavedListsProps {
  /**
   * Besides filtering, selects the welcome content and the shortcuts offered when no list exists.
   */
  kind: 'leads' | 'competitors'
  onAsk: (text: string) => void
}

/** The saved lists of leads, or of competitors. */
export function SavedLists({ kind, onAsk }: SavedListsProps) {
  const market = useMarketPanel()
  const companyId = useMarket((state) => state.companyId)
  // Including the company in the key ties the loaded lists to the company they were requested for.
  const load = useLoad(['market lists', companyId], () => loadLists(companyId), { reloadOn: [] })
  useEndedResearch(load.reload)
  const action = useAction()
  // Compares two yes/no answers, so a list matches if both are true or both are false. A
  // 'competitive' list under 'leads' gives true === false and is left out, while any other mode
  // under 'leads' gives false === false and is kept.
  const isOfKind = ({ search_mode }: SavedList) =>
    (search_mode === 'competitive') === (kind === 'competitors')
  // Remains undefined before the data arrives, which keeps "not loaded" distinct from a count of
  // 0.
  const lists = load.data?.filter(isOfKind)
  const shown = useGrowingList(lists ?? [], companyId)
  const beginnings =
    kind === 'leads'
      ? [
          { label: 'Find leads', onClick: () => market.switchArea('find-leads') },
          { label: 'Import a list', onClick: () => market.switchArea('import') },
        ]
      : [{ label: 'Research competitors', onClick: () => market.switchArea('competitors') }]
  return (
    <ListStates
      load={load}
      action={action}
      count={lists?.length}
      empty={
        <ToolWelcome
          content={kind === 'leads' ? SAVED_LEADS_WELCOME : SAVED_COMPETITORS_WELCOME}
          actions={beginnings}
        />
      }
    >
      <List aria-label="Saved lists">
        {shown.items.map((list) => (
          <SavedListRow key={list.id} list={list} load={load} action={action} onAsk={onAsk} />
        ))}
      </List>
      <ListEnd list={shown} />
    </ListStates>
  )
}

/** Reloads the lists when research finishes. */
function useEndedResearch(reload: () => unknown) {
  // Null as long as the runs haven't loaded, which the effect below relies on to recognise the
  // first status.
  const ended = useMarket(({ runs }) => runs && endedRunsOf(runs))
  const known = useRef(ended)
  // Lets the effect call the current `reload` while depending on `ended` alone, so a render that
  // merely passes a new function doesn't reload.
  const read = useEffectEvent(reload)
  useEffect(() => {
    const before = known.current
    // Stored before comparing, so that each change is measured against the value right before it,
    // even when that change causes no reload.
    known.current = ended
    // Skips the first loaded value, because the lists are loaded on their own at the start.
    if (before !== null && before !== ended) read()
  }, [ended])
}

interface SavedListRowProps {
  list: SavedList
  load: Loaded<SavedList[]>
  action: Action
  onAsk: (text: string) => void
}

/**
 * A status without an entry here, such as 'failed', falls back to the neutral tone.
 */
const STATES = { complete: 'success', enriching: 'warning' } as const

function SavedListRow({ list, load, action, onAsk }: SavedListRowProps) {
  const market = useMarketPanel()
  const companies = useMarket((state) => state.companies)
  // Holds the id of the list being opened, or null. Any id disables the open button in every row,
  // which prevents starting a second opening from here, but only the matching row appears busy.
  const opening = useMarket((state) => state.opening)
  const { id, title, rows_found, enrichment_status: status, company_id, created_at } = list
  const address = path`/api/mi/jobs/${id}`
  // Replaces this list with a patched copy and leaves the rest untouched. With `{ title: 'North'
  // }`, only the title differs afterwards.
  const change = (part: Partial<SavedList>) =>
    load.change((lists) => lists.map((other) => (other.id === id ? { ...other, ...part } : other)))
  const research = () => {
    if (!confirmAction('Re-enrich all results? This will re-scrape every website.')) return
    void action.run(`research ${id}`, title, async () => {
      // The status and the progress message follow only if this request succeeds.
      await write.add(`${address}/re-enrich`)
      change({ enrichment_status: 'enriching' })
      market.followList(id, 'Starting re-enrichment...')
    })
  }
  const remove = () => {
    if (!confirmAction('Delete this saved search?')) return
    // Uses the key that the row's menu checks, so the menu is busy during the deletion.
    void action.run(`delete ${id}`, title, async () => {
      // The method in the options makes this a deletion, and the body is an empty object.
      await write.set(address, {}, { method: 'DELETE' })
      market.forgetList(id)
      // Comes last, because the row should only disappear once the server has deleted the list.
      load.change((lists) => lists.filter((other) => other.id !== id))
    })
  }
  return (
    <Row
      title={
        <EditInPlace
          label="List title"
          value={title}
          whenEmpty="stay"
          field="renameValue"
          onSave={async (next) => {
            // If this throws, the loaded title stays unchanged and the error passes on to the
            // field that called `onSave`.
            await write.set(`${address}/rename`, { title: next }, { method: 'PATCH' })
            change({ title: next })
          }}
        />
      }
      note={
        <span className="qv-market-saved-note">
          {plural(rows_found, 'result')}
          <Badge tone={STATES[status as keyof typeof STATES] ?? 'neutral'}>
            {titleCaseKey(status || 'pending')}
          </Badge>
          {companyName(companies, company_id)} · {formatDay(created_at)}
        </span>
      }
    >
      <span className="qv-market-row-buttons" role="group" aria-label={title}>
        <Button
          size="small"
          busy={opening === id}
          disabled={opening !== null}
          onClick={() => void market.openList(id)}
        >
          {opening === id ? 'Opening…' : 'Open list'}
        </Button>
        <ContactsExportShare
          iconOnly
          label="Export people / CRM handoff"
          filters={{ source: 'research', job_id: id }}
          onAsk={onAsk}
        />
        <Menu
          label={`List actions: ${title}`}
          busy={action.isBusy(`delete ${id}`)}
          leaves
          items={[
            { label: 'Refresh research', icon: 'refresh', onSelect: research },
            {
              label: 'Download CSV',
              icon: 'download',
              onSelect: () => void downloadFromService(`${address}/export`),
            },
            { label: 'Delete saved list', icon: 'delete', tone: 'danger', onSelect: remove },
          ]}
        />
      </span>
    </Row>
  )
}
