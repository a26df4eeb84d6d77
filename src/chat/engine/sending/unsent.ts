import { isFields } from '../../../lib/read.ts'
import { session } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { QuickAction, SendInput } from '../contract.ts'
import type { Turn, TurnStart } from './turn.ts'

/** A message that the service isn't known to have. */
export interface UnsentMessage {
  requestId: string
  /** Null while it has no conversation: then it belongs to the next new one. */
  threadId: number | null
  text: string
  files: { name: string; type: string; size: number }[]
  quickAction: QuickAction | undefined
  sentAt: string
  /** What it stands below, whatever this device's clock says. */
  above?: TurnStart['above']
  /** Why it hasn't arrived, as far as that is known. */
  apology: string | null
  /**
   * Nothing comes of its id any more: the service has refused it, or was told to stop it, should it have
   * it. The same words are a new message.
   */
  isSpent?: boolean
  /** The words are in the field again. It is kept for its id alone. */
  isBack: boolean
  /** When its request went out. */
  postedAt?: number
}

/** Many messages in a list have none. */
type RequestIds = readonly (string | undefined)[]

const KEY = 'quorvin_unsent'

/** So long after it was posted a message may still reach the service, though its page is gone. */
export const MAX_DELIVERY_MS = 3000

/** Why one hasn't arrived that the user has stopped. */
export const STOPPED = 'Stopped before it was sent.'

/**
 * What was said in this browser tab, from the moment of the send until the service is known to have
 * it, or the user gives it up. It outlives the page.
 */
export function createUnsent() {
  const user = session().user?.id
  const kept = sessionStore.readJson(KEY, isKept)
  let entries: readonly UnsentMessage[] = kept?.user === user ? (kept?.entries ?? []) : []
  /** The page that has sent them is gone, and with it their files. */
  const fromEarlierPage = new Set(entries.map(({ requestId }) => requestId))
  const underWay = new Map<string, Turn>()
  /** What each was sent with: files don't outlive the page. */
  const inputs = new Map<string, SendInput>()

  function keep(next: readonly UnsentMessage[]) {
    if (next.length === entries.length && next.every((entry, index) => entry === entries[index]))
      return
    entries = next
    if (next.length > 0) sessionStore.writeJson(KEY, { user, entries })
    else sessionStore.remove(KEY)
    for (const requestId of inputs.keys())
      if (!entries.some((entry) => entry.requestId === requestId)) inputs.delete(requestId)
  }
  const isOrphan = ({ requestId, apology, isBack, postedAt = 0 }: UnsentMessage) =>
    fromEarlierPage.has(requestId) && !apology && !isBack && Date.now() - postedAt < MAX_DELIVERY_MS
  const isUnderWay = (entry: UnsentMessage) => underWay.has(entry.requestId) || isOrphan(entry)
  const idsUnderWay = (): ReadonlySet<string> =>
    new Set(entries.filter(isUnderWay).map(({ requestId }) => requestId))
  const change = (isMeant: (entry: UnsentMessage) => boolean, news: Partial<UnsentMessage>) =>
    keep(entries.map((entry) => (isMeant(entry) ? { ...entry, ...news } : entry)))
  /** It leaves no trace above the others either. */
  function takeOut(requestIds: RequestIds) {
    const isOther = (id?: number | string) => !requestIds.some((other) => other === id)
    keep(
      entries
        .filter(({ requestId }) => isOther(requestId))
        .map((entry) => ({ ...entry, above: entry.above?.filter(isOther) })),
    )
  }
  const changeOne = (requestId: string, news: Partial<UnsentMessage>) =>
    change((entry) => entry.requestId === requestId, news)

  return {
    /** What a conversation shows, oldest first. */
    inThread: (threadId: number | null) =>
      entries.filter(
        (entry) =>
          entry.threadId === threadId &&
          !entry.isBack &&
          underWay.get(entry.requestId)?.isAccepted !== false,
      ),
    find: (requestId: string) => entries.find((entry) => entry.requestId === requestId),
    /** How one was sent that has failed, unless another page did it. */
    failedInput: (requestId: string) =>
      entries.some((entry) => entry.requestId === requestId && entry.apology)
        ? inputs.get(requestId)
        : undefined,
    /** The page was left with one on its way, of which nobody tells any more. */
    hasOrphans: (threadId: number) =>
      entries.some((entry) => entry.threadId === threadId && isOrphan(entry)),
    /** The ids of those that may still arrive. */
    underWay: idsUnderWay,
    /** Some wait for their files, which would be lost with the page. */
    hasFiles: () =>
      [...underWay.values()].some(({ input, isPosted }) => !isPosted && !!input.files?.length),

    /** The same words in the same conversation are the same message: the service takes an id once. */
    findRequestId(threadId: number | null, input: SendInput): string | undefined {
      const isSame = (entry: UnsentMessage) =>
        entry.threadId === threadId && !entry.isSpent && isRepetition(entry, input)
      return entries.findLast(isSame)?.requestId
    },

    add(turn: Turn) {
      const { requestId, input, start } = turn
      // Its first attempt may still hang.
      underWay.get(requestId)?.end('refused')
      underWay.set(requestId, turn)
      fromEarlierPage.delete(requestId)
      const entry: UnsentMessage = {
        requestId,
        threadId: start.threadId,
        text: input.text,
        files: (input.files ?? []).map(({ name, type, size }) => ({ name, type, size })),
        quickAction: input.quickAction,
        sentAt: new Date().toISOString(),
        above: start.above,
        apology: null,
        isBack: false,
      }
      // What came back into the field has left with this one, or was given up.
      const isBack = (other: UnsentMessage) => other.isBack && other.threadId === start.threadId
      // It stands at the end now, below what once followed it.
      takeOut([requestId, ...entries.filter(isBack).map((other) => other.requestId)])
      inputs.set(requestId, input)
      keep([...entries, entry])
    },

    /** The same words take the place of those that the service has refused: it tells their ids. */
    replaceRefused({ start, input }: Turn): string[] {
      const isReplaced = (entry: UnsentMessage) =>
        entry.threadId === start.threadId &&
        entry.isSpent === true &&
        entry.apology !== STOPPED &&
        isRepetition(entry, input)
      const replaced = entries.filter(isReplaced).map(({ requestId }) => requestId)
      takeOut(replaced)
      return replaced
    },

    /** Nothing is on its way any more; false when another attempt has taken its place. */
    endAttempt(turn: Turn): boolean {
      const { requestId } = turn
      return underWay.get(requestId) === turn && underWay.delete(requestId)
    },

    markPosted: (requestId: string) => changeOne(requestId, { postedAt: Date.now() }),

    markFailed: (requestId: string, apology: string, isSpent = false) =>
      changeOne(requestId, { apology, isSpent }),

    /** Its words are with the user again. */
    markReturned(turn: Turn) {
      underWay.delete(turn.requestId)
      changeOne(turn.requestId, { isBack: true })
    },

    /** They have got a conversation, or have lost it. */
    moveToThread(requestIds: RequestIds, threadId: number | null) {
      change((entry) => requestIds.includes(entry.requestId), { threadId })
    },

    /** The service has them, or the user has given them up. */
    remove(requestIds: RequestIds) {
      keep(entries.filter(({ requestId }) => !requestIds.includes(requestId)))
    },

    /** What goes into the field when a conversation opens, since nothing else tells of it. */
    returnAll(threadId: number | null, mayArrive = idsUnderWay()): SendInput[] {
      const filesOf = ({ requestId }: UnsentMessage) => inputs.get(requestId)?.files ?? []
      const isReturning = (entry: UnsentMessage) =>
        entry.threadId === threadId &&
        (entry.text.trim() !== '' || filesOf(entry).length > 0) &&
        !entry.isBack &&
        !mayArrive.has(entry.requestId) &&
        (threadId === null || (fromEarlierPage.has(entry.requestId) && entry.apology !== STOPPED))
      const returning = entries.filter(isReturning)
      change(isReturning, { isBack: true })
      return returning.map((entry) => ({
        text: entry.text,
        files: filesOf(entry),
        ...(entry.quickAction && { quickAction: entry.quickAction }),
      }))
    },
  }
}

/** Files and mode are lost with the page, so that words without them may be a repetition too. */
function isRepetition(entry: UnsentMessage, { text, files = [], quickAction }: SendInput): boolean {
  const namesOf = (list: readonly { name: string; size: number }[]) =>
    JSON.stringify(list.map(({ name, size }) => [name, size]))
  return (
    entry.text === text &&
    (!quickAction || quickAction === entry.quickAction) &&
    (files.length > 0 ? namesOf(files) === namesOf(entry.files) : text.trim() !== '')
  )
}

const isKept = (value: unknown): value is { user?: number; entries: UnsentMessage[] } =>
  isFields(value) && Array.isArray(value['entries']) && value['entries'].every(isFields)
