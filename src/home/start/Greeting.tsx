import { useClock, useSession } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { DashboardSettingsButton } from '../DashboardSettingsButton.tsx'
import { useHome } from '../useHome.ts'
import {
  getPreferredOrFirstName,
  getGreeting,
  formatWeekdayAndDate,
  formatShortWeekdayAndDate,
} from './greeting.ts'

interface GreetingProps {
  size: 'full' | 'line'
  canConfigure: boolean
}

/**
 * Greeting with the current date. Both update automatically, because the page can stay open for
 * days.
 */
export function Greeting({ size, canConfigure }: GreetingProps) {
  const { configure } = useHome()
  const name = useSession(getPreferredOrFirstName)
  const { greeting, day } = useClock(60_000, (time) => {
    const now = new Date(time)
    return {
      greeting: getGreeting(name, now),
      day: size === 'full' ? formatWeekdayAndDate(now) : formatShortWeekdayAndDate(now),
    }
  })
  return (
    <header className="qv-greeting" data-size={size}>
      <UiIcon name="settings" />
      <h1>{greeting}</h1>
      <p>
        {day}
        {canConfigure && <DashboardSettingsButton isInline onClick={configure} />}
      </p>
    </header>
  )
}
