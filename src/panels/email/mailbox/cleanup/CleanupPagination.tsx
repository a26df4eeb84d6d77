import type { ComponentProps } from 'react'
import { Pagination } from '../../../../kit/ui/index.ts'

interface CleanupPaginationProps extends Pick<
  ComponentProps<typeof Pagination>,
  'label' | 'buttonTexts' | 'disabled' | 'onChange'
> {
  /** Index of the displayed page. The first one is 0. */
  page: number
  hasMore: boolean
}

/** Pagination without the total number of pages, because the service doesn't return it. */
export const CleanupPagination = ({
  page,
  hasMore,
  onChange,
  ...props
}: CleanupPaginationProps) => (
  <Pagination
    {...props}
    page={page + 1}
    pages={hasMore ? page + 2 : page + 1}
    summary={`Page ${page + 1}`}
    onChange={(pageNumber) => onChange(pageNumber - 1)}
  />
)
