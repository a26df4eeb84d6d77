import { useRef, useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { IconButton, Popover, ToggleRow } from '../../../kit/ui/index.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import type { NotificationPreferences } from '../records.ts'
import { loadNotificationPreferences, saveNotificationPreferences } from '../requests.ts'
import { useMarket } from '../useMarket.ts'

/** Button and popover with the settings for notifications about finished research. */
export function ResearchNotificationSettings() {
  const market = useMarket()
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const load = useLoad(['market notifications'], async () => {
    const preferences = await loadNotificationPreferences()
    market.applyPreferences(preferences)
    return preferences
  })
  const action = useActionRunner()
  const [isSaved, setSaved] = useState(false)
  const [runInSequence] = useState(() => createConcurrencyLimiter(1))
  // Needed because a queued save still has the `load.data` from before the previous save.
  const latestPreferences = useRef<Partial<NotificationPreferences>>({})
  /**
   * Saves a notification setting. Each request contains all settings, so requests are sent one
   * after the other. Otherwise, a request could undo a change that is still being saved.
   */
  const savePreferences = (change: Partial<NotificationPreferences>) =>
    action.run(Object.keys(change).join(), 'Completion notifications', () =>
      runInSequence(async () => {
        const saved = await saveNotificationPreferences({
          ...load.data,
          ...latestPreferences.current,
          ...change,
        })
        latestPreferences.current = saved
        load.setData(() => saved)
        setSaved(true)
      }),
    )
  function getSaveStatusText() {
    if (action.busy) return 'Saving…'
    if (action.error) return 'Could not save notification settings. Please try again.'
    if (load.error) return 'Could not load notification settings. Reopen the panel to retry.'
    if (!load.data) return 'Loading settings…'
    return isSaved ? 'Saved for new research.' : 'Changes save automatically for new research.'
  }
  return (
    <>
      <IconButton
        ref={setButton}
        icon="bell"
        label="Completion notifications"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Popover
          anchor={button}
          align="end"
          role="dialog"
          aria-label="Completion notifications"
          className="qv-market-notifications"
          onClose={() => setOpen(false)}
        >
          <h3>Completion notifications</h3>
          <p>
            Research keeps running after you close this panel. We’ll notify you in the Bell when it
            finishes.
          </p>
          <ToggleRow
            // Don't disable the switches during a save, because a disabled element loses the focus.
            disabled={!load.data}
            label="Email me"
            help="Send a completion email."
            value={load.data?.email_enabled ?? false}
            onChange={(email_enabled) => void savePreferences({ email_enabled })}
          />
          <ToggleRow
            disabled={!load.data}
            label="Notify my devices"
            help="Requires device notifications to be enabled."
            value={load.data?.push_enabled ?? false}
            onChange={(push_enabled) => void savePreferences({ push_enabled })}
          />
          <small role="status">{getSaveStatusText()}</small>
        </Popover>
      )}
    </>
  )
}
