/*
 * Renders the form for the custom persona, with buttons to select it, reset it and play its voice.
 * Two routes lead out of it. The field groups and presets call `change`, which merges their part
 * into the `custom_persona` draft, while selection, name mode and voice go through the shared
 * persona actions under the id "custom". The edited persona then comes back as a prop, so the
 * component holds no state of its own.
 */
import { memo, useCallback } from 'react'
import { Badge, Button, confirmAction, Section } from '../../kit/ui/index.ts'
import type { PersonaNameMode } from '../../lib/persona.ts'
import type { SettingsFormActions } from '../account/useSettingsFormActions.ts'
import { CUSTOM_PERSONA_DEFAULTS, type CustomPersona } from './customPersona.ts'
import { getPersonaAvatarPath, type PersonaOptionLists } from './personaOptions.ts'
import { PersonaPortrait, type PersonaActions } from './PersonaCard.tsx'
import { PersonaNameSelect } from './PersonaNameSelect.tsx'
import { VoiceButton, type VoiceState } from './VoiceButton.tsx'
import { PersonalityPresets } from './PersonalityPresets.tsx'
import {
  IdentityFields,
  SupportFields,
  CommunicationFields,
  ReactionFields,
} from './customPersonaFields.tsx'

interface CustomPersonaEditorProps {
  persona: CustomPersona
  options: PersonaOptionLists
  formActions: SettingsFormActions
  nameMode: PersonaNameMode
  selected: boolean
  voice: VoiceState
  /**
   * The same object that the predefined cards get, so the calls here have to pass "custom" as the
   * id.
   */
  actions: PersonaActions
}

/** Editor for the account's custom persona. Each account has only one. */
export const CustomPersonaEditor = memo(function CustomPersonaEditor(
  props: CustomPersonaEditorProps,
) {
  const {
    persona,
    options,
    formActions,
    nameMode,
    selected,
    voice,
    actions: personaActions,
  } = props
  // Each field group sends only what it changes, such as `{ nickname: 'Max' }`, and the rest is
  // copied from the form's latest draft. Copying from the `persona` prop instead could undo an
  // edit made since the last render. It would also create a new function on each edit, whereas
  // this one stays the same as long as `formActions` does.
  const change = useCallback(
    (part: Partial<CustomPersona>) =>
      formActions.change({
        custom_persona: { ...formActions.getValues().custom_persona, ...part },
      }),
    [formActions],
  )
  // The fallback is only for display in the heading and the name choice. The draft keeps its empty
  // name, so the name field can be cleared.
  const name = persona.name || CUSTOM_PERSONA_DEFAULTS.name
  const confirmAndResetPersona = () => {
    // Resetting goes through `change` like any edit, so it replaces the fields that the defaults
    // contain and only affects the draft. Whether the persona is selected and its name mode are
    // stored outside `custom_persona` and stay as they are.
    const question =
      'Reset the custom persona draft to its neutral defaults? Save Changes is still required.'
    if (confirmAction(question)) change(CUSTOM_PERSONA_DEFAULTS)
  }
  // `data-selected` becomes undefined rather than false, because React would write "false" into
  // the attribute and a `[data-selected]` selector would still match.
  return (
    <section
      className="qv-persona-custom qv-shape-container"
      data-persona="custom"
      data-selected={selected || undefined}
      aria-label="Custom persona"
    >
      <header>
        <PersonaPortrait
          imagePath={getPersonaAvatarPath(persona.avatar)}
          name="Custom persona avatar"
        />
        <div>
          <h3>
            {name} <Badge>Custom persona</Badge>
          </h3>
          <p>
            Your one account-wide custom slot. Stock personas keep their own identity; their
            proactivity is adjustable above.
          </p>
        </div>
        <Button size="small" tone="quiet" onClick={confirmAndResetPersona}>
          Reset
        </Button>
        <Button
          size="small"
          tone={selected ? 'primary' : 'secondary'}
          aria-pressed={selected}
          onClick={() => personaActions.select('custom')}
        >
          {selected ? '✓ Active' : 'Use this persona'}
        </Button>
      </header>
      <footer>
        <VoiceButton state={voice} onToggle={() => personaActions.playVoice('custom')} />
        <PersonaNameSelect
          mode={nameMode}
          properName={name}
          nickname={persona.nickname}
          onChange={(mode) => personaActions.changeNameMode('custom', mode)}
        />
      </footer>
      <Section title="Personal flavor presets">
        <PersonalityPresets persona={persona} change={change} />
      </Section>
      <Section title="Identity & voice">
        <IdentityFields persona={persona} change={change} options={options} />
      </Section>
      <Section title="How should this persona support you?">
        <SupportFields persona={persona} change={change} options={options} />
      </Section>
      <Section title="Personality & communication">
        <CommunicationFields persona={persona} change={change} />
      </Section>
      <Section title="Reactions & individual flavor">
        <ReactionFields persona={persona} change={change} />
      </Section>
      <p>
        Quorvin’s honesty, safety, relationship boundaries, tool permissions, and memory privacy
        stay fixed. Industry knowledge, services, software, and regulated-domain context remain in{' '}
        <strong>Knowledge Focus</strong> and are not duplicated here.
      </p>
    </section>
  )
})
