import {
  Briefcase,
  HandCoins,
  Megaphone,
  Palette,
  Repeat,
  TrendingUp,
  type LucideIcon,
} from 'lucide-react'
import { Card, Cards, CheckboxField, Hint, Notice, Section } from '../../../kit/ui/index.ts'
import { isToolTied, toggleTool, type ToolMenu } from '../../../lib/toolMenu.ts'
import type { Setup } from '../setup.ts'
import { goalsToToolPreferences, onboardingTools, TOOL_GOALS, type GoalKey } from '../toolGoals.ts'
import { ScreenHead } from './ScreenHead.tsx'

const ICONS: Record<GoalKey, LucideIcon> = {
  create: Palette,
  sell: TrendingUp,
  market: Megaphone,
  clients: Briefcase,
  money: HandCoins,
  repeat: Repeat,
}

/** Asks what the user wants to use the app for. */
export function GoalsScreen({ menu, choices, choose }: Setup) {
  if (!menu) return null
  const { goals } = choices.plan
  const tools = onboardingTools(menu)
  return (
    <>
      <ScreenHead title="How can Quorvin help you?">
        Choose what you hope to do. We’ll suggest a smaller starting menu, so it’s easier to find
        your way.
      </ScreenHead>
      <Cards>
        {TOOL_GOALS.map(({ key, label, tools: keys }) => {
          const Icon = ICONS[key]
          const helpful = tools.filter((tool) => keys.some((each) => each === tool.key))
          if (helpful.length === 0) return null
          const isChosen = goals.includes(key)
          const next = isChosen ? goals.filter((goal) => goal !== key) : [...goals, key]
          return (
            <Card
              key={key}
              lead={<Icon />}
              title={label}
              note={helpful.map((tool) => tool.label).join(' · ')}
              pressed={isChosen}
              onOpen={() =>
                choose({ plan: { goals: next, values: goalsToToolPreferences(menu, next) } })
              }
            />
          )
        })}
      </Cards>
      <Hint>
        Pick as many as you like. This organizes your menu; it doesn’t change your plan or
        permissions.
      </Hint>
      <WhoDecides menu={menu} />
    </>
  )
}

/** Suggests tools that match the user's goals. Each can be turned on or off. */
export function ToolsScreen({ menu, choices, choose, busy }: Setup) {
  if (!menu) return null
  const { goals, values } = choices.plan
  const suggested = goalsToToolPreferences(menu, goals)
  const tools = onboardingTools(menu)
  const isSuggested = ({ key }: { key: string }) => Boolean(suggested[key]) || Boolean(values[key])
  const others = tools.filter((tool) => !isSuggested(tool))
  const rows = (shown: typeof tools) => (
    <div className="qv-setup-tools">
      {shown.map(({ key, label }) => (
        <CheckboxField
          key={key}
          label={label}
          value={values[key] === true}
          disabled={busy || isToolTied(values, key)}
          help={isToolTied(values, key) && 'Required by Project Manager'}
          onChange={(isOn) => choose({ plan: { goals, values: toggleTool(values, key, isOn) } })}
        />
      ))}
    </div>
  )
  return (
    <>
      <ScreenHead title="Your tools, your starting point">
        Here’s a suggested menu based on your choices. Keep what you need now; you can show other
        available tools later.
      </ScreenHead>
      <Section title="Suggested for you" folds="never">
        {others.length < tools.length ? (
          rows(tools.filter(isSuggested))
        ) : (
          <p>
            Your everyday tools are ready. Go Back to choose additional interests, or add available
            tools below.
          </p>
        )}
      </Section>
      <Notice>
        <strong>Your essentials stay handy.</strong>
        <br />
        {menu.fixed_tools.join(' · ')}
      </Notice>
      {others.length > 0 && <Section title="Add other available tools">{rows(others)}</Section>}
      <WhoDecides menu={menu} />
    </>
  )
}

const WhoDecides = ({ menu }: { menu: ToolMenu }) => (
  <Hint>
    {menu.personal_menu
      ? 'These choices include only tools your account owner has made available to you.'
      : 'Change these choices later in Settings & Account → Customize Tools. Hiding a tool does not delete data or stop existing automations.'}
  </Hint>
)
