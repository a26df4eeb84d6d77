import { memo } from 'react'
import { Badge, Button, Card, CheckboxField, HintText, Section } from '../../kit/ui/index.ts'
import type { SuggestionDraft } from './drafts.ts'
import { setupFieldLabel, type SetupTarget } from './fields.ts'
import type { GuidedSetupSuggestion } from './run.ts'
import { SuggestionValueEditor } from './SuggestionValueEditor.tsx'

interface SuggestionCardProps {
  index: number
  draft: SuggestionDraft
  target: SetupTarget
  /** Current values of the form's fields for which the card suggests values. */
  currentText: string
  /** Title of the source that contains the suggestion's quote. */
  source: string
  /** Whether the user has changed the form's field since the suggestions were requested. */
  isStale: boolean
  isBusy: boolean
  /** Whether the user can save entries in People & Dates. */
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
  /** Facts are saved as entries in People & Dates. All other suggestions are added to the form. */
  const isFact = kind === 'fact'
  const isDateFact = isFact && values['kind'] === 'date'
  const isProposal = basis === 'proposal'
  const canEdit = !isUsed && !isBusy
  const canApply = canEdit && !isStale
  function getApplyButtonLabel() {
    if (isFact) return isUsed ? 'Saved to People & Dates' : 'Save to People & Dates'
    if (isUsed) return 'Added to form'
    return kind === 'field' ? 'Use in form' : 'Add editable row'
  }
  return (
    <Card
      title={getSuggestionHeading(suggestion)}
      endContent={
        <Badge tone={isProposal ? 'accent' : 'neutral'}>
          {isProposal ? 'Suggested wording — review' : 'Found information'}
        </Badge>
      }
      actions={
        isFact && !allowFacts ? (
          <HintText>People &amp; Dates is not available for this role.</HintText>
        ) : (
          <Button size="small" disabled={!canApply} onClick={() => onApply(index)}>
            {getApplyButtonLabel()}
          </Button>
        )
      }
    >
      {/* All selected suggestions for a company can be added to the form together. */}
      {target === 'company' && (
        <CheckboxField
          label="Use this suggestion"
          value={isSelected}
          disabled={!canApply}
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
            disabled={!canEdit}
            onChange={(next) => onEdit(index, { [name]: next })}
          />
        ))}
      {isDateFact && (
        <CheckboxField
          label="Repeat this date annually"
          value={values['recurs_annually'] === '1'}
          disabled={!canEdit}
          onChange={(isOn) => onEdit(index, { recurs_annually: isOn ? '1' : '0' })}
        />
      )}
      {quote && (
        <Section title={source} className="qv-section-quiet" hidesTitleFromAssistant>
          <blockquote>{quote}</blockquote>
        </Section>
      )}
      {/* Selected products can be exported, even if they have already been added to the form. */}
      {target === 'products' && (
        <CheckboxField
          label="Include in downloadable CSV"
          value={isSelected}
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
