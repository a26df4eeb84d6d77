/*
 * Renders the row of buttons above the dashboard, optionally preceded by a greeting and the date.
 * The buttons reach the rest of the application in three ways: an application event for the prompt
 * library, the `configure` callback for the settings, and the host for tutorials and help. The
 * quiet buttons set their tone and size after spreading the given props, so callers cannot
 * override these two.
 */
import { BookOpenText, CirclePlay } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useClock, useSession } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { getPreferredOrFirstName, getGreeting, formatWeekdayAndDate } from '../../start/greeting.ts'
import { useHome } from '../../useHome.ts'

/** The dashboard's buttons. With `hasGreeting`, the bar begins with a greeting in one line. */
export function DashboardToolbar({ hasGreeting }: { hasGreeting: boolean }) {
  // The quiet buttons below each need an `aria-label`, because their visible text can be hidden
  // and the icon alone gives them no name.
  const { host, configure } = useHome()
  return (
    <div className="qv-dashboard-bar">
      {hasGreeting && <GreetingWithDate />}
      <Button
        size="small"
        icon={<BookOpenText />}
        onClick={() => emitAppEvent('quorvin:open-prompt-library')}
      >
        Prompt Library
      </Button>
      <div>
        <QuietButton
          icon="settings"
          aria-label="Configure Dashboard"
          title="Configure Dashboard"
          onClick={configure}
        >
          Configure
        </QuietButton>
        <QuietButton
          icon={<CirclePlay />}
          aria-label="Open tutorials"
          title="Tutorials"
          onClick={() => host.open('tutorials')}
        >
          Tutorials
        </QuietButton>
        <QuietButton
          icon="help"
          aria-label="Open Help Guide"
          title="Help Guide"
          onClick={() => host.open('help')}
        >
          Help Guide
        </QuietButton>
      </div>
    </div>
  )
}

/** Button whose text is hidden on narrow screens, so that only its icon remains. */
const QuietButton = ({ children, ...rest }: ComponentProps<typeof Button>) => (
  <Button {...rest} tone="quiet" size="small">
    <span>{children}</span>
  </Button>
)

function GreetingWithDate() {
  // The selector is passed directly, so this component receives just the name from the session.
  const name = useSession(getPreferredOrFirstName)
  // The greeting and the day are derived from the same `time`, so they cannot disagree around
  // midnight. Deriving them from the clock lets both change while the dashboard stays open.
  const words = useClock(60_000, (time) => {
    const now = new Date(time)
    return { greeting: getGreeting(name, now), day: formatWeekdayAndDate(now) }
  })
  return (
    <h1>
      <UiIcon name="settings" />
      <span>
        {words.greeting} <small>{words.day}</small>
      </span>
    </h1>
  )
}
