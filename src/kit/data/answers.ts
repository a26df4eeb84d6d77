import { hashKey, isCancelledError, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { toReadableError } from '../../lib/messageOf.ts'

/** `shown` is what is on screen when the load starts, for loads that build on it. */
export type Load<Data> = (signal: AbortSignal, shown: Data | undefined) => Promise<Data>

export type Update<Data> = (shown: Data) => Data

/** Data with its place in the order of asking: a late answer never replaces a newer one. */
interface Answer<Data> {
  /** What it is about: the old data may stay on screen under a new key. */
  subject: string
  asked: number
  data: Data
}

let lastAsked = 0

/** The ways in which a list or a record gets its data. */
export function createAnswers<Data>(queries: QueryClient, queryKey: QueryKey, load: Load<Data>) {
  const subject = hashKey(queryKey)
  const same = { queryKey, exact: true }
  const shown = () => queries.getQueryData<Answer<Data>>(queryKey)

  async function ask(signal: AbortSignal): Promise<Answer<Data>> {
    const asked = ++lastAsked
    try {
      return { subject, asked, data: await load(signal, shown()?.data) }
    } catch (failure) {
      throw toReadableError(failure)
    }
  }

  const newest = (answer: Answer<Data>) => {
    const known = shown()
    return known && known.asked > answer.asked ? known : answer
  }

  const state = () => queries.getQueryState<Answer<Data>, Error>(queryKey)

  const reload = () =>
    loadAnew(async () => {
      await queries.refetchQueries(same)
      return state()
    })

  async function loadNewest(signal: AbortSignal): Promise<Answer<Data>> {
    const asked = lastAsked + 1
    try {
      return newest(await ask(signal))
    } catch (failure) {
      const known = shown()
      // What has come beside it meanwhile is newer than the failure.
      if (known && known.asked > asked) return known
      throw failure
    }
  }

  return {
    subject,

    load: loadNewest,

    /** What became of the last load. */
    state,

    /** What is shown, or will be when its first answer is there. */
    async current(): Promise<Data> {
      const queryFn = ({ signal }: { signal: AbortSignal }) => loadNewest(signal)
      const read = () => queries.ensureQueryData({ queryKey, queryFn })
      // Whoever leaves ends the load that is under way, though what they have done there still waits for it.
      const answer = await read().catch((failure) => {
        if (isCancelledError(failure)) return read()
        throw failure
      })
      return answer.data
    },

    /** Loads beside what is shown; false when the answer came too late to be used. */
    async refresh(isStillValid: () => boolean): Promise<boolean> {
      const answer = await ask(new AbortController().signal)
      if (newest(answer) !== answer || !isStillValid()) return false
      queries.setQueryData(queryKey, answer)
      return true
    },

    /** Answers under way can't know of the change, so they are asked for again. */
    change(update: Update<Data>) {
      const known = shown()
      if (known)
        queries.setQueryData(queryKey, { subject, asked: ++lastAsked, data: update(known.data) })
      if (queries.isFetching(same) > 0) void reload()
    },

    /** Loads it again if it is still shown. */
    reload,
  }
}

/**
 * Loads what there is from now on. `refetch` joins a first load that is under way, which can't know
 * what the user has done since: then it is asked once more.
 */
export async function loadAnew<Result extends Outcome | undefined>(
  refetch: () => Promise<Result>,
): Promise<Result> {
  const before = lastAsked
  const result = await refetch()
  const isOld = result?.data && !result.error && result.data.asked <= before
  return isOld ? refetch() : result
}

interface Outcome {
  /** After a failure, what was there before. */
  data: Answer<unknown> | undefined
  error: Error | null
}
