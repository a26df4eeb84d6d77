import { catchUp } from '../../../kit/data/shownLists.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { createRetryIds } from '../../../lib/retryIds.ts'
import { creativesApi } from '../../api.ts'
import type { StudioCore } from '../../panel/createStudio.ts'

/**
 * Carries out what takes the service's time; nothing else begins meanwhile. Fields stay open, unless it
 * `replaces` what is edited. Tells why it has failed.
 */
export async function work(
  studio: StudioCore,
  run: (isCurrent: () => boolean) => Promise<void>,
  { replaces = false } = {},
): Promise<boolean> {
  const { design, tell } = studio
  if (studio.isBusy()) return false
  design.settle()
  const isCurrent = design.latest.take()
  const end = () => {
    if (!isCurrent()) return
    studio.report('Designs', { busy: false })
    design.rest(false)
  }
  studio.report('Designs', { busy: true })
  design.rest(replaces)
  try {
    await run(isCurrent)
    return isCurrent()
  } catch (failure) {
    end()
    await catchUp(failure)
    if (isCurrent()) tell(messageOf(failure), 'error')
    return false
  } finally {
    end()
  }
}

const ids = createRetryIds()

interface Write<Answer> {
  path: string
  body: object
  /** What makes it the same write: by default all that is sent. Leave versions out. */
  about?: unknown
  /** Throws for what is no answer: then the next press repeats the same request. */
  read: (answer: object) => Answer
}

/** A write that a press after a lost answer repeats, in place of writing a second time. */
export const writeOnce = <Answer>({ path, body, about = body, read }: Write<Answer>) =>
  ids.send(path, about, async (client_request_id) =>
    read(await creativesApi(path, { ...body, client_request_id })),
  )
