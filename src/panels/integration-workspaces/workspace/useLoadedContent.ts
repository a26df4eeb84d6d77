import { useState } from 'react'
import type { Thread, WorkspaceRecord, WorkspaceRequests } from './records.ts'

interface LoadedContent {
  dataVersion: string
  details: Record<string, Partial<WorkspaceRecord>>
  threads: Record<string, Thread>
}

const NO_CONTENT: LoadedContent = { dataVersion: '', details: {}, threads: {} }

interface LoadedContentOptions {
  requests: WorkspaceRequests
  /** ID of the open view. */
  scope: string
  /**
   * Identifies the version of the displayed records. When it changes, the loaded content is outdated
   * and no longer displayed.
   */
  dataVersion: string
  runIfIdle: (name: string, work: () => Promise<unknown>) => Promise<unknown>
}

/** Loads and stores the details and message threads of single records. */
export function useLoadedContent(options: LoadedContentOptions) {
  const { requests, scope, dataVersion, runIfIdle } = options
  const [loadedContent, setLoadedContent] = useState<LoadedContent>({ ...NO_CONTENT, dataVersion })
  const { details, threads } = getContentOfVersion(loadedContent, dataVersion)

  /**
   * Stores a response. If the records have been reloaded since the request, it isn't displayed. It
   * never replaces the response to a later request, because only one request can run at a time.
   */
  const addContent = (versionWhenRequested: string, newContent: Partial<LoadedContent>) =>
    setLoadedContent((current) => {
      const content = getContentOfVersion(current, versionWhenRequested)
      return {
        dataVersion: versionWhenRequested,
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
      runIfIdle(`details ${id}`, async () => {
        const recordDetails = await requests.loadDetails(id, scope)
        addContent(dataVersion, { details: { [id]: recordDetails } })
      }),
    loadThread: ({ id }: WorkspaceRecord) =>
      runIfIdle(`thread ${id}`, async () => {
        const thread = await requests.loadThread(id, scope)
        addContent(dataVersion, { threads: { [id]: thread } })
      }),
  }
}

const getContentOfVersion = (content: LoadedContent, dataVersion: string) =>
  content.dataVersion === dataVersion ? content : NO_CONTENT
