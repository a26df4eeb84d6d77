import { createHttpClient } from '../../../lib/http.ts'
import { formatLocalIsoDate } from '../../../lib/time.ts'
import type { Step } from '../steps.ts'

const request = createHttpClient({ fallbackMessage: 'The visit could not be reported.' })

/**
 * Features that this version of the app supports. The service only uses those that are listed here.
 */
const CAPABILITIES = [
  'feature_greetings_v1',
  'workspace_navigation_v1',
  'email_inbox_v1',
  'calendar_workspace_v1',
  'integration_workspace_v1',
  'integration_workspace_v2',
  'integration_workspace_v3',
  'integration_workspace_v4',
  'integration_workspace_v5',
  'zoho_people_workspace_v1',
]

/**
 * Reports once a day that the app is in use. A failed report is repeated the next time the page
 * becomes visible.
 */
export const reportVisits: Step = () => {
  let reportedOn = ''
  const reportDailyVisit = () => {
    const today = formatLocalIsoDate(new Date())
    if (document.hidden || today === reportedOn) return
    reportedOn = today
    const json = { capabilities: CAPABILITIES }
    request('/api/workspace/visit', { method: 'POST', json, read: 'response' }).catch(() => {
      // Report again after a failure, unless a new day has begun and was already reported in the
      // meantime.
      if (reportedOn === today) reportedOn = ''
    })
  }
  reportDailyVisit()
  document.addEventListener('visibilitychange', reportDailyVisit)
  return () => document.removeEventListener('visibilitychange', reportDailyVisit)
}
