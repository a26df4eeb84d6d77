/*
 * Draws the form sections of the editor for the custom persona. The sections keep no state: each
 * input shows a value of the persona and passes a partial object with just its own field to
 * change. Optional texts are turned from an empty string into null on the way out, which is how
 * CustomPersona represents a missing text. Choices come either from the fixed lists in
 * personaOptions.ts or from the options prop.
 */
import {
  Chip,
  Chips,
  FieldGrid,
  FieldGroup,
  CommaSeparatedField,
  RangeField,
  SelectField,
  TextAreaField,
  TextField,
} from '../../kit/ui/index.ts'
import { titleCaseKey } from '../../lib/text.ts'
import type { PersonaSectionProps } from './customPersona.ts'
import {
  AVATARS,
  CADENCES,
  EXPLANATION_STYLES,
  METAPHOR_STYLES,
  PRONOUNS,
  REACTIONS,
  THINKING_STYLES,
  type PersonaOptionLists,
} from './personaOptions.ts'

// Names for the assistant, which can only read inputs that have one. Several inputs can have the
// same name, because the assistant tells them apart by their labels.
const CHOICE_INPUT_NAME = 'value'
const LIST_INPUT_NAME = 'draft'

/**
 * Each entry is both the persona's field name and, through titleCaseKey, the source of the label.
 * The literal types from “as const” let TypeScript see that persona[scale] is a number.
 */
const SLIDER_FIELDS = ['warmth', 'directness', 'formality', 'humor'] as const

/**
 * Each entry holds the persona's field, the label and the allowed choices, in the order in which
 * ChoiceFields destructures them. Without “as const” the field names would widen to string and
 * could no longer index the persona.
 */
const COMMUNICATION_FIELDS = [
  ['thinking_style', 'Thinking style', THINKING_STYLES],
  ['cadence', 'Cadence', CADENCES],
  ['explanation_style', 'Explanation style', EXPLANATION_STYLES],
  ['metaphor_style', 'Metaphor style', METAPHOR_STYLES],
] as const

/**
 * Has the same tuple shape as COMMUNICATION_FIELDS, so that ChoiceFields can draw either list. The
 * four situations share one set of choices.
 */
const REACTION_FIELDS = [
  ['reaction_good_news', 'When news is good', REACTIONS],
  ['reaction_bad_news', 'When news is bad', REACTIONS],
  ['reaction_disagreement', 'When disagreeing', REACTIONS],
  ['reaction_uncertainty', 'When uncertain', REACTIONS],
] as const

/** Fields of the custom persona that can have several entries, which users separate with commas. */
const LIST_FIELDS = [
  ['working_strengths', 'Working strengths (not subject-matter expertise; up to twelve)', 12],
  ['interests', 'Interests (up to twelve)', 12],
  ['values', 'Values (up to twelve)', 12],
] as const

/**
 * For sections whose voices, support roles or interaction styles aren't fixed in personaOptions.ts
 * but handed in by the parent.
 */
type OptionsProps = PersonaSectionProps & { options: PersonaOptionLists }

/**
 * The nickname becomes null when emptied, but the name stays a string because its type has no
 * null. Voices are keyed by the value that is stored in voice_key; a voice with the name “Ann” and
 * the description “Soft” is listed as “Ann — Soft”.
 */
export const IdentityFields = ({ persona, change, options }: OptionsProps) => (
  <FieldGrid columns={2}>
    <TextField
      label="Name"
      maxLength={60}
      assistantFieldName="config.name"
      value={persona.name}
      onChange={(name) => change({ name })}
    />
    <TextField
      label="Nickname (optional)"
      maxLength={30}
      assistantFieldName="config.nickname"
      value={persona.nickname}
      onChange={(nickname) => change({ nickname: nickname || null })}
    />
    <SelectField
      label="Avatar"
      assistantFieldName="config.avatar"
      options={AVATARS}
      value={persona.avatar}
      onChange={(avatar) => change({ avatar })}
    />
    <SelectField
      label="Pronouns"
      help="Choose how this persona should be referred to."
      assistantFieldName="config.pronouns"
      options={PRONOUNS}
      value={persona.pronouns}
      onChange={(pronouns) => change({ pronouns })}
    />
    <SelectField
      className="qv-field-wide"
      label="Voice"
      assistantFieldName="config.voice_key"
      options={Object.entries(options.voices).map(([value, { name, description }]) => ({
        value,
        label: `${name} — ${description}`,
      }))}
      value={persona.voice_key}
      onChange={(voice_key) => change({ voice_key })}
    />
  </FieldGrid>
)

/**
 * The text field for a role of one's own exists only while the primary role is 'custom_role'.
 * Changing the primary role sends that field alone and doesn't touch custom_support_role. The
 * secondary roles leave out the current primary role, and also 'custom_role', as there is just one
 * text to describe such a role.
 */
export const SupportFields = ({ persona, change, options }: OptionsProps) => (
  <>
    <FieldGrid columns={2}>
      <SelectField
        label="Primary role"
        assistantFieldName="config.primary_support_role"
        options={options.support_roles.map((value) => ({ value, label: titleCaseKey(value) }))}
        value={persona.primary_support_role}
        onChange={(primary_support_role) => change({ primary_support_role })}
      />
      {persona.primary_support_role === 'custom_role' && (
        <TextField
          label="Describe the role"
          maxLength={80}
          assistantFieldName="config.custom_support_role"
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

type ChoicesProps = PersonaSectionProps & {
  fields: typeof COMMUNICATION_FIELDS | typeof REACTION_FIELDS
}

/**
 * Returns a bare array, so the selects become direct children of the surrounding FieldGrid.
 * TypeScript widens the computed key in the change to a string and doesn't check that the value
 * suits the field, so the lists of fields must name only fields that hold one of their choices.
 */
const ChoiceFields = ({ persona, change, fields }: ChoicesProps) =>
  fields.map(([name, label, options]) => (
    <SelectField
      key={name}
      label={label}
      assistantFieldName={CHOICE_INPUT_NAME}
      options={options}
      value={persona[name]}
      onChange={(value) => change({ [name]: value })}
    />
  ))

/**
 * The sliders go from 1 to 5, and a value of 3 is shown as “3 / 5”. Sliders and selects share one
 * grid, because ChoiceFields adds no wrapper.
 */
export const CommunicationFields = ({ persona, change }: PersonaSectionProps) => (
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
      assistantFieldName={LIST_INPUT_NAME}
      value={persona.personality_adjectives}
      onChange={(personality_adjectives) => change({ personality_adjectives })}
    />
    <TextAreaField
      label="Personality description (optional)"
      maxLength={1200}
      placeholder="What should make this persona feel distinctive?"
      assistantFieldName="config.personality_description"
      value={persona.personality_description}
      onChange={(text) => change({ personality_description: text || null })}
    />
    <FieldGrid columns={2}>
      {SLIDER_FIELDS.map((scale) => (
        <RangeField
          key={scale}
          label={titleCaseKey(scale)}
          min={1}
          max={5}
          format={(value) => `${value} / 5`}
          assistantFieldName={CHOICE_INPUT_NAME}
          value={persona[scale]}
          onChange={(value) => change({ [scale]: value })}
        />
      ))}
      <ChoiceFields fields={COMMUNICATION_FIELDS} persona={persona} change={change} />
    </FieldGrid>
  </>
)

/**
 * The limits of the list fields also appear in their labels as words, so a limit and its label
 * have to be changed together.
 */
export const ReactionFields = ({ persona, change }: PersonaSectionProps) => (
  <>
    <FieldGrid columns={2}>
      <ChoiceFields fields={REACTION_FIELDS} persona={persona} change={change} />
    </FieldGrid>
    <p>
      The reaction choices above are authoritative. The remaining fields add compatible preferences
      and texture; they do not override your roles, interaction feel, sliders, communication
      choices, or reactions.
    </p>
    {LIST_FIELDS.map(([name, label, limit]) => (
      <CommaSeparatedField
        key={name}
        label={label}
        limit={limit}
        rows={2}
        placeholder="Comma separated"
        assistantFieldName={LIST_INPUT_NAME}
        value={persona[name]}
        onChange={(list) => change({ [name]: list })}
      />
    ))}
    <TextAreaField
      label="Opinions and perspective (optional)"
      maxLength={1500}
      assistantFieldName="config.opinions"
      value={persona.opinions}
      onChange={(text) => change({ opinions: text || null })}
    />
    <TextAreaField
      label="Cultural references (optional)"
      maxLength={1500}
      assistantFieldName="config.cultural_references"
      value={persona.cultural_references}
      onChange={(text) => change({ cultural_references: text || null })}
    />
    <CommaSeparatedField
      label="Signature phrases (optional; used sparingly; up to eight)"
      limit={8}
      rows={2}
      placeholder="Comma separated"
      assistantFieldName={LIST_INPUT_NAME}
      value={persona.signature_phrases}
      onChange={(signature_phrases) => change({ signature_phrases })}
    />
    <TextAreaField
      label="Extra personality texture (optional)"
      maxLength={2500}
      placeholder="Add compatible tastes, mannerisms, analogies, or conversational texture. Selections above win if anything conflicts."
      assistantFieldName="config.additional_flavor"
      value={persona.additional_flavor}
      onChange={(text) => change({ additional_flavor: text || null })}
    />
  </>
)

interface KeyChipsProps {
  label: string
  /**
   * Keys that get a chip, in display order. Labels are derived from them with titleCaseKey.
   */
  keys: readonly string[]
  /** Maximum number of selected chips. Clicking another one then has no effect. */
  limit: number
  /**
   * Can hold a key that has no chip, such as one that the parent filtered out of keys. It still
   * counts towards the limit.
   */
  selectedKeys: readonly string[]
  /**
   * Receives the complete new selection rather than the key that was clicked.
   */
  onChange: (selectedKeys: readonly string[]) => void
}

const KeyChips = ({ label, keys, limit, selectedKeys, onChange }: KeyChipsProps) => (
  <FieldGroup label={label}>
    <Chips>
      {keys.map((key) => {
        const isSelected = selectedKeys.includes(key)
        // Deselecting works at any time, while a key beyond the limit is cut off again because new
        // keys go last. With a limit of 2, adding c to [a, b] gives [a, b, c], which is sliced
        // back to [a, b]. The existing selection wins over the new key.
        const toggleKey = () =>
          onChange(
            isSelected
              ? selectedKeys.filter((other) => other !== key)
              : [...selectedKeys, key].slice(0, limit),
          )
        return <Chip key={key} label={titleCaseKey(key)} pressed={isSelected} onClick={toggleKey} />
      })}
    </Chips>
  </FieldGroup>
)
