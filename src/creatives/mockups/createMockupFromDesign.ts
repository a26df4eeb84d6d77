import { runAndTrackWork } from '../../kit/data/index.ts'
import { loadDesign } from '../designs/session/designRequests.ts'
import { createRequestIdStore } from '../requestIds.ts'
import { sendWrite } from '../writes.ts'
import { buildMockupWrite, type ChatContext, type DesignRevision } from './mockupWrites.ts'

/**
 * The IDs of the requests for the first mockup of each design. Generating it costs money, so the
 * same request keeps its ID, and the service then returns the existing mockup.
 */
const requestIds = createRequestIdStore('mockups')

/**
 * Generates a clickable mockup from a saved design. If this revision of the design already has one,
 * returns that mockup instead, unless it was archived:
 *
 * create → create: returns the first mockup again
 * create → archive the mockup → create: generates another one
 */
export const createMockupFromDesign = (
  { id, revision }: DesignRevision,
  title: string,
  chat: ChatContext,
) =>
  runAndTrackWork(getMockupCreationKey(id), async () => {
    const requestName = `${id}`
    const wasRequestedBefore = requestIds.has(requestName)
    const write = buildMockupWrite(
      {
        document: { title },
        prototype_request: { action: 'generate', source_design_id: id, source_revision: revision },
      },
      chat,
    )
    const getExistingOrNewMockup = () =>
      requestIds.send(requestName, revision, (requestId) => sendWrite(write, requestId))

    const mockup = await getExistingOrNewMockup()
    const isArchived = wasRequestedBefore && (await isMockupArchived(mockup.design))
    if (!isArchived) return mockup
    // The service returns the archived mockup for as long as the request has the same ID.
    requestIds.release(requestName)
    return getExistingOrNewMockup()
  })

/**
 * Returns whether the mockup is archived, or false if it can't be loaded. In that case, the user
 * sees the error when the mockup opens.
 */
const isMockupArchived = ({ id }: DesignRevision): Promise<boolean> =>
  loadDesign(id).then(
    ({ archived }) => archived,
    () => false,
  )

/**
 * Returns the name under which creating a mockup from a design is tracked while it's running. The
 * mockup has no ID yet, so the name contains the ID of the design.
 */
export const getMockupCreationKey = (designId: number) => `new mockup ${designId}` as const

export const isMockupCreationKey = (key: string): boolean => key.startsWith('new mockup ')
