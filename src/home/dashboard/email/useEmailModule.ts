import { useEffect, useRef, useState, type RefObject } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useHasBeenVisible } from '../../../kit/ui/index.ts'
import { useDashboardModuleData } from '../useDashboardModuleData.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { DEFAULT_DISPLAY_OPTIONS, getEmailModuleContent } from './getEmailModuleContent.ts'
import { readActivity, type EmailActivity, type EmailItem } from './records.ts'
import { loadEmailActivity, toggleReviewed } from './requests.ts'

export type EmailModule = ReturnType<typeof useEmailModule>

/**
 * Returns what the dashboard's email module shows, and the actions for the user's priority emails.
 */
export function useEmailModule<Container extends HTMLElement>() {
  const section = useDashboardSection('email')
  const containerRef = useRef<Container>(null)
  const load = useLoadActivityWhileInView(containerRef)
  const [displayOptions, setDisplayOptions] = useState(DEFAULT_DISPLAY_OPTIONS)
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
      const response = await toggleReviewed(item)
      load.setData((loadedActivity) => mergeReviewResponse(loadedActivity, response))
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

/** Returns the loaded activity with the changes from marking a message as reviewed. */
const mergeReviewResponse = (
  loadedActivity: EmailActivity,
  response: Record<string, unknown>,
): EmailActivity => ({
  ...readActivity({ ...loadedActivity, ...response }),
  // This field contains the checks of the inboxes. Marking a message doesn't check them again.
  email: loadedActivity.email,
})

/**
 * Loads the activity once the module has come into view. Outdated activity only reloads while the
 * module is in view.
 */
function useLoadActivityWhileInView(containerRef: RefObject<HTMLElement | null>) {
  const isInView = useRef(false)
  const load = useDashboardModuleData('email-activity', loadEmailActivity, {
    reloadOnSection: 'email',
    isEnabled: useHasBeenVisible(containerRef),
    canReloadNow: () => isInView.current && !document.hidden,
  })
  const { reloadIfDue } = load
  useEffect(() => {
    if (!containerRef.current) return undefined
    const observer = new IntersectionObserver((entries) => {
      isInView.current = entries.at(-1)?.isIntersecting === true
      reloadIfDue()
    })
    observer.observe(containerRef.current)
    return () => observer.disconnect()
  }, [containerRef, reloadIfDue])
  return load
}
