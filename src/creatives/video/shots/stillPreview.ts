import { catchUp } from '../../../kit/data/shownLists.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { id as readId, maybe, record, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { createRequestIds } from '../../requestIds.ts'
import type { StillPreview } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { stillOrder } from './shotRequests.ts'

const readStill = record({ status: text, file_id: maybe(readId), message: text })

type StillStatus = Read<typeof readStill>

const SLOT = 'still'

const idsOf = ({ scope, storage: store }: VideoStudioCore) => createRequestIds(scope, { store })

/**
 * Asks for one picture of the changed shot. Each costs, so a press repeats the same request until it is
 * known how that has ended, or something else is asked for.
 */
export async function askForStill(studio: VideoStudioCore): Promise<void> {
  const { shotEdit, still: before } = studio.getState()
  if (!shotEdit || before?.since) return
  let asked = ''
  try {
    const order = stillOrder(studio, shotEdit.now)
    const { expected_revision: _, ...about } = order
    const status = await idsOf(studio).send(SLOT, about, async (client_request_id) => {
      asked = client_request_id
      studio.set({ still: { ...NOTHING_YET, id: asked, since: Date.now() } })
      try {
        return await studio.request(
          'videos/shot-still',
          { ...order, client_request_id },
          { takesLong: true, read: readStill },
        )
      } catch (failure) {
        // The answer may be lost while the picture is on its way.
        return await statusOf(studio, asked).catch(() => Promise.reject(failure))
      }
    })
    settle(studio, asked, status)
  } catch (failure) {
    await catchUp(failure)
    const fault =
      messageOf(failure) || 'No still preview request was verified. The video is unchanged.'
    const { still } = studio.getState()
    if (!asked) studio.set({ still: { ...NOTHING_YET, id: '', since: null, fault } })
    else if (still?.id === asked) change(studio, { since: null, fault })
  }
}

const NOTHING_YET = { file: null, words: '', fault: '', misses: 0, role: null }

const statusOf = (studio: VideoStudioCore, id: string, signal?: AbortSignal) =>
  studio.request(path`videos/shot-still/${id}`, null, {
    read: readStill,
    ...(signal && { signal }),
  })

/** Looks how far it is. */
export async function followStill(studio: VideoStudioCore, signal: AbortSignal): Promise<void> {
  const { still } = studio.getState()
  if (!still?.since) return
  try {
    settle(studio, still.id, await statusOf(studio, still.id, signal))
  } catch (failure) {
    const now = studio.getState().still
    if (now?.id === still.id && !signal.aborted) {
      const misses = now.misses + 1
      change(studio, { misses, fault: misses < SEVERAL ? now.fault : UNREACHED })
    }
    throw failure
  }
}

const SEVERAL = 3
const UNREACHED =
  'The status check is unavailable. This same request is still being tracked; no second image request was sent.'

/** Nothing but failures for a minute: the editor can be used again, and the request can be repeated. */
export function letGoOfStill(studio: VideoStudioCore): void {
  if (studio.getState().still?.since)
    change(studio, {
      since: null,
      fault:
        'Nothing can be learned of this image request at the moment. Generate still preview asks for the same image again, as long as you change nothing.',
    })
}

/** Follows from what the service says, unless it comes too late for what is on view. */
function settle(studio: VideoStudioCore, id: string, status: StillStatus): void {
  const { still } = studio.getState()
  // What comes after the picture is an earlier look at the same request.
  if (still?.id !== id || still.file !== null) return
  const { file_id, message } = status
  switch (status.status) {
    case 'completed':
      if (!file_id) return
      idsOf(studio).release(SLOT)
      change(studio, { since: null, file: file_id, words: message, fault: '', misses: 0 })
      return
    case 'failed':
    case 'uncertain':
      idsOf(studio).release(SLOT)
      change(studio, { since: null, fault: faultOf(status) })
      return
    case 'delayed':
      change(studio, {
        misses: 0,
        fault: message || 'The same image request is still being checked. No new request was sent.',
      })
      return
    default:
      change(studio, { misses: 0, fault: '' })
  }
}

const faultOf = ({ status, message }: StillStatus): string =>
  `${message || 'The still preview did not complete. The video is unchanged.'}${status === 'uncertain' ? ANOTHER : ''}`

const ANOTHER =
  ' If you click Generate again, that starts a separate image request; first check My Files for the previous result.'

function change(studio: VideoStudioCore, update: Partial<StillPreview>): void {
  const { still } = studio.getState()
  if (still) studio.set({ still: { ...still, ...update } })
}
