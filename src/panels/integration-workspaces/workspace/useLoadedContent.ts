import { useState } from 'react'
import type { Thread, WorkspaceRecord } from './records.ts'

interface LoadedContent {
  dataVersion: string
  records: Record<string, Partial<WorkspaceRecord>>
  threads: Record<string, Thread>
}

const NO_CONTENT: LoadedContent = { dataVersion: '', records: {}, threads: {} }

/**
 * Stores the details and message threads that were loaded for single records. `dataVersion`
 * identifies the version of the displayed records. When it changes, the content is outdated and
 * discarded.
 */
export function useLoadedContent(dataVersion: string) {
  const [loadedContent, setLoadedContent] = useState<LoadedContent>({ ...NO_CONTENT, dataVersion })
  const getContentOfVersion = (content: LoadedContent) =>
    content.dataVersion === dataVersion ? content : NO_CONTENT
  const { records, threads } = getContentOfVersion(loadedContent)
  return {
    records,
    threads,
    /**
     * Stores content that was requested in this render. If the records have been reloaded since,
     * it belongs to an outdated version and isn't displayed.
     */
    addContent: (newContent: Partial<LoadedContent>) =>
      setLoadedContent((current) => {
        const content = getContentOfVersion(current)
        return {
          dataVersion,
          records: { ...content.records, ...newContent.records },
          threads: { ...content.threads, ...newContent.threads },
        }
      }),
  }
}
