import { shortenText } from '../../../lib/text.ts'
import type { ActivityEntry } from '../records.ts'

const WORKING = 'Working on your request…'

/** Describes in one line what the assistant is doing, without URLs and raw numbers. */
export function progressStatusText(entry: ActivityEntry | null): string {
  if (!entry) return WORKING
  const tool = toLowerCaseText(entry.toolName)
  const category = toLowerCaseText(entry.category)
  const status = entry.status.trim()
  if (entry.displayStatus) return entry.displayStatus
  if (tool === 'web.fetch') return 'Reviewing a relevant source…'
  if (tool === 'web.search' || category === 'web_research')
    return toLowerCaseText(entry.state) === 'completed'
      ? 'Reviewing the most relevant results…'
      : 'Searching the web…'
  if (/inbox|email/.test(tool) || category === 'email') return 'Checking your email…'
  if (tool.includes('calendar') || category === 'calendar') return 'Checking your calendar…'
  if (/file|document/.test(tool) || category === 'document') return 'Reviewing your documents…'
  if (category === 'acknowledgement') return status || 'Giving that some thought.'
  if (category === 'routing') return 'Choosing the right workflow…'
  if (/https?:\/\/|www\./.test(status)) return 'Reviewing the relevant information…'
  if (/(resource|source|site|search)\(e?s\)/.test(status)) return 'Checking the relevant sources…'
  if (status.length > 112) return `${shortenText(status, 109).trimEnd()}…`
  return status || WORKING
}

/** Returns the text that is read aloud for a progress step. Null for technical steps. */
export function activityStatusLine(entry: ActivityEntry | null): string | null {
  const isTechnicalStep =
    toLowerCaseText(entry?.toolName) === 'web.fetch' ||
    toLowerCaseText(entry?.category) === 'routing'
  return entry && !isTechnicalStep ? progressStatusText(entry) : null
}

const toLowerCaseText = (text: string | null | undefined) => (text ?? '').toLowerCase()
