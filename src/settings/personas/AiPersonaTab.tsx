/*
 * Renders the tab where the owner picks a persona, listens to its voice, and sets its name mode
 * and proactivity. The current settings come in as props, and each edit goes out through
 * `formActions.change`, which leads to new props. The predefined cards and the custom editor share
 * one `actions` object and get their other state from `getPersonaCardProps`. The proactivity field
 * follows whichever persona is selected.
 */
import { useState } from 'react'
import { Cards, Section, SelectField, type useVoiceSamplePlayer } from '../../kit/ui/index.ts'
import { personaNameMode } from '../../lib/persona.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import type { SettingsFormActions } from '../account/useSettingsFormActions.ts'
import type { PersonaOptionLists } from './personaOptions.ts'
import { CustomPersonaEditor } from './CustomPersonaEditor.tsx'
import { PersonaCard, type PersonaActions } from './PersonaCard.tsx'
import {
  DEFAULT_PERSONA,
  PERSONAS,
  PROACTIVITY_LEVELS,
  normalizeProactivityLevel,
} from './personas.ts'
import { getPersonaNameOrNickname, buildVoiceSampleRequest } from './voiceSample.ts'
import type { VoiceState } from './VoiceButton.tsx'
import './personas.css'

interface AiPersonaTabProps {
  settings: AccountSettings
  options: PersonaOptionLists
  formActions: SettingsFormActions
  /**
   * `actions` keeps using the player and the `formActions` of the first render, so their functions
   * have to work for as long as the tab is mounted. The loading, playing and failed states are
   * read from the current player.
   */
  voicePlayer: ReturnType<typeof useVoiceSamplePlayer>
}

/** Lets the owner choose the assistant's persona: a predefined one or the account's custom one. */
export function AiPersonaTab({ settings, options, formActions, voicePlayer }: AiPersonaTabProps) {
  const {
    persona: selectedId,
    persona_name_preferences: namePreferences,
    persona_name_mode: defaultMode,
  } = settings
  // Keep the same object, so that a change doesn't re-render all persona cards.
  const [actions] = useState<PersonaActions>(() => ({
    select: (persona) => formActions.change({ persona }),
    changeNameMode(id, mode) {
      // Stop the voice sample, because it still contains the old name.
      voicePlayer.stop()
      // Read the preferences from the form, not from `namePreferences`: this function is created
      // once and would keep seeing the values of the first render. Changing persona A and then
      // persona B would then drop the choice for A.
      const { persona_name_preferences: preferences } = formActions.getValues()
      formActions.change({ persona_name_preferences: { ...preferences, [id]: mode } })
    },
    playVoice(id) {
      // Uses the form's current values, so the sample reflects edits that haven't been saved yet.
      // If no request can be built, the click does nothing.
      const sample = buildVoiceSampleRequest(formActions.getValues(), id)
      if (sample) voicePlayer.toggle(id, sample)
    },
  }))
  // Spread into separate props, so that `memo` compares each of them. Selecting another persona
  // changes `selected` for two ids only; the other cards get equal values and skip rendering.
  const getPersonaCardProps = (id: string) => ({
    nameMode: personaNameMode(namePreferences, id, defaultMode),
    selected: selectedId === id,
    voice: getVoiceSampleState(voicePlayer, id),
    actions,
  })
  return (
    <>
      <Section title="Persona guidance & proactivity" isCollapsedOnPhone hidesTitleFromAssistant>
        <div className="qv-persona-intro">
          <div>
            <h3>AI Persona</h3>
            <p>
              This isn’t just a voice change — each persona is a{' '}
              <strong>completely different personality</strong>.
            </p>
            <p>
              They have their own humor, communication style, cultural references, and professional
              background. Pick the one that feels like the coworker you’d actually want on your
              team.
            </p>
          </div>
          <ProactivitySelect settings={settings} formActions={formActions} />
        </div>
      </Section>
      <Cards size="wide">
        {PERSONAS.map((persona) => (
          <PersonaCard key={persona.id} persona={persona} {...getPersonaCardProps(persona.id)} />
        ))}
      </Cards>
      <CustomPersonaEditor
        persona={settings.custom_persona}
        options={options}
        formActions={formActions}
        {...getPersonaCardProps('custom')}
      />
    </>
  )
}

/** Returns the state of a persona's voice sample, or null if it isn't being played. */
function getVoiceSampleState(
  { loading, playing, failed }: AiPersonaTabProps['voicePlayer'],
  id: string,
): VoiceState {
  // The player holds one id per state. Loading and playing are checked before failed, so a new
  // attempt hides an earlier failure of the same persona.
  if (loading === id) return 'loading'
  if (playing === id) return 'playing'
  return failed === id ? 'failed' : null
}

interface ProactivitySelectProps {
  settings: AccountSettings
  formActions: SettingsFormActions
}

/** Field for how often the selected persona suggests next steps. Each persona has its own level. */
function ProactivitySelect({ settings, formActions }: ProactivitySelectProps) {
  const { custom_persona: custom, persona_proactivity: levels } = settings
  // Without a selection, the field shows and edits the level of the default persona, but doesn't
  // select it.
  const id = settings.persona || DEFAULT_PERSONA
  // The custom persona keeps its level in its own object, the others in a map by id. A persona
  // without an entry passes undefined, which the normalizing function has to turn into a level.
  const level = normalizeProactivityLevel(id === 'custom' ? custom.proactivity : levels[id])
  // Until the owner has selected a persona, the assistant is called Quorvin.
  const displayedPersonaName =
    (settings.persona && getPersonaNameOrNickname(settings, id)) || 'Quorvin'
  // Levels count from 1 but the array from 0: level 3 is labeled "3 — …" and takes its description
  // from index 2. A change copies the surrounding object first, so the levels of other personas,
  // or the other fields of the custom one, are kept.
  return (
    <SelectField
      className="qv-persona-proactivity qv-shape-container"
      label={`How proactive should ${displayedPersonaName} be?`}
      assistantFieldName="Persona proactivity"
      options={PROACTIVITY_LEVELS.map(({ label }, index) => ({
        value: index + 1,
        label: `${index + 1} — ${label}`,
      }))}
      value={level}
      onChange={(proactivity) =>
        formActions.change(
          id === 'custom'
            ? { custom_persona: { ...custom, proactivity } }
            : { persona_proactivity: { ...levels, [id]: proactivity } },
        )
      }
      help={
        <>
          <span>{PROACTIVITY_LEVELS[level - 1]?.description}</span> Saved separately for each
          persona when you choose Save Changes. Suggestions respect declined offers. Reminders and
          routines keep their own settings; actions still follow your permissions.
        </>
      }
    />
  )
}
