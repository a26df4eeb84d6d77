import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useHasBeenVisible } from '../../../kit/ui/index.ts'
import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { text } from '../../../lib/read.ts'
import { useDashboardModuleData } from '../useDashboardModuleData.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { readActivity, type EmailItem } from './records.ts'
import { getEmailModuleContent } from './getEmailModuleContent.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The server could not refresh email activity. Please try again.',
  unreachable: 'Could not refresh. Showing the last loaded activity.',
})

const TIMEOUT_MS = 15_000
const TIMED_OUT = 'The refresh took too long. Showing the last loaded activity; I’ll try again.'
const SIGNED_OUT = 'Your session has expired. Sign in again to refresh email activity.'

const NO_ACTIVITY =
  'The server did not return email activity. Please sign in again; if this continues, contact support.'

const ERROR_MESSAGES: Readonly<Record<number, string>> = {
  401: SIGNED_OUT,
  404: 'Email activity is unavailable on the server. Please contact support; reconnecting your inbox will not fix this.',
  419: SIGNED_OUT,
  429: 'Too many refresh requests. Please wait a minute and try again.',
}

async function loadEmailActivity(signal: AbortSignal) {
  const options = {
    signal,
    timeoutMs: TIMEOUT_MS,
    cache: 'no-store',
    unreadable: NO_ACTIVITY,
  } as const
  const response = await request('/api/dashboard/email-activity', options).catch(
    (failure: RequestError) => {
      const message = failure.kind === 'timeout' ? TIMED_OUT : ERROR_MESSAGES[failure.status]
      throw message ? createRefusedRequestError(message) : failure
    },
  )
  const hasActivity = Array.isArray(response['items']) && Array.isArray(response['accounts'])
  if (!hasActivity) throw createRefusedRequestError(NO_ACTIVITY)
  return readActivity(response)
}

const createRefusedRequestError = (text: string) => new RequestError(text, 'refused')

export type EmailActivityView = ReturnType<typeof useEmailActivity>

/**
 * Loads the user's priority emails while the dashboard's email module is visible. Also returns the
 * actions for them.
 */
export function useEmailActivity<Box extends HTMLElement>() {
  const section = useDashboardSection('email')
  const containerRef = useRef<Box>(null)
  const isInView = useRef(false)
  const isSeen = useHasBeenVisible(containerRef)
  const load = useDashboardModuleData('email-activity', 'email', loadEmailActivity, {
    when: isSeen,
    isNeeded: () => isInView.current && !document.hidden,
  })
  const reloadIfDue = useEffectEvent(load.reloadIfDue)
  useEffect(() => {
    if (!containerRef.current) return undefined
    const observer = new IntersectionObserver((entries) => {
      isInView.current = entries.at(-1)?.isIntersecting === true
      reloadIfDue()
    })
    observer.observe(containerRef.current)
    return () => observer.disconnect()
  }, [])

  const [displayOptions, setDisplayOptions] = useState({ showsAll: false, showsReviewed: false })
  const [actionStatus, setActionStatus] = useState('')
  const { run, busy, isBusy, getError: getActionError, clearError } = useActionRunner()

  async function refreshEmailActivity() {
    clearError()
    setActionStatus('Refreshing activity…')
    setActionStatus((await load.reload()) ? 'Activity refreshed.' : 'Refresh did not complete.')
  }

  async function toggleEmailReviewed(item: EmailItem) {
    // Ignore clicks while a message is being marked as reviewed, because only one can be saved at a
    // time.
    if (busy) return
    await run(String(item.id), async () => {
      setActionStatus('')
      const response = await saveToggledReviewState(item)
      load.setData((loadedActivity) => ({
        ...readActivity({ ...loadedActivity, ...response }),
        email: loadedActivity.email,
      }))
      setActionStatus(
        item.reviewed
          ? 'Returned to your attention list.'
          : 'Marked reviewed on your Dashboard. Your email is unchanged.',
      )
    })
  }

  return {
    ...getEmailModuleContent(section, load.data, load.error, displayOptions),
    containerRef,
    displayOptions,
    changeDisplayOptions: (change: Partial<typeof displayOptions>) =>
      setDisplayOptions({ ...displayOptions, ...change }),
    /** Progress or result of the user's last action, for example "Activity refreshed." */
    actionStatus,
    refresh: () => void refreshEmailActivity(),
    isRefreshing: load.refreshing,
    toggleReviewed: (item: EmailItem) => void toggleEmailReviewed(item),
    getItemError: (item: EmailItem) => getActionError(String(item.id)),
    /** Whether any email is being marked as reviewed. */
    isSaving: busy,
    isSavingItem: (item: EmailItem) => isBusy(String(item.id)),
  }
}

async function saveToggledReviewState({ id, reviewed }: EmailItem) {
  const fallback = 'Could not save the review. Refresh and try again.'
  const response = await request('/api/dashboard/email-activity/review', {
    method: 'PUT',
    json: { id, reviewed: !reviewed },
    timeoutMs: TIMEOUT_MS,
    fallbackMessage: fallback,
    unreachable: 'Could not confirm the review was saved. Refresh to check its status.',
  })
  if (!Array.isArray(response['items']))
    throw createRefusedRequestError(text(response['error']) || fallback)
  return response
}
