/*
 * Shows the daily briefing as a collapsible card with a dismiss button and a button that sends the
 * briefing's prompt to the chat. Dismissing hides the card immediately through local state, then
 * tells the server, and finally marks the section in the dashboard's store. If the request fails,
 * the local state is undone and the card returns. Sending the prompt goes through the action
 * runner, which supplies the busy state and the error text.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Button, ActionError } from '../../../kit/ui/index.ts'
import { PlainList } from '../../../kit/ui/lists/PlainList.tsx'
import { createHttpClient } from '../../../lib/http.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useHome } from '../../useHome.ts'
import { getDashboardSection } from '../records.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { joinWithMiddleDots, formatShortTime } from '../labels.ts'

const request = createHttpClient({
  sendsXhrHeader: true,
  fallbackMessage: 'The briefing could not be dismissed.',
})

/**
 * Links the toggle to the collapsible body through `aria-controls`. The id is fixed, so only one
 * such card may be on the page at a time.
 */
const BODY_ID = 'quorvin-dashboard-briefing'

/** Card with today's priorities. It is collapsed until the user opens it. */
export function BriefingCard() {
  const { dashboard, host } = useHome()
  const briefing = useDashboardSection('briefing')
  const [isOpen, setOpen] = useState(false)
  // Holds the key instead of a boolean, so that dismissing one briefing does not hide the next
  // one, which arrives with a different key.
  const [dismissedKey, setDismissedKey] = useState<string | null>(null)
  // Used only for sending the prompt. `dismissBriefing` handles its own failure, so its errors do
  // not appear in the card.
  const { run, busy, error } = useActionRunner()
  const { key, title, intro, items, generated_at, action_prompt } = briefing
  // The check for `key` matters because `dismissedKey` starts as null: a briefing whose key is
  // null would otherwise equal it and never be shown.
  if (!title || briefing.dismissed || (key && dismissedKey === key)) return null

  async function dismissBriefing() {
    // Hides the card before the request is sent, so the user does not wait for the server.
    setDismissedKey(key)
    try {
      await request('/api/dashboard/briefing/dismiss', {
        method: 'PUT',
        json: { briefing_key: key },
      })
      // Mark the briefing as dismissed in the dashboard's store as well, because this component can
      // be remounted before the next refresh.
      const currentBriefing = getDashboardSection(dashboard.getState().sections, 'briefing')
      // The section is read again after the request, because a newer briefing may have replaced
      // this one in the meantime. Marking it without comparing the keys would dismiss a briefing
      // that the user has not seen.
      if (currentBriefing.key === key)
        dashboard.setSection('briefing', { ...currentBriefing, dismissed: true })
    } catch {
      // If dismissing the briefing fails, show it again. This makes an error message unnecessary.
      setDismissedKey((current) => (current === key ? null : current))
    }
  }

  // The label below counts the items that are shown, not all that exist: with 5 items, the card
  // lists 3 and says 3 priorities.
  const topItems = items.slice(0, 3)
  const countLabel =
    topItems.length > 0
      ? formatCountWithNoun(topItems.length, 'priority', 'priorities')
      : 'Summary available'
  const updatedTime = formatShortTime(generated_at)
  return (
    <section className="qv-briefing qv-shape-container">
      <button
        type="button"
        data-qv-shape-preserve="dashboard-briefing-toggle"
        aria-expanded={isOpen}
        aria-controls={BODY_ID}
        onClick={() => setOpen(!isOpen)}
      >
        <UiIcon name="file" />
        <b>{title}</b>
        <span>{joinWithMiddleDots(countLabel, updatedTime && `Updated ${updatedTime}`)}</span>
        <ChevronDown size={18} aria-hidden="true" />
      </button>
      <AnimatedCollapse id={BODY_ID} open={isOpen}>
        <div className="qv-briefing-body">
          {intro && <p>{intro}</p>}
          {topItems.length > 0 && (
            <PlainList>
              {topItems.map((item, index) => (
                <li key={index}>
                  <b>{item.title}</b>
                  {item.reason && <span>{item.reason}</span>}
                </li>
              ))}
            </PlainList>
          )}
          <ActionError>{error}</ActionError>
          <footer>
            {key && (
              <Button size="small" tone="quiet" onClick={() => void dismissBriefing()}>
                Dismiss
              </Button>
            )}
            {action_prompt && (
              <Button
                size="small"
                busy={busy}
                onClick={() => void run('send', () => host.sendMessage(action_prompt))}
              >
                Full briefing in chat
              </Button>
            )}
          </footer>
        </div>
      </AnimatedCollapse>
    </section>
  )
}
