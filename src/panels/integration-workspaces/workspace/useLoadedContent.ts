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
  const getContentOfVersion = (content: LoadedContent) =>
    content.dataVersion === dataVersion ? content : NO_CONTENT
  const { details, threads } = getContentOfVersion(loadedContent)

  /**
   * Stores a response under the `dataVersion` from when it was requested. If the records have been
   * reloaded since, it isn't displayed.
   */
  const addContent = (newContent: Partial<LoadedContent>) =>
    setLoadedContent((current) => {
      const content = getContentOfVersion(current)
      return {
        dataVersion,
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
      runIfIdle(`details ${id}`, async () =>
        addContent({ details: { [id]: await requests.loadDetails(id, scope) } }),
      ),
    loadThread: ({ id }: WorkspaceRecord) =>
      runIfIdle(`thread ${id}`, async () =>
        addContent({ threads: { [id]: await requests.loadThread(id, scope) } }),
      ),
  }
}
