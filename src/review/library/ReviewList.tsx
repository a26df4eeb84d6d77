import { bindFields } from '../../kit/data/index.ts'
import {
  Button,
  Cards,
  EmptyPicture,
  EmptyState,
  HintText,
  IconButton,
  List,
  Pagination,
  PanelTabs,
  SearchField,
  Select,
  Skeleton,
  Toolbar,
  useIsPhone,
  useAnnounceResultCount,
  ViewSwitch,
} from '../../kit/ui/index.ts'
import { ReviewLibraryFrame } from './ReviewLibraryFrame.tsx'
import { ReviewCard } from './ReviewCard.tsx'
import { ReviewPicture } from './ReviewPicture.tsx'
import { getReviewKey } from './reviews.ts'
import { useRestoreScrollAndFocus } from './listPosition.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

const KINDS = [
  { value: 'all', label: 'All' },
  { value: 'review', label: 'Full Document Reviews' },
  { value: 'comparison', label: 'Comparisons' },
  { value: 'chat', label: 'Simple Reviews' },
] as const

const STATUSES = [
  { value: 'completed', label: 'Completed' },
  { value: 'all', label: 'All' },
  { value: 'pending', label: 'Pending' },
  { value: 'failed', label: 'Failed' },
] as const

/**
 * The list of saved reviews, with its search and filters. `library` contains the state of all
 * views, and `library.list` only that of this one.
 */
export function ReviewList({ library }: { library: ReviewLibrary }) {
  const { list, listPosition, panelProps } = library
  const { query, changeQuery, results } = list
  const isPhone = useIsPhone()
  const headerRef = useRestoreScrollAndFocus(listPosition, list.isLoadingResults)
  const field = bindFields(query, changeQuery)
  useAnnounceResultCount(
    list.isLoadingResults || list.error !== null ? undefined : results.total,
    query.q,
  )
  const saveButtonProps = {
    disabled: !panelProps.threadId,
    title: panelProps.threadId
      ? 'Save a review from this conversation'
      : 'Open a conversation containing a review first',
    onClick: library.view.openSaveChatForm,
  }
  return (
    <ReviewLibraryFrame
      library={library}
      subheader={<PanelTabs label="Review types" {...field('kind')} options={KINDS} />}
    >
      <header ref={headerRef} className="qv-review-hero">
        <div>
          <h3>Know what needs a closer look.</h3>
          <p>
            Open findings and clouded PDFs. Original documents and generated results stay together.
          </p>
        </div>
        <ReviewPicture />
      </header>
      <Toolbar>
        <SearchField
          label="Find document reviews"
          placeholder="Find a reviewed document…"
          {...field('q')}
          // Name for the assistant. The service's name for this filter is "q."
          assistantFieldName="query"
          debounceMs={0}
        />
        <Select aria-label="Review status" options={STATUSES} {...field('status')} />
        {isPhone ? (
          <IconButton icon="save" label="Save from chat" {...saveButtonProps} />
        ) : (
          <Button tone="quiet" size="small" icon="save" {...saveButtonProps}>
            Save from chat
          </Button>
        )}
        {!isPhone && (
          <ViewSwitch label="Review view" view={list.layout} onChange={list.setLayout} />
        )}
      </Toolbar>
      {list.isReadOnly && <HintText>You can view reviews here, but you can’t start one.</HintText>}
      <ReviewItems library={library} isGrid={list.layout === 'grid' && !isPhone} />
      <Pagination
        label="Reviews"
        showsSinglePage
        buttonTexts={['Previous', 'Next']}
        page={query.page}
        pages={results.last_page}
        disabled={library.isRefreshing}
        onChange={(next) => changeQuery({ page: next })}
      />
    </ReviewLibraryFrame>
  )
}

function ReviewItems({ library, isGrid }: { library: ReviewLibrary; isGrid: boolean }) {
  const { results, isLoadingResults, error } = library.list
  if (isLoadingResults)
    return <Skeleton shape={isGrid ? 'cards' : 'rows'} label="Loading reviews…" />
  if (results.items.length === 0)
    return error === null ? <NoReviewsMessage library={library} /> : null
  const Container = isGrid ? Cards : List
  return (
    <Container>
      {results.items.map((item) => (
        <ReviewCard key={getReviewKey(item)} item={item} library={library} isGrid={isGrid} />
      ))}
    </Container>
  )
}

function NoReviewsMessage({ library }: { library: ReviewLibrary }) {
  const { panelProps } = library
  const { query, changeQuery, results } = library.list
  const isFiltered = query.q !== '' || query.kind !== 'all' || query.status !== 'all'
  return (
    <EmptyState
      icon={<EmptyPicture />}
      title="No reviews in this view"
      text={
        isFiltered
          ? 'Try another filter, or show all your reviews.'
          : `${results.can_review ? 'Start a document review or save' : 'Save'} a useful review from chat.`
      }
      action={
        <>
          {isFiltered && (
            <Button size="small" onClick={() => changeQuery({ q: '', kind: 'all', status: 'all' })}>
              Show all reviews
            </Button>
          )}
          {results.can_review && (
            <Button size="small" tone="primary" icon="add" onClick={panelProps.onNew}>
              New review
            </Button>
          )}
        </>
      }
    />
  )
}
