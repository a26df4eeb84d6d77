import { memo, useEffect, useRef, useState } from 'react'
import {
  useIncrementallyRenderedList,
  useUnsavedWorkTracker,
  type Action,
  useStore,
} from '../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  CheckboxField,
  EmptyState,
  HelpTrigger,
  HintText,
  LoadMoreAtListEnd,
  Section,
  SelectField,
  ServiceDownload,
  TextAreaField,
  TextField,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { createSuggestionDraftStore, type Draft, type Drafts } from './drafts.ts'
import {
  formatBusinessHours,
  isSingleLineField,
  SETUP_FIELD_CHOICES,
  setupFieldLabel,
  setupFieldMaxLength,
  toTextOrEmpty,
  type SetupTarget,
} from './fields.ts'
import {
  isSuggestionStale,
  requestProductsCsvUrl,
  addSuggestedPersonEntry,
  type GuidedSetupRun,
  type GuidedSetupSuggestion,
} from './run.ts'

interface ReviewProps {
  run: GuidedSetupRun
  target: SetupTarget
  /** Current values of the form for which values are suggested. */
  form: object
  allowFacts: boolean
  action: Action
  showToast: (text: string) => void
  onUse: (suggestion: GuidedSetupSuggestion) => void
}

const STALE_MESSAGE =
  'This field changed after the review started. Keep your current edit or start a new review.'

/**
 * Shows the suggestions next to the form's current values, so that the user can edit them and
 * choose which ones to use.
 */
export function SuggestionReview(props: ReviewProps) {
  const { run, target, allowFacts, action, showToast, onUse } = props
  const form = props.form as Readonly<Record<string, unknown>>
  const { result } = run
  const [store] = useState(() => createSuggestionDraftStore(result.items))
  const { drafts, selectedIndexes } = useStore(store)
  useUnsavedWorkTracker(store.getUnusedEdits, 'Discard your changes to the suggestions?')
  const growing = useIncrementallyRenderedList(drafts, run.id)
  const [csv, setCsv] = useState('')
  const isDraftStale = ({ suggestion }: Draft) => isSuggestionStale(suggestion, run, form)

  const applySuggestionToForm = (suggestion: GuidedSetupSuggestion) => {
    const { kind, values } = suggestion
    if (kind === 'field' && !Object.keys(values).some((name) => name in form))
      throw new Error('This form has no field for that.')
    onUse(suggestion)
  }

  const applySuggestion = (index: number) =>
    void action.run('use', async () => {
      const draft = drafts[index]
      if (!draft || draft.isUsed) return
      if (isDraftStale(draft)) throw new Error(STALE_MESSAGE)
      const { kind, values } = draft.suggestion
      if (kind === 'fact') await addSuggestedPersonEntry(values)
      else applySuggestionToForm(draft.suggestion)
      store.markUsed(index)
      showToast(USED_MESSAGES[kind] ?? 'Added as an unsaved row. Review it and save the row below.')
    })

  const applySelectedSuggestions = () =>
    void action.run('use', () => {
      let added = 0
      let skipped = 0
      /**
       * Fields that have just been filled in. A second suggestion for the same field is skipped,
       * because it would replace the first one.
       */
      const filled = new Set<string>()
      try {
        for (const index of selectedIndexes) {
          const draft = drafts[index]
          const fields =
            draft?.suggestion.kind === 'field' ? Object.keys(draft.suggestion.values) : []
          const isFilled = fields.some((name) => filled.has(name))
          if (!draft || draft.isUsed || isDraftStale(draft) || isFilled) {
            skipped++
            continue
          }
          applySuggestionToForm(draft.suggestion)
          fields.forEach((name) => filled.add(name))
          store.markUsed(index)
          added++
        }
      } finally {
        store.select([])
        const skippedNotice = skipped > 0 ? ' Changed fields were skipped.' : ''
        showToast(
          `${formatCountWithNoun(added, 'suggestion')} added to the form. Review and Save the profile.${skippedNotice}`,
        )
      }
    })

  // The identity of these functions must not change, so that typing in the form or in one card
  // doesn't re-render the other cards.
  const latestApply = useRef(applySuggestion)
  useEffect(() => {
    latestApply.current = applySuggestion
  })
  const [actions] = useState<CardActions>(() => ({
    apply: (at) => latestApply.current(at),
    edit(at, values) {
      store.edit(at, values)
      setCsv('')
    },
    select(at, isSelected) {
      const { selectedIndexes: others } = store.getState()
      store.select(isSelected ? [...others, at] : others.filter((other) => other !== at))
      setCsv('')
    },
  }))

  const canFillEmptyField = ({ suggestion, isUsed }: Draft) =>
    suggestion.kind === 'field' &&
    !isUsed &&
    Object.keys(suggestion.values).every((name) => toTextOrEmpty(form[name]).trim() === '')
  const { source_report: sources, notes } = result
  const getSourceLabel = ({ source_id: id }: GuidedSetupSuggestion) =>
    (Object.hasOwn(result.sources, id) && result.sources[id]) || 'Source excerpt'
  const readCount = sources.filter(({ status }) => status === 'read').length
  return (
    <>
      <p>
        Review suggestions, then add the ones you want to the form.{' '}
        <HelpTrigger title="About suggestion review">
          Nothing is saved until you save the profile. Found information comes from the sources;
          Suggested wording is a draft for your approval. Existing edits are preserved. Saved
          reviews expire after 24 hours.
        </HelpTrigger>
      </p>
      {sources.length > 0 && (
        <Section
          title={`Sources: ${readCount} read · ${sources.length - readCount} unavailable`}
          className="qv-section-quiet"
          isTitleForAssistant={false}
        >
          {sources.map(({ status, url, supplied, note }) => (
            <HintText key={url}>
              {status === 'read' ? 'Read' : 'Unavailable'} · {url}
              {!supplied && ' (linked page)'} {note}
            </HintText>
          ))}
        </Section>
      )}
      {target === 'company' && drafts.length > 0 && (
        <div className="qv-guided-buttons">
          <Button
            size="small"
            onClick={() =>
              store.select(
                drafts.flatMap((draft, index) =>
                  canFillEmptyField(draft) && !isDraftStale(draft) ? [index] : [],
                ),
              )
            }
          >
            Select empty fields
          </Button>
          <Button size="small" onClick={() => store.select([])}>
            Clear selection
          </Button>
          <Button
            size="small"
            tone="primary"
            disabled={action.busy || selectedIndexes.length === 0}
            onClick={applySelectedSuggestions}
          >
            Use selected ({selectedIndexes.length})
          </Button>
        </div>
      )}
      {notes.length > 0 && (
        <Section
          title={`Sources & review notes (${notes.length})`}
          className="qv-section-quiet"
          isTitleForAssistant={false}
        >
          {notes.map((note) => (
            <HintText key={note}>{note}</HintText>
          ))}
        </Section>
      )}
      {drafts.length === 0 && (
        <EmptyState title="No supported suggestions were found. Try clearer source information." />
      )}
      <Cards size="wide">
        {growing.items.map((draft, index) => (
          <SuggestionCard
            // Suggestions have no ids, and their order never changes.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            index={index}
            draft={draft}
            target={target}
            current={formatCurrentFieldValues(draft.suggestion, form)}
            source={getSourceLabel(draft.suggestion)}
            isStale={isDraftStale(draft)}
            isBusy={action.busy}
            allowFacts={allowFacts}
            actions={actions}
          />
        ))}
      </Cards>
      <LoadMoreAtListEnd list={growing} />
      {target === 'products' && (
        <>
          <div className="qv-guided-buttons">
            <Button
              size="small"
              disabled={action.busy || selectedIndexes.length === 0}
              onClick={() =>
                void action.run('csv', async () => {
                  setCsv(
                    await requestProductsCsvUrl(
                      run.id,
                      getSuggestionValuesAt(store, selectedIndexes),
                    ),
                  )
                  showToast(
                    'CSV prepared with the Products & Pricing template columns. Download, then use Import CSV. No company products were changed.',
                  )
                })
              }
            >
              Prepare CSV ({selectedIndexes.length} selected)
            </Button>
            {csv && (
              <ServiceDownload size="small" href={csv}>
                Download product CSV
              </ServiceDownload>
            )}
          </div>
          <HintText>
            Uses the exact import columns. Blank quoting permission uses the company default. No
            import happens automatically.
          </HintText>
        </>
      )}
    </>
  )
}

const USED_MESSAGES: Readonly<Record<string, string>> = {
  fact: 'People & Dates entry saved through the existing facts system.',
  field: 'Added to the form. Review it and use the existing Save button.',
}

const getSuggestionValuesAt = (store: Drafts, indexes: readonly number[]) =>
  indexes.map((at) => store.getState().drafts[at]!.suggestion.values)

/**
 * Returns the form's current values for the fields of a suggestion. The result is a single string,
 * so that a memoized card can detect changes.
 */
const formatCurrentFieldValues = (
  { kind, values }: GuidedSetupSuggestion,
  form: Record<string, unknown>,
) =>
  kind === 'field'
    ? Object.keys(values)
        .map((name) => formatSetupFieldValue(name, toTextOrEmpty(form[name])))
        .join('\n')
    : ''

const formatSetupFieldValue = (name: string, value: string) =>
  name === 'business_hours' ? formatBusinessHours(value) : value || 'Not filled in'

interface CardActions {
  apply: (index: number) => void
  edit: (index: number, values: Record<string, string>) => void
  select: (index: number, isChosen: boolean) => void
}

interface SuggestionCardProps {
  index: number
  draft: Draft
  target: SetupTarget
  current: string
  source: string
  isStale: boolean
  isBusy: boolean
  allowFacts: boolean
  actions: CardActions
}

const HIDDEN_FIELDS = ['quoting_permission', 'recurs_annually']

function getSuggestionHeading({ kind, values }: GuidedSetupSuggestion): string {
  if (kind === 'field') return setupFieldLabel(Object.keys(values)[0] ?? '')
  const { name, question, subject } = values
  return name || question || subject || setupFieldLabel(kind)
}

const SuggestionCard = memo(function SuggestionCard(props: SuggestionCardProps) {
  const { index, draft, target, current, source, isStale, isBusy, allowFacts, actions } = props
  const { suggestion, isSelected: isChosen, isUsed } = draft
  const { kind, values, basis, quote } = suggestion
  const isFact = kind === 'fact'
  const isLocked = isUsed || isBusy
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
          <Button size="small" disabled={isLocked || isStale} onClick={() => actions.apply(index)}>
            {getApplyButtonLabel()}
          </Button>
        )
      }
    >
      {target === 'company' && (
        <CheckboxField
          label="Use this suggestion"
          value={isChosen}
          disabled={isLocked || isStale}
          onChange={(isOn) => actions.select(index, isOn)}
        />
      )}
      {current && <HintText className="qv-guided-current">Current: {current}</HintText>}
      {Object.entries(values)
        .filter(([name]) => !HIDDEN_FIELDS.includes(name))
        .map(([name, value]) => (
          <SuggestionValueEditor
            key={name}
            name={name}
            value={value}
            target={target}
            disabled={isLocked}
            onChange={(next) => actions.edit(index, { [name]: next })}
          />
        ))}
      {isFact && values['kind'] === 'date' && (
        <CheckboxField
          label="Repeat this date annually"
          value={values['recurs_annually'] === '1'}
          disabled={isLocked}
          onChange={(isOn) => actions.edit(index, { recurs_annually: isOn ? '1' : '0' })}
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
          value={isChosen}
          disabled={isBusy}
          onChange={(isOn) => actions.select(index, isOn)}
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
