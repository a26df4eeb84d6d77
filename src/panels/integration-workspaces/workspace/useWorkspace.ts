import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { useAction, usePoll, useRecord } from '../../../kit/data/index.ts'
import { announce } from '../../../lib/events.ts'
import type { Description, Place } from './description.ts'
import {
  createRequests,
  isRefreshing,
  type Descriptor,
  type Thread,
  type WorkspaceRecord,
} from './records.ts'
import { useRememberedView } from './useRememberedView.ts'

const MAX_READS = 75

interface Source {
  /** Whether the account is known. */
  when: boolean
  /** Id of the selected account, if there are several. */
  connection?: string
  /** Shows sample records, which can't be changed. */
  isSample?: boolean
  /**
   * Whether another account is loading. Actions are disabled, because their results would be lost.
   */
  isLeaving?: boolean
}

export type Workspace = ReturnType<typeof useWorkspace>

/** A saved view of a service's records, with all actions for it. */
export function useWorkspace(
  description: Pick<Description, 'provider' | 'root' | 'fixed' | 'lostStatuses' | 'stopsAtErrors'>,
  { when, connection = '', isSample = false, isLeaving = false }: Source,
) {
  const { provider, root, fixed, lostStatuses, stopsAtErrors } = description
  const [requests] = useState(() => createRequests(provider))
  const [remembered, remember] = useRememberedView(provider, root.scope)
  const [sampleView, setSampleView] = useState('rfis')
  const scope = isSample ? `preview:${sampleView}` : remembered
  const [earlier, setEarlier] = useState<KnownPlace[]>([])
  /** What is known about the next view, so that the tabs and its name don't change twice. */
  const [expected, setExpected] = useState<KnownPlace | null>(null)
  const own = useAction()
  const action = { ...own, busy: own.busy || isLeaving }

  const load = useRecord(
    ['integration workspace', provider, connection, scope],
    (signal) =>
      isSample ? requests.sample(sampleView, signal) : requests.snapshot({ scope }, signal),
    { when, lostStatuses, reloadOn: [provider, `${provider}_workspace`] },
  )
  const snapshot = load.data
  const [answered, setAnswered] = useState({ connection, snapshot })
  if (!load.loading && snapshot !== answered.snapshot) setAnswered({ connection, snapshot })
  const isNextView = load.loading && answered.connection === connection
  const follow = useUpdatePolling(
    scope,
    when && snapshot !== undefined && isRefreshing(snapshot),
    stopsAtErrors && Boolean(load.error ?? action.error),
    load.reload,
  )

  // Loaded details are outdated as soon as the records are refreshed.
  const stamp = `${connection} ${scope} ${snapshot?.synced_at}`
  const [read, setRead] = useState<Read>({ stamp, records: {}, threads: {} })
  const { records, threads } = read.stamp === stamp ? read : NOTHING_READ
  const keep = (part: Partial<Read>) =>
    setRead((known) => {
      const { records: old, threads: oldThreads } = known.stamp === stamp ? known : NOTHING_READ
      return {
        stamp,
        records: { ...old, ...part.records },
        threads: { ...oldThreads, ...part.threads },
      }
    })

  /** Ignores clicks while another action is running. */
  const run = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const requestRefresh = async () => {
    await requests.refresh(scope)
    follow.begin()
    await load.reload()
  }
  // A refresh that is already running may miss a change, so another one follows it.
  const staleUpdate = useRef<string | null>(null)
  const isSettled = snapshot !== undefined && !isRefreshing(snapshot)
  const catchUp = useEffectEvent(() => {
    if (staleUpdate.current !== scope) return
    staleUpdate.current = null
    void action.run('refresh', requestRefresh)
  })
  useEffect(() => {
    if (isSettled) catchUp()
  }, [isSettled, scope])

  const usual = isSample ? sampleView : fixed.includes(scope) ? scope : root.scope
  const place = useMemo<Place>(() => {
    const known = expected?.scope === scope ? expected : null
    return {
      scope,
      descriptor: snapshot?.descriptor ?? known?.descriptor ?? { view: usual },
      name: snapshot ? snapshot.location_name : (known?.name ?? ''),
      snapshot,
      isSample,
      connection,
    }
  }, [scope, snapshot, expected, usual, isSample, connection])

  const goTo = (next: KnownPlace) => {
    setEarlier([...earlier, place])
    setExpected(next)
    remember(next.scope)
  }

  return {
    requests,
    place,
    load,
    /** The connected account. It stays the same while another of its views is loading. */
    account: isNextView ? answered.snapshot : snapshot,
    action,
    run,
    isUpdating: follow.isOn || action.isBusy('refresh'),
    isOpening: action.running.some((name) => name.startsWith('open ')),
    /** Whether the refresh takes longer than it's polled. */
    isLate: follow.isLate,
    details: records,
    threads,
    refresh: () => run('refresh', requestRefresh),

    /** Opens a view by its scope, and clears the history of the back button. */
    show(next: string) {
      setEarlier([])
      remember(next)
    },
    goTo,
    goBack: earlier.length > 0 && !isSample ? () => back() : undefined,
    /** Opens a view that the service may have to create first. */
    openView: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      isSample
        ? setSampleView(descriptor.view)
        : run(`open ${from?.id ?? descriptor.view}`, async () => {
            const opened = await requests.openView({
              descriptor,
              // Only if the record itself contains the view to open.
              ...(from?.navigate === descriptor && {
                source_scope: scope,
                source_record_id: from.id,
              }),
            })
            const found = await requests.snapshot({ scope: opened.scope })
            if (!found.synced_at && !isRefreshing(found)) await requests.refresh(opened.scope)
            goTo({ ...opened, descriptor: found.descriptor, name: found.location_name })
          }),

    readDetails: ({ id }: WorkspaceRecord) =>
      run(`details ${id}`, async () =>
        keep({ records: { [id]: await requests.details(id, scope) } }),
      ),
    readThread: ({ id }: WorkspaceRecord) =>
      run(`thread ${id}`, async () =>
        keep({ threads: { [id]: await requests.thread(id, scope) } }),
      ),

    /** Called after an approved action. Notifies other panels and refreshes the list. */
    afterWrite() {
      announceWrite(provider)
      if (follow.isOn) staleUpdate.current = scope
      else void action.run('refresh', requestRefresh)
    },
  }

  function back() {
    const last = earlier.at(-1)
    if (last === undefined) return
    setEarlier(earlier.slice(0, -1))
    setExpected(last)
    remember(last.scope)
  }
}

/** What is known about a view before it has loaded. */
interface KnownPlace {
  scope: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

export const announceWrite = (provider: Description['provider']) =>
  announce('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

interface Read {
  stamp: string
  records: Record<string, Partial<WorkspaceRecord>>
  threads: Record<string, Thread>
}

const NOTHING_READ: Read = { stamp: '', records: {}, threads: {} }

/** Polls a view while the service is updating it, up to a maximum number of requests. */
export function useUpdatePolling(
  subject: string,
  isUpdating: boolean,
  isStopped: boolean,
  read: () => Promise<unknown>,
  everyMs = 4000,
) {
  const [counted, setCounted] = useState({ subject, reads: 0 })
  const reads = counted.subject === subject ? counted.reads : 0
  const isOn = isUpdating && !isStopped && reads < MAX_READS
  usePoll(
    () => {
      setCounted({ subject, reads: reads + 1 })
      return read()
    },
    { everyMs, when: isOn },
  )
  return {
    isOn,
    isLate: isUpdating && reads >= MAX_READS,
    begin: () => setCounted({ subject, reads: 0 }),
  }
}
