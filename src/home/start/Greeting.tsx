import { useClock, useSession } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { DashboardSettingsButton } from '../DashboardSettingsButton.tsx'
import { useHome } from '../useHome.ts'
import { firstName, greetingFor, longDay, shortDay } from './greeting.ts'

interface GreetingProps {
  size: 'full' | 'line'
  canConfigure: boolean
}

/** Greeting with the current date. It updates itself, because the page can stay open for weeks. */
export function Greeting({ size, canConfigure }: GreetingProps) {
  const { configure } = useHome()
  const name = useSession(firstName)
  const { greeting, day } = useClock(60_000, (time) => {
    const now = new Date(time)
    return {
      greeting: greetingFor(name, now),
      day: size === 'full' ? longDay(now) : shortDay(now),
    }
  })
  return (
    <header className="qv-greeting" data-size={size}>
      <UiIcon name="settings" />
      <h1>{greeting}</h1>
      <p>
        {day}
        {canConfigure && <DashboardSettingsButton inline onClick={configure} />}
      </p>
    </header>
  )
}
