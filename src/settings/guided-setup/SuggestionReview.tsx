/*
 * Turns the items of a run into editable drafts and renders them as cards beside the form's
 * current values. The draft store is the shared state: the card callbacks write to it, and the
 * toolbar, the CSV export and the apply functions work from it. Suggestions enter the form through
 * `onUse`, which `useSuggestionActions` calls once it has checked that a draft is neither used nor
 * stale. Selected suggestions are applied together for a company, and exported as a CSV file for
 * products.
 */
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
} from '../../kit/ui/index.ts'
import { createSuggestionDraftStore } from './drafts.ts'
import { formatSetupFieldValue, toTextOrEmpty, type SetupTarget } from './fields.ts'
import { ProductsCsvExport, useProductsCsv } from './ProductsCsvExport.tsx'
import type { GuidedSetupRun, GuidedSetupSuggestion } from './run.ts'
import { SuggestionCard } from './SuggestionCard.tsx'
import { useSuggestionActions } from './useSuggestionActions.ts'

interface ReviewProps {
  run: GuidedSetupRun
  target: SetupTarget
  /** Current values of the form for which values are suggested. */
  formValues: object
  allowFacts: boolean
  /**
   * Shared by applying one suggestion, applying the selection and the CSV export, so `busy`
   * disables the controls of all three while one of them runs.
   */
  action: Action
  showToast: (text: string) => void
  /**
   * Receives the suggestion with the user's edits. Applying a single fact doesn't call this,
   * because the fact is saved in People & Dates instead.
   */
  onUse: (suggestion: GuidedSetupSuggestion) => void
}

/**
 * Shows the suggestions next to the form's current values, so that the user can edit them and
 * choose which ones to use.
 */
export function SuggestionReview(props: ReviewProps) {
  const { run, target, allowFacts, action, showToast, onUse } = props
  // The forms' types are interfaces, which TypeScript doesn't accept as a `Record`.
  const formValues = props.formValues as Readonly<Record<string, unknown>>
  const { result } = run
  // The initializer runs on the first render only, so edits and selections survive later renders.
  // A mounted component therefore keeps its drafts even if it receives another `run`; new drafts
  // need a new mount.
  const [draftStore] = useState(() => createSuggestionDraftStore(result.items))
  const { drafts, selectedIndexes } = useStore(draftStore)
  // Passed as a function, so that it reads the store when it's called. Drafts are compared with
  // the original items by identity: text that was changed and then typed back still counts as an
  // edit, until the suggestion is used.
  useUnsavedWorkTracker(draftStore.getUnusedEdits, {
    question: 'Discard your changes to the suggestions?',
  })
  // Limits what is rendered, not what is selected: "Select empty fields" goes through all drafts
  // in the store. The cards use their position in this list as the index into the store, so the
  // list has to start at the first draft and keep the order.
  const visibleDrafts = useIncrementallyRenderedList(drafts, run.id)
  const csv = useProductsCsv({ runId: run.id, draftStore, action, showToast })
  const {
    isDraftStale,
    applySuggestion,
    applySelectedSuggestions,
    selectSuggestionsForEmptyFields,
  } = useSuggestionActions({ setupRun: run, formValues, draftStore, action, showToast, onUse })

  // Stable callbacks prevent typing in one card from re-rendering the other cards.
  const handleEdit = useStableCallback((index: number, values: Record<string, string>) => {
    // Merges the values into the draft: `{ price: '5' }` replaces the price and keeps the other
    // values.
    draftStore.edit(index, values)
    csv.discardOutdatedFile()
  })
  const handleSelect = useStableCallback((index: number, isSelected: boolean) => {
    // Appends to the selection, so selecting card 4 and then card 1 gives `[4, 1]`. Selected
    // suggestions are applied in this order, and if two of them fill in the same field, the first
    // one wins.
    draftStore.setSelected(index, isSelected)
    csv.discardOutdatedFile()
  })

  const { source_report: sources, notes } = result
  // `Object.hasOwn` keeps an ID such as "constructor" from finding an inherited member of the
  // object. An unknown ID and an empty label both lead to the general text.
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
        <SelectionToolbar
          selectedCount={selectedIndexes.length}
          isBusy={action.busy}
          onSelectEmptyFields={selectSuggestionsForEmptyFields}
          onClear={() => draftStore.selectOnly([])}
          onApply={applySelectedSuggestions}
        />
      )}
      <ReviewNotes notes={notes} />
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
            currentText={formatCurrentFieldValues(draft.suggestion, formValues)}
            source={getSourceLabel(draft.suggestion)}
            isStale={isDraftStale(draft)}
            isBusy={action.busy}
            allowFacts={allowFacts}
            onApply={applySuggestion}
            onEdit={handleEdit}
            onSelect={handleSelect}
          />
        ))}
      </Cards>
      <LoadMoreAtListEnd list={visibleDrafts} />
      {target === 'products' && (
        <ProductsCsvExport csv={csv} selectedCount={selectedIndexes.length} isBusy={action.busy} />
      )}
    </>
  )
}

function SourceList({ sources }: { sources: GuidedSetupRun['result']['source_report'] }) {
  if (sources.length === 0) return null
  // Any status other than "read" counts as unavailable: with 5 sources, 3 of them read, the title
  // says "3 read · 2 unavailable".
  const readCount = sources.filter(({ status }) => status === 'read').length
  return (
    <Section
      title={`Sources: ${readCount} read · ${sources.length - readCount} unavailable`}
      className="qv-section-quiet"
      hidesTitleFromAssistant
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

interface SelectionToolbarProps {
  selectedCount: number
  isBusy: boolean
  onSelectEmptyFields: () => void
  onClear: () => void
  onApply: () => void
}

/** Buttons that select several suggestions and add them to the form. */
function SelectionToolbar(props: SelectionToolbarProps) {
  // Only the button that applies suggestions depends on `isBusy` and the count. The other two just
  // change the selection.
  const { selectedCount, isBusy, onSelectEmptyFields, onClear, onApply } = props
  return (
    <div className="qv-guided-buttons">
      <Button size="small" onClick={onSelectEmptyFields}>
        Select empty fields
      </Button>
      <Button size="small" onClick={onClear}>
        Clear selection
      </Button>
      <Button
        size="small"
        tone="primary"
        disabled={isBusy || selectedCount === 0}
        onClick={onApply}
      >
        Use selected ({selectedCount})
      </Button>
    </div>
  )
}

function ReviewNotes({ notes }: { notes: readonly string[] }) {
  if (notes.length === 0) return null
  return (
    <Section
      title={`Sources & review notes (${notes.length})`}
      className="qv-section-quiet"
      hidesTitleFromAssistant
    >
      {notes.map((note) => (
        <HintText key={note}>{note}</HintText>
      ))}
    </Section>
  )
}

/**
 * Returns the form's current values for the fields of a suggestion. The result is a single string,
 * so that a memoized card can detect changes.
 */
const formatCurrentFieldValues = (
  { kind, values }: GuidedSetupSuggestion,
  formValues: Record<string, unknown>,
) =>
  kind === 'field'
    ? Object.keys(values)
        .map((name) => formatSetupFieldValue(name, toTextOrEmpty(formValues[name])))
        .join('\n')
    : ''
