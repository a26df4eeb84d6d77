import { memo } from 'react'
import {
  Badge,
  Button,
  Card,
  CheckboxField,
  HintText,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../kit/ui/index.ts'
import type { Draft } from './drafts.ts'
import {
  formatBusinessHours,
  isSingleLineField,
  SETUP_FIELD_CHOICES,
  setupFieldLabel,
  setupFieldMaxLength,
  type SetupTarget,
} from './fields.ts'
import type { GuidedSetupSuggestion } from './run.ts'

interface SuggestionCardProps {
  index: number
  draft: Draft
  target: SetupTarget
  /** Current values of the form's fields for which the card suggests values. */
  currentText: string
  source: string
  isStale: boolean
  isBusy: boolean
  allowFacts: boolean
  onApply: (index: number) => void
  onEdit: (index: number, values: Record<string, string>) => void
  onSelect: (index: number, isSelected: boolean) => void
}

/**
 * Values without a field of their own: `recurs_annually` has a checkbox instead, and the quoting
 * permission is set in the company's list of products.
 */
const HIDDEN_FIELDS = ['quoting_permission', 'recurs_annually']

/** A suggestion that the user can edit, and apply to the form. */
export const SuggestionCard = memo(function SuggestionCard(props: SuggestionCardProps) {
  const { index, draft, target, currentText, source, isStale, isBusy, allowFacts } = props
  const { onApply, onEdit, onSelect } = props
  const { suggestion, isSelected, isUsed } = draft
  const { kind, values, basis, quote } = suggestion
  const isFact = kind === 'fact'
  const isLocked = isUsed || isBusy
  const canUse = !isLocked && !isStale
  function getApplyButtonLabel() {
    if (isFact) return isUsed ? 'Saved to People & Dates' : 'Save to People & Dates'
    if (isUsed) return 'Added to form'
    return kind === 'field' ? 'Use in form' : 'Add editable row'
  }
  return (
    <Card
      title={getSuggestionHeading(suggestion)}
      endContent={
        <Badge tone={basis === 'proposal' ? 'accent' : 'neutral'}>
          {basis === 'proposal' ? 'Suggested wording — review' : 'Found information'}
        </Badge>
      }
      actions={
        isFact && !allowFacts ? (
          <HintText>People &amp; Dates is not available for this role.</HintText>
        ) : (
          <Button size="small" disabled={!canUse} onClick={() => onApply(index)}>
            {getApplyButtonLabel()}
          </Button>
        )
      }
    >
      {target === 'company' && (
        <CheckboxField
          label="Use this suggestion"
          value={isSelected}
          disabled={!canUse}
          onChange={(isOn) => onSelect(index, isOn)}
        />
      )}
      {currentText && <HintText className="qv-guided-current">Current: {currentText}</HintText>}
      {Object.entries(values)
        .filter(([name]) => !HIDDEN_FIELDS.includes(name))
        .map(([name, value]) => (
          <SuggestionValueEditor
            key={name}
            name={name}
            value={value}
            target={target}
            disabled={isLocked}
            onChange={(next) => onEdit(index, { [name]: next })}
          />
        ))}
      {isFact && values['kind'] === 'date' && (
        <CheckboxField
          label="Repeat this date annually"
          value={values['recurs_annually'] === '1'}
          disabled={isLocked}
          onChange={(isOn) => onEdit(index, { recurs_annually: isOn ? '1' : '0' })}
        />
      )}
      {quote && (
        <Section title={source} className="qv-section-quiet" isTitleForAssistant={false}>
          <blockquote>{quote}</blockquote>
        </Section>
      )}
      {target === 'products' && (
        <CheckboxField
          label="Include in downloadable CSV"
          value={isSelected}
          // Products that have already been added to the form can still be exported.
          disabled={isBusy}
          onChange={(isOn) => onSelect(index, isOn)}
        />
      )}
      {isStale && !isUsed && (
        <HintText>
          This field changed since the review started. Keep your edit or start a new review.
        </HintText>
      )}
    </Card>
  )
})

function getSuggestionHeading({ kind, values }: GuidedSetupSuggestion): string {
  if (kind === 'field') return setupFieldLabel(Object.keys(values)[0] ?? '')
  const { name, question, subject } = values
  return name || question || subject || setupFieldLabel(kind)
}

interface ValueEditorProps {
  name: string
  value: string
  target: SetupTarget
  disabled: boolean
  onChange: (value: string) => void
}

const LONG_TEXT_LENGTH = 160

function SuggestionValueEditor({ name, value, target, disabled, onChange }: ValueEditorProps) {
  const label = setupFieldLabel(name)
  const choices = SETUP_FIELD_CHOICES[name]
  if (name === 'business_hours')
    return (
      <p className="qv-guided-current">
        {label}: {formatBusinessHours(value)}
      </p>
    )
  if (choices)
    return (
      <SelectField
        label={label}
        options={[
          { value: '', label: 'Not specified' },
          ...choices.map((choice) => ({ value: choice, label: setupFieldLabel(choice) })),
        ]}
        value={value}
        disabled={disabled}
        onChange={onChange}
      />
    )
  const maxLength = setupFieldMaxLength(name, target)
  const field = { label, maxLength, value, disabled, onChange }
  return isSingleLineField(name, maxLength) ? (
    <TextField {...field} />
  ) : (
    <TextAreaField {...field} rows={value.length > LONG_TEXT_LENGTH ? 4 : 2} />
  )
}
