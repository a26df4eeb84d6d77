import { Fragment, useEffect, useRef } from 'react'
import {
  HintText,
  List,
  findScrollContainer,
  Skeleton,
  useElementWidth,
  useIsPhone,
  useAnnounceResultCount,
} from '../../kit/ui/index.ts'
import { SelectableFileRow } from '../rows/SelectableFileRow.tsx'
import { FileRow } from '../rows/FileRow.tsx'
import { PhoneFileCard } from '../rows/PhoneFileCard.tsx'
import { EmptyFilesMessage } from './EmptyFilesMessage.tsx'
import { FilePager } from './FilePager.tsx'
import { FileErrorNotices } from './FileErrorNotices.tsx'
import { sortFilesByGenerationGroup, getFilesGeneratedTogether } from './generationGroups.ts'
import type { Library } from './useFileLibrary.ts'

/** Shows the requested page of the list of files, or an error or empty state instead. */
export function FileResults({ library }: { library: Library }) {
  const { list, operations } = library
  const { query } = list
  const resultCount = list.isLoading ? undefined : list.files?.length
  useAnnounceResultCount(resultCount, query.search, query.page < list.lastResponse.pages)
  const hasFailedWithoutFiles = Boolean(list.error) && !list.files
  const top = useScrollToTopOnChange([
    query.page,
    query.search,
    query.sort,
    query.origin,
    query.type,
  ])
  return (
    <>
      {query.libraryView === 'archived' && (
        <HintText>
          Archived files still use storage and remain available in Creatives history.
        </HintText>
      )}
      <FileErrorNotices list={list} operations={operations} />
      <div ref={top} className="qv-files-results" aria-busy={list.isLoading}>
        {!hasFailedWithoutFiles && <FileEntries library={library} />}
      </div>
      <FilePager
        page={query.page}
        pages={list.lastResponse.pages}
        isLoading={list.isLoading}
        onChange={(page) => list.changeQuery({ page })}
      />
    </>
  )
}

/** Minimum width of a list in which the file name is still readable next to all icons. */
const WIDE_LIST_PX = 600

function FileEntries({ library }: { library: Library }) {
  const { list, operations, view } = library
  const { onSelectFile } = library.myFilesProps
  const isPhone = useIsPhone()
  const { ref, width } = useElementWidth<HTMLUListElement>()
  if (!list.files)
    return <Skeleton shape={view === 'grid' ? 'cards' : 'rows'} count={8} label="Loading files" />
  if (list.files.length === 0) return <EmptyFilesMessage library={library} />
  // With `onSelectFile`, the library is a file picker.
  if (onSelectFile)
    return (
      <List className="qv-files" data-view={view}>
        {list.files.map((file) => (
          <SelectableFileRow
            key={file.id}
            file={file}
            onSelect={onSelectFile}
            onPreview={operations.preview}
          />
        ))}
      </List>
    )

  const files =
    list.query.origin === 'outputs' ? sortFilesByGenerationGroup(list.files) : list.files
  const FileEntry = isPhone ? PhoneFileCard : FileRow
  return (
    <List ref={ref} className="qv-files" data-view={view}>
      {files.map((file) => {
        const group = getFilesGeneratedTogether(files, file)
        const isGrouped = group.length > 1
        return (
          <Fragment key={file.id}>
            {isGrouped && group[0] === file && (
              <li className="qv-files-group">Generated together · {group.length} files</li>
            )}
            <FileEntry
              file={file}
              library={library}
              isGrouped={isGrouped}
              hasRoomForActions={view === 'list' && width >= WIDE_LIST_PX}
            />
          </Fragment>
        )
      })}
    </List>
  )
}

/**
 * Scrolls the list to the top when one of the `resetKeys` changes, such as the page number. Returns
 * the ref for the list.
 */
function useScrollToTopOnChange(resetKeys: readonly unknown[]) {
  const element = useRef<HTMLDivElement>(null)
  const currentKey = JSON.stringify(resetKeys)
  const lastKey = useRef(currentKey)
  useEffect(() => {
    if (lastKey.current === currentKey) return
    lastKey.current = currentKey
    findScrollContainer(element.current)?.scrollTo({ top: 0 })
  }, [currentKey])
  return element
}
