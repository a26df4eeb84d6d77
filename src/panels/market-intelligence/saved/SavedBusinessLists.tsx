/*
 * Shows the saved business lists of one type and lets the user open, rename, re-research, export
 * or delete them. The lists are loaded for the current company and then filtered in the browser.
 * Rows send a change to the server first and then patch the loaded data, so the result shows
 * without another load. A separate hook watches the research runs in the market state and reloads
 * the lists when their ended runs change.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import {
  useActionRunner,
  useIncrementallyRenderedList,
  useLoad,
  type Action,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  confirmAction,
  downloadFromService,
  InlineEditableText,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Menu,
  Row,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ContactsExportShare } from '../../contacts/index.ts'
import { SAVED_COMPETITORS_WELCOME, SAVED_LEADS_WELCOME } from '../intro.ts'
import type { SavedList } from '../records.ts'
import { idempotentRequest } from '../client.ts'
import { loadSavedBusinessLists } from '../requests.ts'
import { getEndedRunsKey } from '../runs/notices.ts'
import { useMarketState, useMarket } from '../useMarket.ts'
import { getCompanyName } from './saved.ts'

interface SavedListsProps {
  /**
   * Decides which lists are shown, and also the welcome text and the buttons when there are none.
   */
  type: 'leads' | 'competitors'
  onAsk: (text: string) => void
}

/** The saved lists of leads, or of competitors. */
export function SavedBusinessLists({ type, onAsk }: SavedListsProps) {
  const market = useMarket()
  const companyId = useMarketState((state) => state.companyId)
  // The company is part of the key because the loader depends on it.
  const savedLists = useLoad(['market lists', companyId], () => loadSavedBusinessLists(companyId), {
    reloadOnPageReturn: true,
  })
  useReloadAfterResearch(savedLists.reload)
  const action = useActionRunner()
  // Stays undefined until data exists, so `count` below isn't 0 while nothing has loaded. A
  // `search_mode` other than 'competitive' counts as leads, including a missing one.
  const lists = savedLists.data?.filter(({ search_mode }) => {
    const listType = search_mode === 'competitive' ? 'competitors' : 'leads'
    return listType === type
  })
  const renderedLists = useIncrementallyRenderedList(lists ?? [], companyId)
  const emptyActions =
    type === 'leads'
      ? [
          { label: 'Find leads', onClick: () => market.switchTab('find-leads') },
          { label: 'Import a list', onClick: () => market.switchTab('import') },
        ]
      : [{ label: 'Research competitors', onClick: () => market.switchTab('competitors') }]
  return (
    <ListOrStatus
      loadState={savedLists}
      actionRunner={action}
      count={lists?.length}
      empty={
        <ToolWelcome
          content={type === 'leads' ? SAVED_LEADS_WELCOME : SAVED_COMPETITORS_WELCOME}
          actions={emptyActions}
        />
      }
    >
      <List aria-label="Saved lists">
        {renderedLists.items.map((list) => (
          <SavedBusinessListRow
            key={list.id}
            list={list}
            savedLists={savedLists}
            action={action}
            onAsk={onAsk}
          />
        ))}
      </List>
      <LoadMoreAtListEnd list={renderedLists} />
    </ListOrStatus>
  )
}

/** Reloads the saved lists when research on one of them finishes. */
function useReloadAfterResearch(reload: () => unknown) {
  /** Changes when research finishes. Null until the status of all research has loaded. */
  const endedRunsKey = useMarketState(({ runs }) => runs && getEndedRunsKey(runs))
  // Starts with the key of the first render, so research that had already ended by then causes no
  // reload.
  const previousKey = useRef(endedRunsKey)
  // Gives the effect the latest `reload` without making it a dependency. Otherwise a new function
  // on a later render would run the effect again.
  const reloadLists = useEffectEvent(reload)
  useEffect(() => {
    const before = previousKey.current
    previousKey.current = endedRunsKey
    // The step from null to the first key is only the initial status arriving. For example, null
    // to '4:complete' doesn't reload, but '' to '4:complete' does, and so does '4:complete' to
    // '4:complete|7:partial'.
    if (before !== null && before !== endedRunsKey) reloadLists()
  }, [endedRunsKey])
}

interface SavedListRowProps {
  list: SavedList
  savedLists: Loaded<SavedList[]>
  action: Action
  onAsk: (text: string) => void
}

/**
 * Other statuses get a neutral badge, and an empty status is displayed as pending.
 */
const STATUS_TONES = { complete: 'success', enriching: 'warning', failed: 'error' } as const

function SavedBusinessListRow({ list, savedLists, action, onAsk }: SavedListRowProps) {
  const market = useMarket()
  const companies = useMarketState((state) => state.companies)
  // Shared by all rows: while list 7 is opening, each row's open button is disabled, but only row
  // 7 says "Opening…".
  const openingListId = useMarketState((state) => state.openingListId)
  const { id, title, rows_found, enrichment_status: status, company_id, created_at } = list
  // Base of the requests below: deleting uses it as it is, while renaming, re-enriching and
  // exporting append a segment.
  const address = path`/api/mi/jobs/${id}`
  // Merges the given fields into this list in the loaded data and keeps the other entries as they
  // are. Call it after the server has accepted the change, since it sends nothing itself.
  const changeLoadedList = (part: Partial<SavedList>) =>
    savedLists.setData((lists) =>
      lists.map((other) => (other.id === id ? { ...other, ...part } : other)),
    )
  const refreshResearch = () => {
    if (!confirmAction('Re-enrich all results? This will re-scrape every website.')) return
    void action.run(`research ${id}`, title, async () => {
      // Must succeed before the next two steps. If it fails, the badge keeps its status and no
      // progress is shown for research that never started.
      await idempotentRequest.create(`${address}/re-enrich`)
      changeLoadedList({ enrichment_status: 'enriching' })
      market.showListProgress(id, 'Starting re-enrichment...')
    })
  }
  const confirmAndDeleteSavedList = () => {
    if (!confirmAction('Delete this saved search?')) return
    // The menu's busy state looks up this same key, so the two must stay identical.
    void action.run(`delete ${id}`, title, async () => {
      await idempotentRequest.remove(address)
      // Runs once the server has deleted the list, so a failed request leaves both an opened list
      // and the row in place.
      market.closeDeletedList(id)
      savedLists.setData((lists) => lists.filter((other) => other.id !== id))
    })
  }
  return (
    <Row
      title={
        <InlineEditableText
          label="List title"
          value={title}
          whenEmpty="stay"
          assistantFieldName="renameValue"
          onSave={async (next) => {
            // Awaited so that a rejected rename skips the update of the loaded title and the
            // failure reaches the title field.
            await idempotentRequest.update(
              `${address}/rename`,
              { title: next },
              { method: 'PATCH' },
            )
            changeLoadedList({ title: next })
          }}
        />
      }
      note={
        <span className="qv-market-saved-note">
          <span>{formatCountWithNoun(rows_found, 'result')}</span>
          <Badge tone={STATUS_TONES[status as keyof typeof STATUS_TONES] ?? 'neutral'}>
            {titleCaseKey(status || 'pending')}
          </Badge>
          {getCompanyName(companies, company_id)} · {formatDate(created_at)}
        </span>
      }
    >
      <span className="qv-market-row-buttons" role="group" aria-label={title}>
        <Button
          size="small"
          busy={openingListId === id}
          disabled={openingListId !== null}
          onClick={() => void market.openList(id)}
        >
          {openingListId === id ? 'Opening…' : 'Open list'}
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
          hidesRow
          items={[
            { label: 'Refresh research', icon: 'refresh', onSelect: refreshResearch },
            {
              label: 'Download CSV',
              icon: 'download',
              onSelect: () => void downloadFromService(`${address}/export`),
            },
            {
              label: 'Delete saved list',
              icon: 'delete',
              tone: 'danger',
              onSelect: confirmAndDeleteSavedList,
            },
          ]}
        />
      </span>
    </Row>
  )
}
