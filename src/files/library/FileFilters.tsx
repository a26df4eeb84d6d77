import { bindFields } from '../../kit/data/index.ts'
import type { ReactNode } from 'react'
import {
  FileTypeSelect,
  ListFilters,
  SearchField,
  Select,
  Toolbar,
  type FileType,
} from '../../kit/ui/index.ts'
import type { FileList } from './useFileList.ts'

const VISIBILITY = [
  { value: 'active', label: 'Active files' },
  { value: 'archived', label: 'Archived' },
  { value: 'all', label: 'All including archived' },
] as const

const ORDERS = [
  { value: 'recent', label: 'Most Recent' },
  { value: 'alpha_asc', label: 'A → Z' },
  { value: 'alpha_desc', label: 'Z → A' },
] as const

interface FileFiltersProps {
  list: FileList
  placeholder?: string
  /** The value of the file type filter that means "all types" in this list. */
  anyType?: string
  /**
   * Filters to show instead of the default ones, which are for archived files and the file type.
   */
  children?: ReactNode
}

/** Controls for searching, filtering and sorting a list of files. */
export function FileFilters(props: FileFiltersProps) {
  const { list, placeholder, anyType = 'all', children } = props
  const { query, changeQuery } = list
  const field = bindFields(query, changeQuery)
  return (
    <Toolbar className="qv-files-filters" role="search">
      <SearchField
        label="Search files"
        placeholder={placeholder ?? `Search ${query.origin}...`}
        debounceMs={0}
        value={list.searchText}
        onChange={list.setSearchText}
      />
      <ListFilters active={query.libraryView !== 'active' || query.type !== anyType}>
        {children ?? (
          <>
            {list.lastResponse.archiveAvailable && (
              <Select aria-label="File visibility" options={VISIBILITY} {...field('libraryView')} />
            )}
            <FileTypeSelect
              value={query.type as FileType}
              onChange={(type) => changeQuery({ type })}
            />
          </>
        )}
        <Select aria-label="Sort files" options={ORDERS} {...field('sort')} />
      </ListFilters>
    </Toolbar>
  )
}
