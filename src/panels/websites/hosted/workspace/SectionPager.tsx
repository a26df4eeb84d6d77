import { Pagination } from '../../../../kit/ui/index.ts'

interface SectionPagerProps {
  label: string
  list: {
    page: number
    hasMore: boolean
    loadingMore: boolean
    isPreviousData: boolean
    goTo: (page: number) => void
    data: { lastResponse: { total: number | null } } | undefined
  }
  /** What is counted, for example "images". */
  countLabel?: string
}

/** Pager for a section. The service only reports whether there is another page, not how many. */
export function SectionPager({ label, list, countLabel = 'total' }: SectionPagerProps) {
  const total = list.data?.lastResponse.total
  return (
    <Pagination
      label={label}
      page={list.page}
      pages={list.hasMore ? list.page + 1 : list.page}
      summary={`Page ${list.page}${total ? ` · ${total} ${countLabel}` : ''}`}
      buttonTexts={['Previous', 'Next']}
      disabled={list.loadingMore || list.isPreviousData}
      onChange={list.goTo}
    />
  )
}
