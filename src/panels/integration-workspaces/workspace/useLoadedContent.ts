import { useState } from 'react'
import type { WorkspaceRecord } from './records.ts'
import type { Thread, WorkspaceRequests } from './requests.ts'
import type { WorkspaceActionRunner } from './useWorkspaceActionRunner.ts'

interface LoadedContent {
  dataVersion: string
  details: Record<string, Partial<WorkspaceRecord>>
  threads: Record<string, Thread>
}

const NO_CONTENT: LoadedContent = { dataVersion: '', details: {}, threads: {} }

interface LoadedContentOptions {
  requests: WorkspaceRequests
  viewId: string
  /**
   * Identifies the version of the displayed records. When it changes, the loaded content is outdated
   * and no longer displayed.
   */
  dataVersion: string
  action: WorkspaceActionRunner
}

/** Loads and stores the details and message threads of single records. */
export function useLoadedContent(options: LoadedContentOptions) {
  const { requests, viewId, dataVersion, action } = options
  const [loadedContent, setLoadedContent] = useState<LoadedContent>({ ...NO_CONTENT, dataVersion })
  const { details, threads } = getContentOfVersion(loadedContent, dataVersion)

  /**
   * Stores a response with the version of the records for which it was requested. If the user has
   * opened another view since then, it's displayed when they return. It can't replace a newer
   * response, because `runIfIdle` only runs one request at a time.
   */
  const addContent = (requestedVersion: string, newContent: Partial<LoadedContent>) =>
    setLoadedContent((current) => {
      const content = getContentOfVersion(current, requestedVersion)
      return {
        dataVersion: requestedVersion,
        details: { ...content.details, ...newContent.details },
        threads: { ...content.threads, ...newContent.threads },
      }
    })

  return {
    /** The loaded details by record ID. */
    details,
    /** The loaded message threads by record ID. */
    threads,
    loadDetails: ({ id }: WorkspaceRecord) =>
      action.runIfIdle(`details ${id}`, async () => {
        const recordDetails = await requests.loadDetails(id, viewId)
        addContent(dataVersion, { details: { [id]: recordDetails } })
      }),
    loadThread: ({ id }: WorkspaceRecord) =>
      action.runIfIdle(`thread ${id}`, async () => {
        const thread = await requests.loadThread(id, viewId)
        addContent(dataVersion, { threads: { [id]: thread } })
      }),
  }
}

const getContentOfVersion = (content: LoadedContent, dataVersion: string) =>
  content.dataVersion === dataVersion ? content : NO_CONTENT
