import { useState } from 'react'
import {
  useIncrementallyRenderedList,
  useStableCallback,
  useUnsavedWorkTracker,
  type Action,
  useStore,
} from '../../kit/data/index.ts'
import {
  Button,
  Cards,
  EmptyState,
  HelpTrigger,
  HintText,
  LoadMoreAtListEnd,
  Section,
  ServiceDownload,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { createSuggestionDraftStore, type Draft } from './drafts.ts'
import { formatBusinessHours, toTextOrEmpty, type SetupTarget } from './fields.ts'
import {
  isSuggestionStale,
  requestProductsCsvUrl,
  addSuggestedPersonEntry,
  type GuidedSetupRun,
  type GuidedSetupSuggestion,
} from './run.ts'
import { SuggestionCard } from './SuggestionCard.tsx'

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
  const visibleDrafts = useIncrementallyRenderedList(drafts, run.id)
  const [csvUrl, setCsvUrl] = useState('')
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
      let addedCount = 0
      let skippedCount = 0
      /**
       * Fields that have just been filled in. A second suggestion for the same field is skipped,
       * because it would replace the first one.
       */
      const filledFields = new Set<string>()
      try {
        for (const index of selectedIndexes) {
          const draft = drafts[index]
          const fields =
            draft?.suggestion.kind === 'field' ? Object.keys(draft.suggestion.values) : []
          const hasFilledField = fields.some((name) => filledFields.has(name))
          if (!draft || draft.isUsed || isDraftStale(draft) || hasFilledField) {
            skippedCount++
            continue
          }
          applySuggestionToForm(draft.suggestion)
          fields.forEach((name) => filledFields.add(name))
          store.markUsed(index)
          addedCount++
        }
      } finally {
        store.select([])
        const skippedNotice = skippedCount > 0 ? ' Changed fields were skipped.' : ''
        showToast(
          `${formatCountWithNoun(addedCount, 'suggestion')} added to the form. Review and Save the profile.${skippedNotice}`,
        )
      }
    })

  // Stable callbacks prevent typing in the form or in one card from re-rendering the other cards.
  const handleApply = useStableCallback(applySuggestion)
  const handleEdit = useStableCallback((index: number, values: Record<string, string>) => {
    store.edit(index, values)
    setCsvUrl('')
  })
  const handleSelect = useStableCallback((index: number, isSelected: boolean) => {
    const { selectedIndexes: current } = store.getState()
    store.select(isSelected ? [...current, index] : current.filter((other) => other !== index))
    setCsvUrl('')
  })

  const canFillEmptyField = ({ suggestion, isUsed }: Draft) =>
    suggestion.kind === 'field' &&
    !isUsed &&
    Object.keys(suggestion.values).every((name) => toTextOrEmpty(form[name]).trim() === '')
  const selectEmptyFields = () =>
    store.select(
      drafts.flatMap((draft, index) =>
        canFillEmptyField(draft) && !isDraftStale(draft) ? [index] : [],
      ),
    )

  const prepareProductsCsv = () =>
    void action.run('csv', async () => {
      const { drafts: latestDrafts } = store.getState()
      const products = selectedIndexes.map((index) => latestDrafts[index]!.suggestion.values)
      setCsvUrl(await requestProductsCsvUrl(run.id, products))
      showToast(
        'CSV prepared with the Products & Pricing template columns. Download, then use Import CSV. No company products were changed.',
      )
    })

  const { source_report: sources, notes } = result
  const getSourceLabel = ({ source_id: id }: GuidedSetupSuggestion) =>
    (Object.hasOwn(result.sources, id) && result.sources[id]) || 'Source excerpt'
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
      <SourceList sources={sources} />
      {target === 'company' && drafts.length > 0 && (
        <div className="qv-guided-buttons">
          <Button size="small" onClick={selectEmptyFields}>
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
        {visibleDrafts.items.map((draft, index) => (
          <SuggestionCard
            // Suggestions have no ids, and their order never changes.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            index={index}
            draft={draft}
            target={target}
            currentText={formatCurrentFieldValues(draft.suggestion, form)}
            source={getSourceLabel(draft.suggestion)}
            isStale={isDraftStale(draft)}
            isBusy={action.busy}
            allowFacts={allowFacts}
            onApply={handleApply}
            onEdit={handleEdit}
            onSelect={handleSelect}
          />
        ))}
      </Cards>
      <LoadMoreAtListEnd list={visibleDrafts} />
      {target === 'products' && (
        <>
          <div className="qv-guided-buttons">
            <Button
              size="small"
              disabled={action.busy || selectedIndexes.length === 0}
              onClick={prepareProductsCsv}
            >
              Prepare CSV ({selectedIndexes.length} selected)
            </Button>
            {csvUrl && (
              <ServiceDownload size="small" href={csvUrl}>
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

function SourceList({ sources }: { sources: GuidedSetupRun['result']['source_report'] }) {
  if (sources.length === 0) return null
  const readCount = sources.filter(({ status }) => status === 'read').length
  return (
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
  )
}

const USED_MESSAGES: Readonly<Record<string, string>> = {
  fact: 'People & Dates entry saved through the existing facts system.',
  field: 'Added to the form. Review it and use the existing Save button.',
}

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
