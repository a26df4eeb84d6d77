import { toObjectOrEmpty, isObjectWithFields, type Fields } from '../../lib/read.ts'
import type { SectionQueue, SectionsToLoad } from './createSectionQueue.ts'

/**
 * The service's response to an update check: the user that the dashboard's data belongs to, and the
 * current version of each section.
 */
interface VersionReport {
  actor: unknown
  versions: Readonly<Record<string, unknown>>
}

export interface SectionLoaderPorts {
  /**
   * Sends a request. If it fails, rejects with an error that contains the response's HTTP `status`.
   */
  request(path: string, signal: AbortSignal): Promise<Fields>
  /**
   * Called with the sections that were loaded: all of them if `isFull` is true, or else only some.
   */
  apply(sections: Record<string, unknown>, isFull: boolean): void
  /** Removes the displayed sections, because they belong to another user or access was denied. */
  clear(): void
}

/**
 * Loads the queued sections, and those that have changed. For example, if version 1 of `email` and
 * `tasks` has been loaded and the service reports version 2 of `tasks`, it only requests `tasks`.
 */
export function createSectionLoader(queue: SectionQueue, ports: SectionLoaderPorts) {
  /** User and versions of the sections that have been loaded. */
  let loadedReport: VersionReport = { actor: null, versions: {} }

  async function loadQueuedAndChangedSections(signal: AbortSignal): Promise<void> {
    const queuedSections = queue.takeAll()
    const sectionsToLoad = await queueAgainIfFailed(
      queuedSections,
      findSectionsToLoad(queuedSections, signal),
    )
    await queueAgainIfFailed(sectionsToLoad, loadSections(sectionsToLoad, signal))
  }

  async function queueAgainIfFailed<Result>(sections: SectionsToLoad, request: Promise<Result>) {
    try {
      return await request
    } catch (error) {
      queue.add(sections)
      throw error
    }
  }

  /**
   * Returns the queued sections and those that have changed since they were loaded, or all sections
   * if another user has signed in.
   */
  async function findSectionsToLoad(
    queuedSections: SectionsToLoad,
    signal: AbortSignal,
  ): Promise<SectionsToLoad> {
    if (queuedSections === 'all') return 'all'
    const latestReport = parseVersionReport(await request('/api/dashboard/changes', signal))
    if (latestReport.actor !== loadedReport.actor) {
      ports.clear()
      return 'all'
    }
    const changedSections = Object.keys(latestReport.versions).filter(
      (name) => latestReport.versions[name] !== loadedReport.versions[name],
    )
    // Leave out queued sections that the service doesn't know.
    return [...new Set([...queuedSections, ...changedSections])].filter(
      (name) => name in latestReport.versions,
    )
  }

  async function loadSections(sectionsToLoad: SectionsToLoad, signal: AbortSignal) {
    if (sectionsToLoad.length === 0) return
    const path = `/api/dashboard/workspace${formatSectionsQuery(sectionsToLoad)}`
    const { _refresh, ...sections } = await request(path, signal)
    const report = parseVersionReport(_refresh)
    if (sectionsToLoad === 'all') {
      loadedReport = report
      ports.apply(sections, true)
    } else if (report.actor === loadedReport.actor) {
      // Only store the versions of these sections. If others have changed since the check, the next
      // check has to notice it.
      const newVersions = Object.fromEntries(
        sectionsToLoad.map((name) => [name, report.versions[name]]),
      )
      loadedReport = { ...report, versions: { ...loadedReport.versions, ...newVersions } }
      ports.apply(sections, false)
    } else {
      // Another user has signed in since `findSectionsToLoad` has checked this.
      ports.clear()
      queue.add('all')
    }
  }

  async function request(path: string, signal: AbortSignal) {
    const response = await ports.request(path, signal)
    // Ignore the response if the updates were stopped in the meantime.
    signal.throwIfAborted()
    return response
  }

  return { loadQueuedAndChangedSections }
}

const formatSectionsQuery = (sectionsToLoad: SectionsToLoad) =>
  sectionsToLoad === 'all'
    ? ''
    : `?${sectionsToLoad.map((name) => `sections[]=${encodeURIComponent(name)}`).join('&')}`

function parseVersionReport(value: unknown): VersionReport {
  const { actor, versions } = toObjectOrEmpty(value)
  if (!actor || !isObjectWithFields(versions))
    throw new Error('The response isn’t valid dashboard data.')
  return { actor, versions }
}
