import { Button, EmptyState, ToolWelcome } from '../../kit/ui/index.ts'
import type { FileQuery } from './fileQuery.ts'
import type { Library } from './useLibrary.ts'

/** Stands in the place of files: an introduction, or why there are none. */
export function EmptyFiles({ library }: { library: Library }) {
  const { list, props } = library
  const anyType = list.start.type
  const { query, searchText, known } = list
  const isChoosing = props.onSelectFile !== undefined
  const isFiltered = query.search !== '' || query.type !== anyType
  const isPlain = !isFiltered && query.libraryView !== 'archived' && query.focusFileId === null
  if (isPlain && props.mediaIntro && query.origin !== 'uploads') return props.mediaIntro
  if (isPlain && !isChoosing && query.origin !== 'all' && known.originCounts[query.origin] === 0)
    return <ToolWelcome tool={query.origin} />

  return (
    <EmptyState
      icon="folder"
      title={messageFor(query, isFiltered)}
      text={
        !isChoosing &&
        (query.origin === 'uploads'
          ? 'Use Upload files above to add files from your device.'
          : 'Files Quorvin creates will appear here after they are verified.')
      }
      action={
        (searchText !== '' || query.type !== anyType) && (
          <Button size="small" onClick={() => list.search('', { type: anyType })}>
            Clear filters
          </Button>
        )
      }
    />
  )
}

function messageFor({ libraryView, origin }: FileQuery, isFiltered: boolean): string {
  if (libraryView === 'archived') return 'No archived files match these filters.'
  if (isFiltered) return 'No files match these filters.'
  if (origin === 'uploads') return 'No uploaded files yet.'
  return origin === 'outputs' ? 'No Quorvin outputs yet.' : 'No saved files yet.'
}
