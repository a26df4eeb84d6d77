import { bindFields } from '../../kit/data/index.ts'
import { useLayoutEffect, useRef } from 'react'
import {
  Button,
  Cards,
  EmptyPicture,
  EmptyState,
  HintText,
  IconButton,
  isFocusLostOrOnFallback,
  List,
  Pagination,
  PanelTabs,
  findScrollContainer,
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
import { getReviewKey, type ReviewLibrary } from './useReviewLibrary.ts'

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

export function ReviewList({ library }: { library: ReviewLibrary }) {
  const { query, changeQuery, page, props } = library
  const isPhone = useIsPhone()
  const headerRef = useRestoreScrollAndFocus(library)
  const field = bindFields(query, changeQuery)
  useAnnounceResultCount(
    library.isLoadingResults || library.hasFailed ? undefined : page.total,
    query.q,
  )
  const saveButtonProps = {
    disabled: !props.threadId,
    title: props.threadId
      ? 'Save a review from this conversation'
      : 'Open a conversation containing a review first',
    onClick: library.startSaving,
  }
  return (
    <ReviewLibraryFrame
      library={library}
      top={<PanelTabs label="Review types" {...field('kind')} options={KINDS} />}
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
          field="query"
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
          <ViewSwitch label="Review view" view={library.view} onChange={library.changeView} />
        )}
      </Toolbar>
      {library.isReadOnly && (
        <HintText>You can view reviews here, but you can’t start one.</HintText>
      )}
      <ReviewItems library={library} isGrid={library.view === 'grid' && !isPhone} />
      <Pagination
        label="Reviews"
        showsSinglePage
        buttonTexts={['Previous', 'Next']}
        page={query.page}
        pages={page.last_page}
        disabled={library.isLoading}
        onChange={(next) => changeQuery({ page: next })}
      />
    </ReviewLibraryFrame>
  )
}

function ReviewItems({ library, isGrid }: { library: ReviewLibrary; isGrid: boolean }) {
  const { items } = library.page
  if (library.isLoadingResults)
    return <Skeleton shape={isGrid ? 'cards' : 'rows'} label="Loading reviews…" />
  if (items.length === 0) return library.hasFailed ? null : <NoReviewsMessage library={library} />
  const Container = isGrid ? Cards : List
  return (
    <Container>
      {items.map((item) => (
        <ReviewCard key={getReviewKey(item)} item={item} library={library} isGrid={isGrid} />
      ))}
    </Container>
  )
}

function NoReviewsMessage({ library }: { library: ReviewLibrary }) {
  const { query, props, page } = library
  const isFiltered = query.q !== '' || query.kind !== 'all' || query.status !== 'all'
  return (
    <EmptyState
      icon={<EmptyPicture />}
      title="No reviews in this view"
      text={
        isFiltered
          ? 'Try another filter, or show all your reviews.'
          : `${page.can_review ? 'Start a document review or save' : 'Save'} a useful review from chat.`
      }
      action={
        <>
          {isFiltered && (
            <Button
              size="small"
              onClick={() => library.changeQuery({ q: '', kind: 'all', status: 'all' })}
            >
              Show all reviews
            </Button>
          )}
          {page.can_review && (
            <Button size="small" tone="primary" icon="add" onClick={props.onNew}>
              New review
            </Button>
          )}
        </>
      }
    />
  )
}

/**
 * Restores the scroll position and, if necessary, the focus when the user returns to the list, even
 * if it was reloaded.
 */
function useRestoreScrollAndFocus({ listScroll, isLoadingResults }: ReviewLibrary) {
  const top = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const body = findScrollContainer(top.current)
    if (!body || isLoadingResults) return undefined
    // The back button has been removed. If it had the focus, move the focus to the review that the
    // user came from.
    if (isFocusLostOrOnFallback())
      body
        .querySelector<HTMLElement>(`[data-review="${listScroll.current.key}"] button`)
        ?.focus({ preventScroll: true })
    const rememberListScrollPosition = () => {
      listScroll.current.top = body.scrollTop
    }
    // Restore the scroll position in the next frame, when the panel has the same width as when the
    // position was stored.
    const frame = requestAnimationFrame(() => {
      body.scrollTop = listScroll.current.top
      body.addEventListener('scroll', rememberListScrollPosition, { passive: true })
    })
    return () => {
      cancelAnimationFrame(frame)
      body.removeEventListener('scroll', rememberListScrollPosition)
    }
  }, [listScroll, isLoadingResults])
  return top
}
