import { memo, useCallback, useState } from 'react'
import {
  Badge,
  Button,
  Chip,
  Chips,
  confirmAction,
  FieldGrid,
  FieldGroup,
  CommaSeparatedField,
  RangeField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../kit/ui/index.ts'
import type { PersonaNameMode } from '../../lib/persona.ts'
import { titleCaseKey } from '../../lib/text.ts'
import type { Edits } from '../account/useSettingsFormActions.ts'
import {
  AVATARS,
  CADENCES,
  CUSTOM_PERSONA_DEFAULTS,
  EXPLANATION_STYLES,
  matchFlavorPreset,
  METAPHOR_STYLES,
  getPersonaAvatarPath,
  PRONOUNS,
  REACTIONS,
  THINKING_STYLES,
  type CustomPersona,
  type PersonaOptionLists,
} from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'
import { PersonaPortrait, type PersonaActions } from './PersonaCard.tsx'
import { PersonaNameSelect } from './PersonaNameSelect.tsx'
import { VoiceButton, type VoiceState } from './VoiceButton.tsx'

interface CustomPersonaEditorProps {
  persona: CustomPersona
  options: PersonaOptionLists
  edits: Edits
  nameMode: PersonaNameMode
  selected: boolean
  voice: VoiceState
  actions: PersonaActions
}

/** Props that all sections of the persona editor have. */
interface PartProps {
  persona: CustomPersona
  change: (part: Partial<CustomPersona>) => void
}

/** Editor for the account's custom persona. Each account has only one. */
export const CustomPersonaEditor = memo(function CustomPersonaEditor(
  props: CustomPersonaEditorProps,
) {
  const { persona, options, edits, nameMode, selected, voice, actions } = props
  const change = useCallback(
    (part: Partial<CustomPersona>) =>
      edits.change({ custom_persona: { ...edits.getValues().custom_persona, ...part } }),
    [edits],
  )
  const name = persona.name || CUSTOM_PERSONA_DEFAULTS.name
  const confirmAndResetPersona = () => {
    const question =
      'Reset the custom persona draft to its neutral defaults? Save Changes is still required.'
    if (confirmAction(question)) change(CUSTOM_PERSONA_DEFAULTS)
  }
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
          onClick={() => actions.select('custom')}
        >
          {selected ? '✓ Active' : 'Use this persona'}
        </Button>
      </header>
      <footer>
        <VoiceButton state={voice} onToggle={() => actions.playVoice('custom')} />
        <PersonaNameSelect
          mode={nameMode}
          properName={name}
          nickname={persona.nickname}
          onChange={(mode) => actions.changeNameMode('custom', mode)}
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

function PersonalityPresets({ persona, change }: PartProps) {
  const matchingPresetId = matchFlavorPreset(persona)
  const { flavor_preset_id: savedPresetId } = persona
  const [choice, setChoice] = useState({ savedPresetId, id: matchingPresetId, isApplied: false })
  // If the persona was saved or reset, select the preset that it has now.
  if (choice.savedPresetId !== savedPresetId)
    setChoice({ savedPresetId, id: matchingPresetId, isApplied: false })
  const preset = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === choice.id)
  return (
    <>
      <p>
        Choose an optional starting personality. A preset fills the editable controls below as one
        coordinated starting point without changing the persona’s name, avatar, pronouns, voice,
        support role, Knowledge Focus, or Quorvin’s fixed boundaries. You can change any populated
        value afterward.
      </p>
      <div className="qv-settings-add">
        <SelectField
          label="Starting flavor"
          field="flavorPresetId"
          options={[
            { value: null, label: 'Choose a preset…' },
            ...PERSONA_FLAVOR_PRESETS.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={choice.id}
          onChange={(id) => setChoice({ savedPresetId, id, isApplied: false })}
        />
        <Button
          disabled={!preset}
          onClick={() => {
            if (!preset) return
            change({ ...preset.patch, flavor_preset_id: preset.id })
            setChoice({ savedPresetId: preset.id, id: preset.id, isApplied: true })
          }}
        >
          Apply preset
        </Button>
      </div>
      {preset && (
        <div className="qv-settings-guide qv-shape-container">
          <h4>{preset.name}</h4>
          <p>{preset.description}</p>
        </div>
      )}
      {preset && choice.isApplied && (
        <p className="qv-settings-saved" role="status">
          {preset.name} applied to this draft. Save Changes when you are ready.
        </p>
      )}
    </>
  )
}

type OptionsProps = PartProps & { options: PersonaOptionLists }

const IdentityFields = ({ persona, change, options }: OptionsProps) => (
  <FieldGrid columns={2}>
    <TextField
      label="Name"
      maxLength={60}
      field="config.name"
      value={persona.name}
      onChange={(name) => change({ name })}
    />
    <TextField
      label="Nickname (optional)"
      maxLength={30}
      field="config.nickname"
      value={persona.nickname}
      onChange={(nickname) => change({ nickname: nickname || null })}
    />
    <SelectField
      label="Avatar"
      field="config.avatar"
      options={AVATARS}
      value={persona.avatar}
      onChange={(avatar) => change({ avatar })}
    />
    <SelectField
      label="Pronouns"
      help="Choose how this persona should be referred to."
      field="config.pronouns"
      options={PRONOUNS}
      value={persona.pronouns}
      onChange={(pronouns) => change({ pronouns })}
    />
    <SelectField
      className="qv-field-wide"
      label="Voice"
      field="config.voice_key"
      options={Object.entries(options.voices).map(([value, { name, description }]) => ({
        value,
        label: `${name} — ${description}`,
      }))}
      value={persona.voice_key}
      onChange={(voice_key) => change({ voice_key })}
    />
  </FieldGrid>
)

const SupportFields = ({ persona, change, options }: OptionsProps) => (
  <>
    <FieldGrid columns={2}>
      <SelectField
        label="Primary role"
        field="config.primary_support_role"
        options={options.support_roles.map((value) => ({ value, label: titleCaseKey(value) }))}
        value={persona.primary_support_role}
        onChange={(primary_support_role) => change({ primary_support_role })}
      />
      {persona.primary_support_role === 'custom_role' && (
        <TextField
          label="Describe the role"
          maxLength={80}
          field="config.custom_support_role"
          value={persona.custom_support_role}
          onChange={(role) => change({ custom_support_role: role || null })}
        />
      )}
    </FieldGrid>
    <KeyChips
      label="Optional secondary roles (choose up to two)"
      keys={options.support_roles.filter(
        (role) => role !== persona.primary_support_role && role !== 'custom_role',
      )}
      limit={2}
      selectedKeys={persona.secondary_support_roles}
      onChange={(secondary_support_roles) => change({ secondary_support_roles })}
    />
    <KeyChips
      label="How should interactions feel? (choose up to three)"
      keys={options.interaction_styles}
      limit={3}
      selectedKeys={persona.interaction_styles}
      onChange={(interaction_styles) => change({ interaction_styles })}
    />
  </>
)

const COMMUNICATION_STYLES = [
  ['thinking_style', 'Thinking style', THINKING_STYLES],
  ['cadence', 'Cadence', CADENCES],
  ['explanation_style', 'Explanation style', EXPLANATION_STYLES],
  ['metaphor_style', 'Metaphor style', METAPHOR_STYLES],
] as const

type ChoicesProps = PartProps & { choices: typeof COMMUNICATION_STYLES | typeof REACTION_FIELDS }

const ChoiceFields = ({ persona, change, choices }: ChoicesProps) =>
  choices.map(([field, label, options]) => (
    <SelectField
      key={field}
      label={label}
      field="value"
      options={options}
      value={persona[field]}
      onChange={(value) => change({ [field]: value })}
    />
  ))

const SCALES = ['warmth', 'directness', 'formality', 'humor'] as const

const CommunicationFields = ({ persona, change }: PartProps) => (
  <>
    <p>
      Qualities and description add personality texture. Your selected role, interaction feel,
      sliders, and communication choices remain authoritative if any wording conflicts.
    </p>
    <CommaSeparatedField
      label="Personality qualities (up to five)"
      limit={5}
      rows={2}
      placeholder="Adaptable, thoughtful, practical"
      field="draft"
      value={persona.personality_adjectives}
      onChange={(personality_adjectives) => change({ personality_adjectives })}
    />
    <TextAreaField
      label="Personality description (optional)"
      maxLength={1200}
      placeholder="What should make this persona feel distinctive?"
      field="config.personality_description"
      value={persona.personality_description}
      onChange={(text) => change({ personality_description: text || null })}
    />
    <FieldGrid columns={2}>
      {SCALES.map((scale) => (
        <RangeField
          key={scale}
          label={titleCaseKey(scale)}
          min={1}
          max={5}
          format={(value) => `${value} / 5`}
          field="value"
          value={persona[scale]}
          onChange={(value) => change({ [scale]: value })}
        />
      ))}
      <ChoiceFields choices={COMMUNICATION_STYLES} persona={persona} change={change} />
    </FieldGrid>
  </>
)

const REACTION_FIELDS = [
  ['reaction_good_news', 'When news is good', REACTIONS],
  ['reaction_bad_news', 'When news is bad', REACTIONS],
  ['reaction_disagreement', 'When disagreeing', REACTIONS],
  ['reaction_uncertainty', 'When uncertain', REACTIONS],
] as const

/** Fields of the custom persona that can have several entries, which users separate with commas. */
const LISTS = [
  ['working_strengths', 'Working strengths (not subject-matter expertise; up to twelve)', 12],
  ['interests', 'Interests (up to twelve)', 12],
  ['values', 'Values (up to twelve)', 12],
] as const

const ReactionFields = ({ persona, change }: PartProps) => (
  <>
    <FieldGrid columns={2}>
      <ChoiceFields choices={REACTION_FIELDS} persona={persona} change={change} />
    </FieldGrid>
    <p>
      The reaction choices above are authoritative. The remaining fields add compatible preferences
      and texture; they do not override your roles, interaction feel, sliders, communication
      choices, or reactions.
    </p>
    {LISTS.map(([field, label, limit]) => (
      <CommaSeparatedField
        key={field}
        label={label}
        limit={limit}
        rows={2}
        placeholder="Comma separated"
        field="draft"
        value={persona[field]}
        onChange={(list) => change({ [field]: list })}
      />
    ))}
    <TextAreaField
      label="Opinions and perspective (optional)"
      maxLength={1500}
      field="config.opinions"
      value={persona.opinions}
      onChange={(text) => change({ opinions: text || null })}
    />
    <TextAreaField
      label="Cultural references (optional)"
      maxLength={1500}
      field="config.cultural_references"
      value={persona.cultural_references}
      onChange={(text) => change({ cultural_references: text || null })}
    />
    <CommaSeparatedField
      label="Signature phrases (optional; used sparingly; up to eight)"
      limit={8}
      rows={2}
      placeholder="Comma separated"
      field="draft"
      value={persona.signature_phrases}
      onChange={(signature_phrases) => change({ signature_phrases })}
    />
    <TextAreaField
      label="Extra personality texture (optional)"
      maxLength={2500}
      placeholder="Add compatible tastes, mannerisms, analogies, or conversational texture. Selections above win if anything conflicts."
      field="config.additional_flavor"
      value={persona.additional_flavor}
      onChange={(text) => change({ additional_flavor: text || null })}
    />
  </>
)

interface KeyChipsProps {
  label: string
  keys: readonly string[]
  /** Maximum number of selected chips. Clicking another one then has no effect. */
  limit: number
  selectedKeys: readonly string[]
  onChange: (chosen: readonly string[]) => void
}

const KeyChips = ({ label, keys, limit, selectedKeys, onChange }: KeyChipsProps) => (
  <FieldGroup label={label}>
    <Chips>
      {keys.map((key) => {
        const isChosen = selectedKeys.includes(key)
        const remainingKeys = selectedKeys.filter((other) => other !== key)
        return (
          <Chip
            key={key}
            label={titleCaseKey(key)}
            pressed={isChosen}
            onClick={() =>
              onChange(isChosen ? remainingKeys : [...selectedKeys, key].slice(0, limit))
            }
          />
        )
      })}
    </Chips>
  </FieldGroup>
)
