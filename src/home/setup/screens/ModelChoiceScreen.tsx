/*
 * Lets the user pick a starting model, either roughly through a tier card or exactly through the
 * field below the cards. Both controls write the same value, `choices.model`, and the pressed tier
 * is worked out from that model instead of being stored. Loading and error states replace only the
 * cards and the field, while the notice, the button for the default model and the help sections
 * are shown in each state.
 */
import { Gem, Lightbulb, Zap } from 'lucide-react'
import {
  Button,
  Card,
  Cards,
  HintText,
  Notice,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * Each `group` must equal the `group` value of the models it stands for, because the cards and the
 * models are matched by this string. Cards appear in the order of this list. A null `note` leaves
 * out the hint inside the card.
 */
const TIERS = [
  {
    group: 'speed',
    icon: <Zap />,
    title: 'Speed',
    text: 'Quick answers for everyday questions, drafts and lookups.',
    note: 'A good starting point',
  },
  {
    group: 'thinking',
    icon: <Lightbulb />,
    title: 'Thinking',
    text: 'More time for complex questions and multi-step problems.',
    note: 'Responses take longer',
  },
  {
    group: 'premium',
    icon: <Gem />,
    title: 'Premium',
    text: 'Advanced models for demanding work.',
    note: null,
  },
]

/**
 * Loading is checked before `problem`, so an error stays hidden while `isLoading` is true. The
 * error notice offers `reload` as its retry action.
 */
export function ModelChoiceScreen({ choices, choose, models }: SetupScreenProps) {
  const { list, defaultModelId, notice, isLoading, problem, reload } = models
  // Undefined while the list doesn't contain the default model, in which case the heading leaves
  // out the sentence that names it.
  const defaultModel = list.find(({ id }) => id === defaultModelId)
  // The group links the two controls: it marks the pressed card and limits the field to models of
  // the same group. If the chosen model isn't in the list, this is undefined and no card is
  // pressed.
  const chosenGroup = list.find(({ id }) => id === choices.model)?.group
  return (
    <>
      <ScreenHead title="Choose Your Starting Model">
        {defaultModel && (
          <>
            Your default is <strong>{defaultModel.label}</strong>.{' '}
          </>
        )}
        Choose what fits your needs. You can switch models from the chat menu anytime.
      </ScreenHead>
      {isLoading ? (
        <p role="status">Loading your available models…</p>
      ) : problem ? (
        <Notice tone="error" onRetry={reload}>
          {problem}
        </Notice>
      ) : (
        <>
          <Cards className="qv-setup-tiers">
            {TIERS.map((tier) => {
              // Depends on the order of `list`, because the first model of a group is the tier's
              // fallback.
              const tierModels = list.filter((model) => model.group === tier.group)
              // Pressing a card has to select one specific model. The default model wins if it
              // belongs to this tier. For example, if a tier has models a and b and the default is
              // b, the card selects b; in a tier without the default, it selects the first model.
              const tierModel = tierModels.find(({ id }) => id === defaultModelId) ?? tierModels[0]
              // A tier without available models gets no card, since there would be no ID to pass
              // to `choose`.
              if (!tierModel) return null
              return (
                <Card
                  key={tier.group}
                  startContent={tier.icon}
                  title={tier.title}
                  note={tier.text}
                  pressed={chosenGroup === tier.group}
                  onOpen={() => choose({ model: tierModel.id })}
                >
                  {tier.note && <HintText>{tier.note}</HintText>}
                </Card>
              )
            })}
          </Cards>
          <SelectField
            id="qv-setup-model"
            label="Your starting model"
            options={list
              .filter((model) => model.group === chosenGroup)
              .map(({ id, label }) => ({
                value: id,
                label: id === defaultModelId ? `${label} · Default` : label,
              }))}
            value={choices.model}
            onChange={(model) => choose({ model })}
          />
        </>
      )}
      {notice && <HintText>{notice}</HintText>}
      {defaultModelId && choices.model !== defaultModelId && (
        <Button tone="quiet" size="small" onClick={() => choose({ model: defaultModelId })}>
          Not sure? Keep the recommended model.
        </Button>
      )}
      <Section title="Which model should I choose?">
        <p>
          Start with Speed for everyday help. Try Thinking when a task needs more careful analysis.
        </p>
      </Section>
      <Section title="What happens when I use voice?">
        <p>
          Quorvin uses your selected model for spoken answers, too. Complex requests and tools can
          take longer—sometimes a few minutes with Thinking models. You’ll see progress while
          Quorvin works.
        </p>
      </Section>
      <Notice>
        <strong>Always Quorvin.</strong>
        <br />
        The model powers the thinking. Your Quorvin personality, memory, tools and permissions stay
        with you.
      </Notice>
    </>
  )
}
