import { isValidElement, type ReactElement, type ReactNode } from 'react'
import { Button } from '../controls/Button.tsx'
import { EmptyState, type EmptyStateProps } from './EmptyState.tsx'
import { Notice } from './Notice.tsx'
import { Skeleton, type Shape } from './Skeleton.tsx'

interface ListStatesProps {
  /** How many entries there are to show; undefined until the first answer. */
  count: number | undefined
  /** Why the last load failed. What was there before stays, unless the error is to take its place. */
  error?: string | null | undefined
  errorReplaces?: boolean
  onRetry?: () => void
  retrying?: boolean
  /** What an empty list says, or a `ToolWelcome`. */
  empty: EmptyStateProps | ReactElement
  /** Clears a search or filter that is set: with it, an empty list means that nothing matches. */
  onClear?: (() => void) | false | null | undefined
  shape?: Shape
  /** The list itself. */
  children: ReactNode
}

/** A list in any state: loading, failed, empty, nothing found, there. */
export function ListStates(props: ListStatesProps) {
  const {
    count,
    error,
    errorReplaces = false,
    onRetry,
    retrying = false,
    empty,
    onClear,
    shape = 'rows',
    children,
  } = props
  return (
    <>
      {error && (
        <Notice tone="error" onRetry={onRetry} retrying={retrying}>
          {error}
        </Notice>
      )}
      {count === undefined && !error && <Skeleton shape={shape} />}
      {count === 0 && !error && (onClear ? <NothingFound onClear={onClear} /> : drawEmpty(empty))}
      {Boolean(count) && !(error && errorReplaces) && children}
    </>
  )
}

const drawEmpty = (empty: ListStatesProps['empty']) =>
  isValidElement(empty) ? empty : <EmptyState {...empty} />

const NothingFound = ({ onClear }: { onClear: () => void }) => (
  <EmptyState
    icon="search"
    title="Nothing matches"
    text="Try other words, or look at everything."
    action={
      <Button size="small" onClick={onClear}>
        Clear search and filters
      </Button>
    }
  />
)
