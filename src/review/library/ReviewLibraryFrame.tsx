import type { ReactNode } from 'react'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { Button, IconButton, Notice, PanelFrame } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { REVIEW_TYPE_HELP, REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import type { ReviewKind } from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

interface LibraryFrameProps {
  library: ReviewLibrary
  /** Displayed above the content, and stays in place while the content scrolls. */
  subheader?: ReactNode
  children: ReactNode
}

const HELP_ID = 'qv-review-help'

/** Frame for the list, and for reviews that open within the library. */
export function ReviewLibraryFrame({ library, subheader, children }: LibraryFrameProps) {
  const { panelProps, error, isHelpOpen } = library
  const { results, hasLoaded, query } = library.list
  const { isListOpen } = library.view
  const { onNew, onCompare } = panelProps
  return (
    <PanelFrame
      icon="clipboard"
      title="Document Review"
      // Always show a note below the title. Otherwise, the title and, on phones, the buttons would
      // move when the number of reviews has loaded.
      note={hasLoaded ? formatCountWithNoun(results.total, 'saved review') : 'Saved reviews'}
      noteLabel="Saved reviews"
      isOpen={panelProps.isOpen}
      actions={
        <>
          <IconButton
            icon="help"
            label="About these review types"
            aria-expanded={isHelpOpen}
            aria-controls={HELP_ID}
            onClick={library.toggleHelp}
          />
          {isListOpen && (
            <>
              <Button
                tone="primary"
                size="small"
                icon="add"
                disabled={!results.can_review}
                onClick={onNew}
              >
                New review
              </Button>
              <Button
                size="small"
                icon="clipboard"
                title="Compare documents"
                disabled={!results.can_compare}
                onClick={onCompare}
              >
                Compare
              </Button>
            </>
          )}
        </>
      }
      onRefresh={library.reload}
      refreshing={library.isRefreshing || library.actions.isBusy}
      refreshLabel="Refresh reviews"
      onClose={panelProps.onClose}
      closeLabel="Close Document Review"
      {...(!isListOpen && {
        backLabel: 'All reviews',
        onBack: library.view.goBackToReviewList,
        backDisabled: library.actions.isBusy,
      })}
      subheader={
        <div className="qv-review-top">
          <ReviewHelp isOpen={isHelpOpen} kind={query.kind} />
          {error && (
            <Notice
              tone="error"
              onRetry={library.canRetry ? library.reload : undefined}
              retrying={library.isRefreshing}
            >
              {error}
            </Notice>
          )}
          {subheader}
        </div>
      }
    >
      {children}
    </PanelFrame>
  )
}

function ReviewHelp({ isOpen, kind }: { isOpen: boolean; kind: ReviewKind | 'all' }) {
  const kinds = kind === 'all' ? (['review', 'comparison', 'chat'] as const) : [kind]
  return (
    <AnimatedCollapse
      id={HELP_ID}
      open={isOpen}
      role="region"
      aria-label="About document reviews"
      className="qv-review-help"
    >
      <div>
        {kinds.map((each) => (
          <p key={each}>
            <strong>{REVIEW_TYPE_LABELS[each]}:</strong> {REVIEW_TYPE_HELP[each]}
          </p>
        ))}
      </div>
    </AnimatedCollapse>
  )
}
