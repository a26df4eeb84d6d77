/*
 * Ends the setup with a recap of the choices, a switch for the guide and a few places to go next.
 * The recap turns the stored IDs into names by looking them up in the presets, templates and
 * models, with a general text for each ID that can't be found. Pressing an idea calls `finish`
 * with its target, whereas the switch only updates the choices.
 */
import { ArrowRight, CalendarDays, CheckCircle2, Mail, MessageCircle } from 'lucide-react'
import { Badge, CheckboxField, HintText, List, Row } from '../../../kit/ui/index.ts'
import { findPersona, THEME_PRESETS } from '../../../settings/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * `as const` keeps each `target` as a literal type, so `finish` receives 'chat', 'calendar' or
 * 'email' and not just any string.
 */
const IDEAS = [
  {
    target: 'chat',
    icon: <MessageCircle />,
    title: 'Start your first conversation',
    text: 'Try “Help me plan my day.”',
  },
  {
    target: 'calendar',
    icon: <CalendarDays />,
    title: 'Connect your calendar',
    text: 'Bring your schedule into Quorvin.',
  },
  {
    target: 'email',
    icon: <Mail />,
    title: 'Connect your email',
    text: 'Bring your inbox into Quorvin.',
  },
] as const

export function SetupCompleteScreen(setup: SetupScreenProps) {
  const { choices, choose, busy, isOwner, personaName, templates, models, finish } = setup
  const theme = THEME_PRESETS.find(({ id }) => id === choices.theme)
  // `isOwner` is undefined if the account couldn't be loaded.
  const isOtherUser = isOwner === false
  // The order of the badges is persona, theme, Dashboard, model. Other users get `personaName`,
  // because the persona is the account's and not their own choice. The theme needs `||` instead of
  // `??`: for other users the left side is false, which `??` would keep.
  const recap = [
    isOtherUser ? personaName : (findPersona(choices.persona)?.name ?? 'Your custom persona'),
    // Only owners can read the account's theme, so show a general text to other users.
    (!isOtherUser && theme?.name) || 'Your theme',
    templates.find(({ key }) => key === choices.template)?.label ?? 'Your Dashboard',
    models.list.find(({ id }) => id === choices.model)?.label ?? 'Your selected model',
  ]
  return (
    <>
      <CheckCircle2 className="qv-setup-done" aria-hidden />
      <ScreenHead title="You’re all set.">
        Your Quorvin workspace is ready. Start a conversation, or choose something to explore first.
      </ScreenHead>
      <div className="qv-setup-recap">
        {recap.map((choice) => (
          <Badge key={choice} tone="accent">
            {choice}
          </Badge>
        ))}
      </div>
      <CheckboxField
        label="Show my Getting Started Guide"
        help="Continue your checklist on the Dashboard. Your completed steps stay saved."
        value={choices.showsGuide}
        disabled={busy}
        onChange={(showsGuide) => choose({ showsGuide })}
      />
      <h4>A few good places to start</h4>
      <List>
        {IDEAS.map(({ target, icon, title, text }) => (
          <Row
            key={target}
            startContent={icon}
            title={title}
            note={text}
            endContent={<ArrowRight size={16} aria-hidden />}
            onOpen={() => {
              // Rows stay pressable while `busy` is true, so the check here keeps a press from
              // calling `finish` during that time.
              if (!busy) finish(target)
            }}
          />
        ))}
      </List>
      <HintText>
        No need to do everything now. You can adjust your setup in <strong>Account Settings</strong>{' '}
        whenever you like.
      </HintText>
    </>
  )
}
