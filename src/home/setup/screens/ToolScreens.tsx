/*
 * Covers two setup steps: users first pick goals, then adjust the tools suggested for them. Both
 * steps share `choices.toolPlan`, which holds the goals and the on/off values of the tools.
 * Changing a goal computes the values anew from all goals, whereas changing a single tool keeps
 * the goals and updates only the values. Neither step renders anything without an editable tool
 * menu.
 */
import {
  Briefcase,
  HandCoins,
  Megaphone,
  Palette,
  Repeat,
  TrendingUp,
  type LucideIcon,
} from 'lucide-react'
import { Card, Cards, CheckboxField, HintText, Notice, Section } from '../../../kit/ui/index.ts'
import { isToolRequired, toggleTool, type ToolMenu } from '../../../lib/toolMenu.ts'
import type { SetupScreenProps } from '../setup.ts'
import { goalsToToolPreferences, getUnlockedTools, TOOL_GOALS, type GoalKey } from '../toolGoals.ts'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * The `Record` type requires an icon for each `GoalKey`, so adding a goal without an icon is a
 * type error.
 */
const ICONS: Record<GoalKey, LucideIcon> = {
  create: Palette,
  sell: TrendingUp,
  market: Megaphone,
  clients: Briefcase,
  money: HandCoins,
  repeat: Repeat,
}

/** Setup step in which users select what they want to use the app for. */
export function GoalsScreen({ editableToolMenu, choices, choose }: SetupScreenProps) {
  if (!editableToolMenu) return null
  const { goals } = choices.toolPlan
  // Limits the goals to tools the user can actually have; the cards below name only these.
  const tools = getUnlockedTools(editableToolMenu)
  return (
    <>
      <ScreenHead title="How can Quorvin help you?">
        Choose what you hope to do. We’ll suggest a smaller starting menu, so it’s easier to find
        your way.
      </ScreenHead>
      <Cards>
        {TOOL_GOALS.map(({ key, label, tools: goalToolKeys }) => {
          const Icon = ICONS[key]
          // Filtering `tools` instead of looking up the goal's keys keeps the order of the menu
          // and drops keys that aren't unlocked.
          const goalTools = tools.filter((tool) =>
            goalToolKeys.some((toolKey) => toolKey === tool.key),
          )
          // A goal without any unlocked tool would have nothing to suggest, so it gets no card.
          if (goalTools.length === 0) return null
          const isChosen = goals.includes(key)
          // Pressing a card toggles its goal. With the goals create and sell, pressing sell leaves
          // create, and pressing money adds it at the end. A new array is built each time, so the
          // current choices aren't modified.
          const nextGoals = isChosen ? goals.filter((goal) => goal !== key) : [...goals, key]
          // The new values depend only on the menu and the goals. Changing a goal therefore
          // replaces any adjustments made to single tools in the next step.
          return (
            <Card
              key={key}
              startContent={<Icon />}
              title={label}
              note={goalTools.map((tool) => tool.label).join(' · ')}
              pressed={isChosen}
              onOpen={() =>
                choose({
                  toolPlan: {
                    goals: nextGoals,
                    values: goalsToToolPreferences(editableToolMenu, nextGoals),
                  },
                })
              }
            />
          )
        })}
      </Cards>
      <HintText>
        Pick as many as you like. This organizes your menu; it doesn’t change your plan or
        permissions.
      </HintText>
      <MenuHint menu={editableToolMenu} />
    </>
  )
}

/** Setup step that suggests tools for the selected goals. Users can turn each tool on or off. */
export function ToolSelectionScreen({ editableToolMenu, choices, choose, busy }: SetupScreenProps) {
  if (!editableToolMenu) return null
  const { goals, values: enabledTools } = choices.toolPlan
  // Computed again from the goals, because `enabledTools` may already contain the user's own
  // changes and no longer shows what was suggested.
  const suggested = goalsToToolPreferences(editableToolMenu, goals)
  const tools = getUnlockedTools(editableToolMenu)
  // A suggested tool stays in the upper section even after it is turned off, so its checkbox
  // doesn't jump away. A tool that wasn't suggested moves up when it is turned on and back down
  // when it is turned off.
  const isToolSuggestedOrSelected = ({ key }: { key: string }) =>
    Boolean(suggested[key]) || Boolean(enabledTools[key])
  // The exact opposite of the upper section's filter, so each unlocked tool appears in one section
  // only. If this list is as long as `tools`, nothing is suggested or selected, and a text
  // replaces the upper checkboxes.
  const otherTools = tools.filter((tool) => !isToolSuggestedOrSelected(tool))
  // Used for both sections, so that they follow the same rules. A tool that is required by the
  // current selection can't be turned off, and its help text says why. `toggleTool` receives all
  // values and not just the changed one, because its result replaces the whole set.
  const renderToolCheckboxes = (visibleTools: typeof tools) => (
    <div className="qv-setup-tools">
      {visibleTools.map(({ key, label }) => (
        <CheckboxField
          key={key}
          label={label}
          value={enabledTools[key] === true}
          disabled={busy || isToolRequired(enabledTools, key)}
          help={isToolRequired(enabledTools, key) && 'Required by Project Manager'}
          onChange={(isOn) =>
            choose({ toolPlan: { goals, values: toggleTool(enabledTools, key, isOn) } })
          }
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
      <Section title="Suggested for you" collapsible="never">
        {otherTools.length < tools.length ? (
          renderToolCheckboxes(tools.filter(isToolSuggestedOrSelected))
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
        {editableToolMenu.fixed_tools.join(' · ')}
      </Notice>
      {otherTools.length > 0 && (
        <Section title="Add other available tools">{renderToolCheckboxes(otherTools)}</Section>
      )}
      <MenuHint menu={editableToolMenu} />
    </>
  )
}

/**
 * A personal menu is limited by what the account owner allows, so its hint explains that limit
 * instead of pointing to the settings.
 */
const MenuHint = ({ menu }: { menu: ToolMenu }) => (
  <HintText>
    {menu.personal_menu
      ? 'These choices include only tools your account owner has made available to you.'
      : 'Change these choices later in Settings & Account → Customize Tools. Hiding a tool does not delete data or stop existing automations.'}
  </HintText>
)
